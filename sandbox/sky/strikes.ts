/*
 * Turns the storms around each prime into lightning strikes and packs these into binary frames.
 * Storms are computed in a worker and kept by prime; a frame shares out its strikes among them by
 * activity. Chance comes from hashes of the frame's number, so the same storms give the same
 * strikes on every call. Frame times must be multiples of five minutes.
 */
import { hashNumber } from '../world/noise';
import { runInWorker } from '../world/runInWorker';
import { pathReachMs, pathStepMs, type Storm } from './findStorms';
import { dayMs, floorTo, minuteMs } from './frameTimes';
import { birthMs } from './grain';

/** Tenths of a second since the epoch, longitude and latitude in 18 bits, intensity. */
export type StrikeRow = [tenths: number, x: number, y: number, intensity: number];

export const frameMs = 5 * minuteMs;
const strikesPerFrame = 2100;
const scatterDegrees = 0.06;
const codeCount = 2 ** 18;
/** The sensors rest for one frame a day, and for half a minute of each hour. */
const dailyRestMs = 3 * 60 * minuteMs + frameMs;
const hourlyRestMs = [37 * minuteMs, 37.5 * minuteMs] as const;

const stormsByPrime = new Map<number, Promise<Storm[]>>();
const keptPrimes = 32;

/**
 * Keeps the promise, not its result, so that simultaneous callers share one run. A failed run is
 * forgotten and can be tried again. Beyond 32 primes the one added first goes, however recently it
 * was used.
 */
function getStorms(primeTs: number): Promise<Storm[]> {
  let storms = stormsByPrime.get(primeTs);
  if (!storms) {
    storms = runInWorker('findStorms', primeTs / birthMs, primeTs);
    storms.catch(() => stormsByPrime.delete(primeTs));
    stormsByPrime.set(primeTs, storms);
    if (stormsByPrime.size > keptPrimes) stormsByPrime.delete(stormsByPrime.keys().next().value!);
  }
  return storms;
}

/**
 * Interpolates between path points: 25 minutes after the start lies halfway between points 2 and
 * 3. The time must be from 0 to below 140 minutes, or there is no next point. Activity is 0 if
 * either end has none.
 */
function follow({ path }: Storm, sinceStartMs: number) {
  const place = sinceStartMs / pathStepMs;
  const [from, to] = [path[Math.floor(place)]!, path[Math.floor(place) + 1]!];
  const mix = (a: number, b: number) => a + (b - a) * (place % 1);
  const activity = from.activity && to.activity && mix(from.activity, to.activity);
  return { lat: mix(from.lat, to.lat), lon: mix(from.lon, to.lon), activity };
}

/** The strikes of the five minutes from `frameTs` on, in their order; whatever serves strikes takes them from here. */
export async function findStrikes(frameTs: number): Promise<StrikeRow[]> {
  if (frameTs % dayMs === dailyRestMs) return [];
  // Primes are two hours apart but paths last 140 minutes, so generations overlap: 00:30 has only
  // the storms of 00:00, while 01:00 also has those of 02:00.
  const starts = [floorTo(frameTs, birthMs), floorTo(frameTs, birthMs) + birthMs]
    .map((primeTs) => primeTs - pathReachMs)
    .filter((startTs) => frameTs >= startTs && frameTs < startTs + 2 * pathReachMs);
  const generations = await Promise.all(starts.map((startTs) => getStorms(startTs + pathReachMs)));
  const storms = generations.flatMap((generation, index) =>
    generation.map((storm) => {
      const ageMs = frameTs - starts[index]!;
      return { storm, ageMs, activity: follow(storm, ageMs + frameMs / 2).activity };
    }),
  );
  // The tiny start value prevents a division by zero when no storm is active.
  const perActivity = strikesPerFrame / storms.reduce((sum, { activity }) => sum + activity, 1e-9);

  const rows: StrikeRow[] = [];
  let throws = 0;
  // Each call takes the next number, so reordering the calls below changes the strikes.
  const random = () => hashNumber(frameTs / frameMs, throws++, 11);
  const scatter = () => scatterDegrees * (random() + random() + random() - 1.5);
  for (const { storm, ageMs, activity } of storms) {
    // The fraction becomes a chance: 2.3 expected strikes give 2, or 3 in about three of ten
    // cases.
    for (let count = Math.floor(activity * perActivity + random()); count > 0; count--) {
      const offsetMs = floorTo(random() * frameMs, 100);
      const inHourMs = (frameTs + offsetMs) % (60 * minuteMs);
      if (inHourMs >= hourlyRestMs[0] && inHourMs < hourlyRestMs[1]) continue;
      const { lat, lon } = follow(storm, ageMs + offsetMs);
      // Adding 540 rather than 180 keeps unwrapped western longitudes positive, and the remainder
      // wraps them: longitude 0 gives 131072.
      const x = Math.round(((lon + scatter() + 540) / 360) * codeCount) % codeCount;
      const y = Math.round(((lat + scatter() + 90) / 180) * codeCount);
      rows.push([(frameTs + offsetMs) / 100, x, y, Math.floor(16 * random() ** 2)]);
    }
  }
  // The encoder stores differences in time and needs this order.
  return rows.sort((a, b) => a[0] - b[0]);
}

/** The strikes from one instant on and before another. */
export async function findStrikesBetween(fromTs: number, toTs: number): Promise<StrikeRow[]> {
  const rows: StrikeRow[] = [];
  for (let frameTs = floorTo(fromTs, frameMs); frameTs < toTs; frameTs += frameMs) {
    rows.push(
      ...(await findStrikes(frameTs)).filter(([tenths]) => tenths * 100 >= fromTs && tenths * 100 < toTs),
    );
  }
  return rows;
}

/** Frames are complete up to this instant. */
export const getLastFrame = (now: number): number => floorTo(now - 20_000, frameMs);

/**
 * Rows must be sorted by time. The fifth byte of a row holds the top two bits of x and of y above
 * four bits of intensity: 2, 3 and 4 give 180. Steps of 255 tenths or more are written as 255,
 * followed by the time since the frame's start, hence up to 8 bytes a row.
 */
export function encodeStrikeFrame(frameTs: number, rows: StrikeRow[]): Buffer {
  const bytes = Buffer.alloc(3 + 8 * rows.length);
  let at = bytes.writeUInt16BE(rows.length, bytes.writeUInt8(2));
  let last = frameTs / 100;
  for (const [tenths, x, y, intensity] of rows) {
    at = bytes.writeUInt16BE(x & 0xffff, at);
    at = bytes.writeUInt16BE(y & 0xffff, at);
    at = bytes.writeUInt8(((x >> 16) << 6) | ((y >> 16) << 4) | intensity, at);
    at = bytes.writeUInt8(Math.min(tenths - last, 255), at);
    if (tenths - last >= 255) at = bytes.writeUInt16BE(tenths - frameTs / 100, at);
    last = tenths;
  }
  return bytes.subarray(0, at);
}

/**
 * The lengths come first, in the order of the frames, so a reader can find each one; twelve frames
 * need a head of 50 bytes. The count has a single byte, which limits it to 255.
 */
export function encodeHourContainer(frames: Buffer[]): Buffer {
  const head = Buffer.alloc(2 + 4 * frames.length);
  head.set([1, frames.length]);
  for (const [index, { length }] of frames.entries()) head.writeUInt32BE(length, 2 + 4 * index);
  return Buffer.concat([head, ...frames]);
}
