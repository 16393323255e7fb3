import { Polyline } from '../vectors/Polyline';
import type { LatLng } from '../geometry/LatLng';

export interface SpeedOptions {
  /** The speed in km/h from which on the colour stays the same. */
  maxSpeed?: number;
  /** Into about how many pieces a track is cut. */
  chunks?: number;
}

/** A position of a GPX file with the texts of its child elements, or of a long file with its time only. */
export type TrackPoint = LatLng & { meta?: Record<string, string>; timeMs?: number };

const minChunkPoints = 3;

function toHex(fraction: number): string {
  return Math.min(255, Math.floor(256 * fraction))
    .toString(16)
    .padStart(2, '0')
    .toUpperCase();
}

/** From red at 0 through yellow and green to cyan at 1. */
export function getSpeedHue(fraction: number): string {
  if (fraction < 0) return '#FF0000';
  if (fraction < 1 / 3) return `#FF${toHex(3 * fraction)}00`;
  if (fraction < 2 / 3) return `#${toHex(2 - 3 * fraction)}FF00`;
  if (fraction < 1) return `#00FF${toHex(3 * fraction - 2)}`;
  return '#00FFFF';
}

function measure(points: readonly TrackPoint[]): number {
  return points.reduce((sum, point, index) => (index ? sum + point.distanceTo(points[index - 1]!) : 0), 0);
}

/** km/h between the first and the last of the points that have a time, or nothing without two of them. */
function getSpeed(points: readonly TrackPoint[]): number | undefined {
  const times = points.map(({ meta, timeMs }) => timeMs ?? Date.parse(meta?.time ?? ''));
  const first = times.findIndex((time) => !Number.isNaN(time));
  const last = times.findLastIndex((time) => !Number.isNaN(time));
  const hours = (times[last]! - times[first]!) / 3_600_000;
  return hours > 0 ? measure(points.slice(first, last + 1)) / 1000 / hours : undefined;
}

/** Cuts a track into lines, each in the colour of its speed and with a popup that tells it. */
export function splitBySpeed(points: readonly TrackPoint[], { maxSpeed, chunks }: SpeedOptions): Polyline[] {
  const size = Math.max(minChunkPoints, Math.floor(points.length / (chunks || 1)));
  const lines: Polyline[] = [];
  for (let start = 0; start < points.length; start += size) {
    const end = Math.min(start + size, points.length);
    // Distance and time both begin where the piece before has ended.
    const measured = points.slice(Math.max(0, start - 1), end);
    const speed = getSpeed(measured);
    const texts = [`Dist: ${measure(measured).toFixed(0)}m`];
    if (speed !== undefined) texts.push(`Speed: ${speed.toFixed(2)} km/h`);
    const line = new Polyline(points.slice(start, end + 1), {
      weight: 2,
      opacity: 1,
      interactive: true,
      ...(speed !== undefined && { color: getSpeedHue(speed / (maxSpeed || 1)) }),
    });
    lines.push(line.bindPopup(texts.join('; ')));
  }
  return lines;
}
