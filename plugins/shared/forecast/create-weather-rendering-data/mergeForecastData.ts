import type { BlockColumns, Column, ForecastColumns } from './PointForecastResponse';

function isAligned(block: BlockColumns, ts: readonly number[]): boolean {
  return block.ts.length === ts.length && block.ts[0] === ts[0] && block.ts.at(-1) === ts.at(-1);
}

/** The block's columns on another time axis, with gaps where it has no such time. */
function alignBlock(block: BlockColumns | undefined, ts: readonly number[]): Record<string, Column> {
  if (!block || isAligned(block, ts)) return { ...block };
  const positions = new Map(block.ts.map((time, i) => [time, i]));
  const aligned = Object.entries(block)
    .filter(([name, values]) => name !== 'ts' && Array.isArray(values))
    .map(([name, values]) => [name, ts.map((time) => values[positions.get(time) ?? -1] ?? null)]);
  return Object.fromEntries(aligned);
}

/** All columns on the time axis of `data`; later blocks win where names are the same. */
export function mergeForecastData(
  data: ForecastColumns,
  meteogram?: BlockColumns,
  airgram?: BlockColumns,
  extra?: Record<string, Column>,
): ForecastColumns {
  return {
    ...data,
    ...alignBlock(meteogram, data.ts),
    ...alignBlock(airgram, data.ts),
    ...extra,
    ts: data.ts,
  };
}
