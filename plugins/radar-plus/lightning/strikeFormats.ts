export const frameDurationMs = 300_000;

/** A frame holds these numbers for each strike: x and y on the world map, time as a share of the frame, intensity. */
export const numbersPerStrike = 4;

export interface Strike {
  mercatorX: number;
  mercatorY: number;
  timestamp: number;
  intensity: number;
}

const codeCount = 2 ** 18;
const headBytes = 3;
const recordBytes = 6;
const absoluteTimeMark = 255;
const tenthMs = 100;

/** The code runs evenly from the south pole to the north pole, unlike the map. */
function toMercatorY(code: number): number {
  const lat = Math.min(Math.max((code / codeCount) * 180 - 90, -89), 89);
  return 0.5 - Math.asinh(Math.tan((lat * Math.PI) / 180)) / (2 * Math.PI);
}

const viewBytes = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

/** Throws for a file without bytes, of another version, or with fewer strikes than it announces. */
export function decodeStrikeFrame(bytes: Uint8Array): Float32Array {
  if (!bytes.length) throw new RangeError('lightning: expected a frame of strikes, got no bytes');
  if (bytes.length < headBytes + recordBytes) return new Float32Array();
  if (bytes[0] !== 2) throw new RangeError(`lightning: expected a frame of version 2, got ${bytes[0]}`);
  const view = viewBytes(bytes);
  const strikes = new Float32Array(view.getUint16(1) * numbersPerStrike);
  for (let to = 0, at = headBytes, tenths = 0; to < strikes.length; to += numbersPerStrike) {
    const [flags, step] = [view.getUint8(at + 4), view.getUint8(at + 5)];
    strikes[to] = (view.getUint16(at) | ((flags >> 6) << 16)) / codeCount;
    strikes[to + 1] = toMercatorY(view.getUint16(at + 2) | (((flags >> 4) & 3) << 16));
    tenths = step === absoluteTimeMark ? view.getUint16(at + recordBytes) : tenths + step;
    strikes[to + 2] = (tenths * tenthMs) / frameDurationMs;
    strikes[to + 3] = flags & 15;
    at += step === absoluteTimeMark ? recordBytes + 2 : recordBytes;
  }
  return strikes;
}

/** The frames of an hour; those that the file breaks off in or before have no bytes. Throws for a broken head. */
export function splitHourContainer(bytes: Uint8Array): Uint8Array[] {
  if (bytes[0] !== 1) throw new RangeError(`lightning: expected an hour of version 1, got ${bytes[0]}`);
  const view = viewBytes(bytes);
  const count = view.getUint8(1);
  let end = 2 + 4 * count;
  return Array.from({ length: count }, (_, index) => {
    const start = end;
    end += view.getUint32(2 + 4 * index);
    return end <= bytes.length ? bytes.subarray(start, end) : new Uint8Array();
  });
}

const isRow = (row: unknown): row is [number, number, number, number] =>
  Array.isArray(row) &&
  [0, 1, 2, 3].every((index) => Number.isFinite(row[index])) &&
  [row[1], row[2]].every((code) => code >= 0 && code < codeCount);

/** A row that is no strike costs only itself. */
export const decodeLiveStrikes = (rows: unknown[]): Strike[] =>
  rows.filter(isRow).map(([tenths, x, y, intensity]) => ({
    mercatorX: x / codeCount,
    mercatorY: toMercatorY(y),
    timestamp: tenths * tenthMs,
    intensity,
  }));
