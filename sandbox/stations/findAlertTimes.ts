/*
 * Finds the forecast steps at which an alert applies. findAlertTimes checks the conditions, splits
 * the time condition from those on the weather, and computes three-hourly steps of one model run,
 * starting well before today so that sums have a past to draw on. Each step must suit the time
 * condition and pass holds for every other condition; then only runs of such steps that last long
 * enough are kept. The records for air and waves are shared scratch space, filled anew before each
 * use.
 */
import { RequestError } from '../server/routes';
import { createAir, readAir } from '../world/atmosphere/air';
import { runWeather, sumPrecipitation, type Run } from '../world/products/forecastColumns';
import { readGround } from '../world/ground';
import { createMinifest, getProductModel } from '../world/models';
import { getMoment } from '../world/moment';
import { readPollen, type PollenKind } from '../world/atmosphere/pollution';
import { readWaves, type Waves } from '../world/sea';
import { findMidnight, findOffsetMinutes, findTimeZone, weekdays } from '../world/timeZones';
import { directionFrom, type Weather } from '../world/weatherAt';
import { readAirQuality } from './airQuality';
import { hourMs, minuteMs } from './observe';

interface Range {
  from: number;
  to: number;
}

/** A condition of an alert as the app stores it; which fields it has depends on its type. */
interface Condition {
  type: string;
  rangeKelvin?: Range;
  rangeWindMetersPerSecond?: Range;
  rangeMillimeters?: Range;
  rangeCentimeters?: Range;
  rangeAqi?: Range;
  rangeSwellMeters?: Range;
  directions?: string[];
  cloudCoverage?: string[];
  pollens?: Record<string, { enabled?: boolean }>;
  /**
   * A number for rainfall, the hours to add up; a list for the time condition, the slots of the
   * day.
   */
  hours?: number | Range[];
  days?: string[];
  minDurationHours?: number;
  rangeDays?: Range;
}

interface Step {
  ts: number;
  weather: Weather;
  /** Millimetres since the step before. */
  fallen: { rain: number; snow: number };
}

const stepHours = 3;
const longestSumHours = 72;
const compass = ['N', 'NE', 'E', 'SE', 'S', 'SW', 'W', 'NW'];
const notablePollen = 30;
const pollenKinds: PollenKind[] = ['Alder', 'Birch', 'Grass', 'Mugwort', 'Olive', 'Ragweed'];

const air = createAir();
const waves: Waves = { height: 0, period: 0, east: 0, north: 0 };

/**
 * Both ends belong to the range; a condition without its range does not hold.
 */
const isWithin = (value: number, range?: Range) => !!range && value >= range.from && value <= range.to;
/**
 * Rounds to the nearest of eight directions: 350 degrees give 8, which the remainder turns back
 * into 0, north.
 */
const isFrom = (degrees: number, directions: string[] = []) =>
  directions.includes(compass[Math.round(degrees / 45) % 8]!);

function classifyClouds(clouds: number): string {
  if (clouds < 0.1) return 'SKC';
  if (clouds < 0.35) return 'FEW';
  if (clouds < 0.6) return 'SCT';
  return clouds < 0.9 ? 'BKN' : 'OVC';
}

function holds(condition: Condition, lat: number, lon: number, steps: Step[], index: number): boolean {
  const { ts, weather } = steps[index]!;
  // Adds up the steps that end with this one: 12 hours are the four steps from index - 3 to index.
  const sumBack = (hours: number, kind: keyof Step['fallen']) =>
    steps.slice(index - hours / stepHours + 1, index + 1).reduce((sum, step) => sum + step.fallen[kind], 0);
  switch (condition.type) {
    case 'temperature':
      return isWithin(weather.temperature, condition.rangeKelvin);
    case 'wind':
      return (
        isWithin(weather.windSpeed, condition.rangeWindMetersPerSecond) &&
        isFrom(weather.windDirection, condition.directions)
      );
    case 'rainfall':
      // Without a usable number of hours the sum covers twelve.
      return isWithin(sumBack(Number(condition.hours) || 12, 'rain'), condition.rangeMillimeters);
    case 'freshSnow':
      // A millimetre of water makes about a centimetre of snow.
      return isWithin(sumBack(longestSumHours, 'snow'), condition.rangeCentimeters);
    case 'cloudiness':
      return !!condition.cloudCoverage?.includes(classifyClouds(weather.clouds));
    case 'aqi':
      return isWithin(readAirQuality({ lat, lon }, ts).aqi, condition.rangeAqi);
  }
  // Only swell and pollen get this far, so the other types are spared the reading of the air.
  const moment = getMoment(ts);
  const ground = readGround(lat, lon);
  readAir(moment, lat, lon, air);
  if (condition.type === 'swell') {
    readWaves(air, ground, moment, 'swell1', waves);
    return (
      isWithin(waves.height, condition.rangeSwellMeters) &&
      isFrom(directionFrom(waves.east, waves.north), condition.directions)
    );
  }
  // A type that is not known does not hold, and as all conditions must, it silences the whole
  // alert.
  if (condition.type !== 'pollen') return false;
  return pollenKinds.some(
    (kind) =>
      condition.pollens?.[`pollen${kind}`]?.enabled && readPollen(air, ground, moment, kind) > notablePollen,
  );
}

