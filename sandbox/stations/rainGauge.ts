import { findOffsetMinutes, findTimeZone } from '../world/timeZones';
import { weatherAt } from '../world/weatherAt';
import type { Site } from './sites';

const hourMs = 3_600_000;

export interface RainReport {
  /** mm */
  amount: number;
  hours: number;
}

export const hasRainGauge = ({ kind }: Site) => kind === 'wmo' || kind === 'madis' || kind === 'pws';

const round = (value: number, scale: number) => Math.round(value * scale) / scale;

/** Half of the synoptic stations tell sums: of 6 hours at 6 and 18 o'clock, and of 12 hours at noon and midnight. */
const tellsSums = ({ kind, chance }: Site) => kind === 'wmo' && chance >= 0.5;

function readSum({ lat, lon }: Site, ts: number): RainReport | undefined {
  const hour = Math.ceil(ts / hourMs + findOffsetMinutes(findTimeZone(lat, lon), ts) / 60);
  if (hour % 6) return undefined;
  const hours = hour % 12 ? 6 : 12;
  let amount = 0;
  for (let ago = 0.5; ago < hours; ago++) amount += weatherAt({ lat, lon, ts: ts - ago * hourMs }).rain;
  return { amount: round(amount, 10), hours };
}

/** What the report of a time tells of precipitation; `rate` is the world's then, in mm an hour. */
export function readRainGauge(site: Site, ts: number, rate: number): RainReport | undefined {
  if (tellsSums(site)) return readSum(site, ts);
  // Personal stations tell the rate, whatever their pace.
  if (site.kind === 'madis') return { amount: round(rate / 4, 100), hours: 0.25 };
  return hasRainGauge(site) ? { amount: round(rate, 10), hours: 1 } : undefined;
}

/** The same for the newest report that tells any. */
export function readLatestRain(site: Site, ts: number, rate: number): RainReport | undefined {
  let report = readRainGauge(site, ts, rate);
  while (!report && tellsSums(site)) report = readSum(site, (ts -= hourMs));
  return report;
}
