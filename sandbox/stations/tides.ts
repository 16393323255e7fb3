import { hourMs } from './observe';

/** Periods of the great tides of the Moon and the Sun in hours, and their share of the height. */
const waves = [
  [12.4206, 1],
  [12, 0.34],
  [23.9345, 0.22],
  [25.8193, 0.14],
] as const;

/** Height of the water in metres around its mean. */
export function findWaterLevel(lat: number, lon: number, ts: number): number {
  const hours = ts / hourMs;
  // Great tides and small ones lie some hundred kilometres apart.
  const range =
    0.35 + 1.5 * (0.5 + 0.5 * Math.sin(lat * 0.37 + lon * 0.21) * Math.cos(lat * 0.11 - lon * 0.29)) ** 2;
  return waves.reduce(
    (sum, [period, share], i) =>
      sum + range * share * Math.cos(((hours / period) * 2 + (lon / 180) * (i + 1)) * Math.PI - lat * 0.05),
    0,
  );
}

export interface TideEvent {
  ts: number;
  isHigh: boolean;
  height: number;
}

/** High and low waters between two times. */
export function findTides(lat: number, lon: number, from: number, to: number): TideEvent[] {
  const step = hourMs / 6;
  const events: TideEvent[] = [];
  let [before, here] = [findWaterLevel(lat, lon, from - step), findWaterLevel(lat, lon, from)];
  for (let ts = from; ts < to; ts += step) {
    const next = findWaterLevel(lat, lon, ts + step);
    const isHigh = here > before && here >= next;
    if (isHigh || (here < before && here <= next)) {
      events.push({ ts, isHigh, height: Math.round(here * 100) / 100 });
    }
    [before, here] = [here, next];
  }
  return events;
}
