import { utils } from '@kovraCore';
import type { ObsData, ObservationResponse } from './ObservationResponse';

/** For tests: the record of one day that begins at the time 0, observed without a gap and without a night. */
export function makeRecord(data: ObsData, type = 'pws'): ObservationResponse {
  const hour = [0, 3, 6, 9, 12, 15, 18, 21];
  return {
    header: { id: '1', type, lat: 47, lon: 8 },
    data,
    summary: { first: { date: 'first', weekday: 'THU', day: 1, timestamp: 0, end: utils.tsDay } },
    segments: [{ start: data.ts[0]!, end: data.ts.at(-1)! }],
    celestial: { TZoffset: 0 },
    calData: { ts: hour.map((at) => at * utils.tsHour), hour },
  };
}
