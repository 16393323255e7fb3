import * as v from 'valibot';
import type { PointForecastResponse } from './PointForecastResponse';

const columns = v.objectWithRest(
  { ts: v.pipe(v.array(v.number()), v.nonEmpty()) },
  v.nullish(v.custom(Array.isArray)),
);

const frame = v.object({
  header: v.object({ refTime: v.nullish(v.string()) }),
  celestial: v.object({ TZoffset: v.number() }),
  summary: v.array(v.object({ timestamp: v.number(), index: v.number(), segments: v.number() })),
  data: columns,
  meteogram: v.nullish(columns),
  airgram: v.nullish(columns),
});

const partialFrame = v.partial(frame, ['celestial', 'summary']);

/** What no view of a forecast can do without. Its columns may lack any value, which their readers know. */
export const pointForecastShape = v.custom<PointForecastResponse>((answer) => v.is(frame, answer));

/** The same for a forecast that was asked for with only some of its parts. */
export const partialForecastShape = (parts: readonly string[]) =>
  v.custom<PointForecastResponse>(
    (answer) =>
      v.is(partialFrame, answer) &&
      ['celestial', 'summary'].every((part) => !parts.includes(part) || part in answer),
  );
