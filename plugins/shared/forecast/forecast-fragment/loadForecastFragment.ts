import { fetch } from '@kovraCore';
import * as v from 'valibot';
import type { PointForecastFragment } from '../create-weather-rendering-data/index';

const frame = v.object({
  summary: v.array(v.object({ timestamp: v.number() })),
  data: v.object({ ts: v.pipe(v.array(v.number()), v.nonEmpty()) }),
});

const shape = v.custom<PointForecastFragment>((answer) => v.is(frame, answer));

/** What a strip shows of a place; without a model, that of the point forecast. */
export async function loadForecastFragment(
  params: fetch.Point & { source: string },
  { model, cache = true }: { model?: string | null; cache?: boolean } = {},
): Promise<PointForecastFragment> {
  const parts = { summary: true };
  return (await fetch.getPointForecastFragmentData(params, parts, model ?? undefined, { shape, cache })).data;
}
