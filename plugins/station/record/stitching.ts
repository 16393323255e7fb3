import { utils } from '@kovraCore';
import type { DaySummary, ObsData, ObservationResponse, PollResponse, Segment } from './ObservationResponse';
import { findIndexFrom, findReportWithin, intervalsOverlap } from './series';

type Columns = Record<string, unknown[] | undefined>;

function joinSegments(loaded: Segment[], [first, ...later]: Segment[]): Segment[] {
  if (!first) return loaded;
  const joined = loaded.findIndex((segment) => intervalsOverlap(segment, first));
  if (joined < 0) return [...loaded, first, ...later];
  return [...loaded.slice(0, joined), { start: loaded[joined]!.start, end: first.end }, ...later];
}

/** A poll knows only a part of the day. */
function joinSummaries(loaded: Record<string, DaySummary>, polled: Record<string, DaySummary>) {
  const days = Object.entries(loaded).map(([date, day]) => {
    const maxima = [day.tempMax, polled[date]?.tempMax].filter((value) => value !== undefined);
    return [date, { ...day, tempMax: maxima.length ? Math.max(...maxima) : undefined }] as const;
  });
  return Object.fromEntries(days);
}

/** The loaded record with the newest reports at its end; null when a new day has begun, which needs a new record. */
export function mergePolledObservation(
  loaded: ObservationResponse,
  polled: PollResponse,
): ObservationResponse | null {
  if (Object.keys(loaded.summary).at(-1) !== Object.keys(polled.summary).at(-1)) return null;
  const cut = findIndexFrom(loaded.data.ts, polled.data.ts[0]!);
  const columns = Object.entries(loaded.data).map(([key, column]) => {
    // A column that a few new reports lack must not cost the ten days before them.
    const missing = key === 'precip' || key === 'precipTime' ? 0 : null;
    const added = (polled.data as Columns)[key] ?? polled.data.ts.map(() => missing);
    return [key, [...column.slice(0, cut), ...added]];
  });
  return {
    ...loaded,
    data: Object.fromEntries(columns) as ObsData,
    summary: joinSummaries(loaded.summary, polled.summary),
    segments: joinSegments(loaded.segments, polled.segments ?? []),
    isUpdate: true,
  };
}

/**
 * An airport's series with the finer temperature and dew point of the weather station beside it: that one's values
 * where both report, a straight line between. Null where they never meet.
 */
export function enhanceMetarWithSynop(synop: ObsData, metar: ObsData): ObsData | null {
  if (!synop.temp || !synop.dewPoint || !metar.temp || !metar.dewPoint) return null;
  const { ts } = metar;
  const enhanced = { temp: [...metar.temp], dewPoint: [...metar.dewPoint] };
  let previous = -1;
  for (const [i, time] of synop.ts.entries()) {
    const match = findReportWithin(ts, time, 30 * utils.tsMinute);
    if (match <= previous || synop.temp[i] === null || synop.dewPoint[i] === null) continue;
    for (const key of ['temp', 'dewPoint'] as const) {
      const values = enhanced[key];
      values[match] = synop[key]![i]!;
      for (let between = previous + 1; previous >= 0 && between < match; between++) {
        const share = (ts[between]! - ts[previous]!) / (ts[match]! - ts[previous]!);
        values[between] = utils.lerp(values[previous]!, values[match], share);
      }
    }
    previous = match;
  }
  return previous < 0 ? null : { ...metar, ...enhanced };
}
