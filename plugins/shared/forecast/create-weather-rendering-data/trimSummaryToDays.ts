import type { ForecastDay } from './PointForecastResponse';

export interface TrimmedSummary {
  /** The first column of the days kept, and the first one after them. */
  minIndex: number;
  maxIndex: number;
  minTs: number;
  maxTs: number;
  /** The days kept; their `index` counts from `minIndex`. */
  trimmedSummary: ForecastDay[];
}

/** Leaves out a first day that is over and what comes after `days` days. */
export function trimSummaryToDays(
  { summary, data }: { summary: ForecastDay[]; data: { ts: number[] } },
  days?: number,
): TrimmedSummary {
  const isFirstOver = summary[1] !== undefined && summary[1].timestamp < Date.now();
  const first = isFirstOver ? 1 : 0;
  const kept = summary.slice(first, days ? first + days : undefined);
  const minIndex = kept[0]?.index ?? 0;
  const last = kept.at(-1);
  const maxIndex = last ? last.index + last.segments : 0;
  return {
    minIndex,
    maxIndex,
    minTs: data.ts[minIndex]!,
    maxTs: data.ts[Math.min(maxIndex, data.ts.length - 1)]!,
    trimmedSummary: kept.map((day) => ({ ...day, index: day.index - minIndex })),
  };
}
