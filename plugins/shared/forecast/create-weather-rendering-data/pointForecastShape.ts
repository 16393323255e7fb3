import * as v from 'valibot';
import type { PointForecastResponse } from './PointForecastResponse';

const frame = v.object({
  header: v.object({ refTime: v.string() }),
  celestial: v.object({ TZoffset: v.number() }),
  summary: v.array(v.object({ index: v.number(), segments: v.number() })),
  data: v.object({ ts: v.pipe(v.array(v.number()), v.nonEmpty()) }),
});

/** What no view of a forecast can do without. Its columns may lack any value, which their readers know. */
export const pointForecastShape = v.custom<PointForecastResponse>((answer) => v.is(frame, answer));