/** The newest run of the model that an alert follows: the one that its point forecast shows. */
export function findAlertRun(product: unknown, now: number): Run {
  // A model that is missing or not known falls back to the default one.
  const model = getProductModel(String(product)) ?? getProductModel('default')!;
  return { model, refTs: Date.parse(createMinifest(model, now).ref) };
}

/** No forecast is longer. */
const longestDays = 16;

/** Alerts are kept as they come; what is none of the app's is refused here. */
function readConditions(conditions: unknown): Condition[] {
  if (conditions === undefined) return [];
  const isCondition = (condition: unknown) => typeof condition === 'object' && condition !== null;
  if (Array.isArray(conditions) && conditions.every(isCondition)) return conditions as Condition[];
  throw new RequestError(400, 'Expected the conditions of an alert as a list of records');
}

/** The times in the coming days at which all conditions of an alert hold, as long as the alert wants it. */
export function findAlertTimes(
  alert: { lat?: unknown; lon?: unknown; model?: unknown; suspended?: unknown; conditions?: unknown },
  now: number,
): number[] {
  const [lat, lon] = [Number(alert.lat), Number(alert.lon)];
  const conditions = readConditions(alert.conditions);
  const time = conditions.find(({ type }) => type === 'time');
  const wanted = conditions.filter(({ type }) => type !== 'time');
  // The sum is finite only if both coordinates are, so one test covers the two.
  if (alert.suspended || !wanted.length || !Number.isFinite(lat + lon)) return [];

  const zone = findTimeZone(lat, lon);
  const today = findMidnight(zone, now);
  const { from, to } = time?.rangeDays ?? { from: 1, to: 10 };
  // Written as a negation so that a missing bound is refused as well: comparing undefined gives
  // false. The upper limit also bounds the number of steps computed below.
  if (!(from >= 0 && to <= longestDays))
    throw new RequestError(400, `Expected a range within ${longestDays} days, got ${from} to ${to}`);
  const stepMs = stepHours * hourMs;
  // Goes down to the three-hour grid of UTC, then 72 hours back for the longest sum. Midnight in
  // Bern in summer is 22:00 UTC, so the grid starts from 21:00.
  const first = Math.floor(today / stepMs) * stepMs - longestSumHours * hourMs;
  // For a range up to day 4 these are (96 + 72) / 3 + 2 = 58 steps; the two extra ones make up for
  // the rounding down and for sums judged by their middle.
  const count = Math.ceil((to * 24 + longestSumHours) / stepHours) + 2;
  const run = findAlertRun(alert.model, now);
  const steps = Array.from({ length: count }, (_, i): Step => {
    const ts = first + i * stepMs;
    return {
      ts,
      weather: runWeather(run, lat, lon, ts),
      fallen: sumPrecipitation(run, lat, lon, ts, stepHours),
    };
  });
  const slots = Array.isArray(time?.hours) ? time.hours : [{ from: 0, to: 24 }];
  const isAskedFor = (ts: number) => {
    // Shifted by the offset, so that the UTC getters return local hours and weekdays. The offset
    // is looked up for each time, as it may change within the range.
    const local = new Date(ts + findOffsetMinutes(zone, ts) * minuteMs);
    const hour = local.getUTCHours();
    // Today's midnight is 1 and 36 hours later is 2.5; a range from 1 to 4 thus takes in all below
    // 5.
    const day = (ts - today) / (24 * hourMs) + 1;
    return (
      day >= from &&
      day < to + 1 &&
      slots.some((slot) => hour >= slot.from && hour < slot.to) &&
      (!time?.days || time.days.includes(weekdays[local.getUTCDay()]!.toLowerCase()))
    );
  };
  // What falls is told at the end of its hours: their middle counts.
  const isOfHours = wanted.some(({ type }) => type === 'rainfall' || type === 'freshSnow');
  // A sum told at 12:00 fell from 9:00 on and is judged by 10:30. With one such condition the
  // shift applies to the alert as a whole.
  const middleMs = isOfHours ? stepMs / 2 : 0;
  // A step up to three hours old still counts, so the one under way is not lost.
  const isTimely = ({ ts }: Step) => ts >= now - stepMs && isAskedFor(ts - middleMs);
  // The check of time comes first and spares most of the work of holds on steps that are out of
  // the question.
  const fits = steps.map(
    (step, i) => isTimely(step) && wanted.every((condition) => holds(condition, lat, lon, steps, i)),
  );
  // Rounds up to whole steps: 7 hours need 3 of them.
  const least = Math.ceil((time?.minDurationHours ?? stepHours) / stepHours);
  return steps.flatMap(({ ts }, i) => {
    if (!fits[i]) return [];
    // Widens from this step to the whole run around it. Outside the array fits gives undefined,
    // which ends both loops. Every step of a long enough run is returned, not just its first.
    let [start, end] = [i, i];
    while (fits[start - 1]) start--;
    while (fits[end + 1]) end++;
    return end - start + 1 >= least ? ts : [];
  });
}
