import { utils } from '@kovraCore';

export interface Star {
  /** Radians. */
  ascension: number;
  declination: number;
  /** From 0 to 31. */
  size: number;
  color: readonly number[];
}

const recordBytes = 5;
const colorOfClass = [
  [255, 64, 0],
  [248, 168, 0],
  [240, 240, 0],
  [192, 192, 192],
  [168, 180, 212],
  [158, 168, 224],
  [144, 144, 248],
  [192, 192, 192],
];
const yearMs = 365.25 * utils.tsDay;
/** From New Year to the equinox of March. */
const equinoxMs = 6_805_800_000;

/** A star is two 16-bit angles, then its colour class in three bits and its size in five. */
export function readStars(file: ArrayBuffer): Star[] {
  const view = new DataView(file);
  return Array.from({ length: Math.floor(file.byteLength / recordBytes) }, (_, index) => {
    const at = index * recordBytes;
    return {
      ascension: (view.getUint16(at) / 65536) * 2 * Math.PI,
      declination: (view.getUint16(at + 2) / 65536 - 0.5) * Math.PI,
      size: view.getUint8(at + 4) & 31,
      color: colorOfClass[view.getUint8(at + 4) >> 5]!,
    };
  });
}

/** How far the sky has turned since midnight of the equinox, when the spring point stood over 180°. */
export function getStarsRotation(ts: number): number {
  const years = (ts - Date.UTC(new Date(ts).getUTCFullYear()) - equinoxMs) / yearMs;
  return -2 * Math.PI * (years + ((ts / utils.tsDay) % 1));
}
