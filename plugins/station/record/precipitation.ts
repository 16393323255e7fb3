import { metrics, utils } from '@kovraCore';
import type { DuplicateResponse, ObsData } from './ObservationResponse';
import { findIndexFrom } from './series';

const { tsHour } = utils;

export type PrecipReportingClass = 'noPrecip' | '1hour' | '6/12hour' | 'mixed';

/** Over which times a synoptic station sums up what falls. */
export function precipReportingClass({ precip, precipTime }: ObsData): PrecipReportingClass {
  if (!precip || !precipTime) return 'noPrecip';
  const periods = new Set(precipTime.filter((hours, i) => hours !== null && precip[i]));
  if (periods.size === 1 && periods.has(1)) return '1hour';
  return periods.size === 2 && periods.has(6) && periods.has(12) ? '6/12hour' : 'mixed';
}

/** Millimetres reported after `start` and up to `end`; a sum that lies inside a longer one is not counted again. */
export function precipSumBetween(
  data: ObsData,
  start: number,
  end: number,
  type: string,
  reportingClass = type === 'wmo' ? precipReportingClass(data) : undefined,
): number {
  const { ts, precip, precipTime } = data;
  let sum = 0;
  let countedFrom = Infinity;
  for (let i = findIndexFrom(ts, end + 1) - 1; precip && ts[i]! > start; i--) {
    const [time, amount] = [ts[i]!, precip[i]];
    if (!amount || amount < 0) continue;
    if (type === 'madis' || reportingClass === '1hour') {
      sum += amount;
    } else if (reportingClass && precipTime) {
      const hours = precipTime[i];
      if (!hours || hours < 0 || time > countedFrom) continue;
      sum += amount;
      countedFrom = time - hours * tsHour;
    } else {
      // The others tell a rate per hour.
      const intervalMs = Math.abs(time - (ts[i - 1] ?? ts[i + 1] ?? time - tsHour));
      sum += amount * Math.min(intervalMs / tsHour, 1);
    }
  }
  return sum;
}

/** New reports without precipitation, which sums up no hours, are stitched on with a 0 for both. */
const isReport = ({ precip, precipTime }: ObsData, i: number) => precip?.[i] != null && precipTime?.[i] !== 0;

/** Clocks of stations are not exact, and some reports come late. */
const longestPauseMs = tsHour / 2;

/**
 * Whether reports of precipitation tell of the whole time after `start` and up to `end`: each of the hours before it,
 * and the last one until the next is due.
 */
export function isPrecipKnown(data: ObsData, start: number, end: number): boolean {
  const { ts, precipTime } = data;
  let knownFrom = Infinity;
  for (let i = findIndexFrom(ts, end + 1) - 1; ts[i]! > start; i--) {
    if (!isReport(data, i)) continue;
    const reachMs = (precipTime?.[i] || 1) * tsHour;
    const gapMs = knownFrom === Infinity ? end - ts[i]! - reachMs : knownFrom - ts[i]!;
    if (gapMs > longestPauseMs) return false;
    knownFrom = Math.min(knownFrom, ts[i]! - reachMs);
  }
  return knownFrom - start <= longestPauseMs;
}

export interface PrecipSum {
  /** Millimetres. */
  amount: number;
  /** False when no report tells of some of the time: more may have fallen. */
  isWhole: boolean;
}

/** What was reported between two times; null in place of a 0 that the station's silence may hide. */
export function findPrecipSum(data: ObsData, start: number, end: number, type: string): PrecipSum | null {
  const amount = precipSumBetween(data, start, end, type);
  const isWhole = isPrecipKnown(data, start, end);
  return amount || isWhole ? { amount, isWhole } : null;
}

/** In the user's unit; empty where nothing is known to have fallen, or not. */
export function writePrecipSum(sum: PrecipSum | null | undefined, separator = ''): string {
  if (!sum || (!sum.isWhole && !metrics.rain.convertNumber(sum.amount))) return '';
  return (sum.isWhole ? '' : '≥\u00a0') + metrics.rain.convertValue(sum.amount, separator);
}

/** By the days' dates; today's up to now. */
export const dailyPrecipSums = (
  { data, summary }: DuplicateResponse,
  type: string,
): Record<string, PrecipSum | null> =>
  Object.fromEntries(
    Object.values(summary).map(({ date, timestamp, end }) => [
      date,
      findPrecipSum(data, timestamp, Math.min(end, Date.now()), type),
    ]),
  );

/** The index of the latest report of precipitation up to a sample, or -1 when it is older than the time it sums up. */
export function findPrecipReport(data: ObsData, index: number): number {
  const { ts, precipTime } = data;
  const report = ts.findLastIndex((_, i) => i <= index && isReport(data, i));
  return report >= 0 && ts[index]! - ts[report]! < (precipTime?.[report] || 1) * tsHour ? report : -1;
}

/** Where it mostly rained or snowed, at the middle of each window of time. */
export function precipTypeMarks(
  { ts, precip, weathercode }: ObsData,
  windowMs: number,
): { ts: number; snow: boolean }[] {
  const windows = new Map<number, { amount: number; rainLead: number }>();
  for (let i = 0; i < ts.length - 1; i++) {
    const key = Math.floor((ts[i]! - ts[0]!) / windowMs);
    const { amount, rainLead } = windows.get(key) ?? { amount: 0, rainLead: 0 };
    const code = weathercode?.[i] ?? '';
    const vote = code.includes('RA') ? 1 : code.includes('SN') ? -1 : 0;
    windows.set(key, { amount: amount + (precip?.[i] ?? 0), rainLead: rainLead + vote });
  }
  return [...windows]
    .filter(([, { amount, rainLead }]) => rainLead || amount > 0.3)
    .map(([key, { rainLead }]) => ({ ts: ts[0]! + (key + 0.5) * windowMs, snow: rainLead < 0 }));
}
