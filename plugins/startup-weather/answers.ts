import * as v from 'valibot';
import type { PointForecastFragment } from '../shared/forecast/create-weather-rendering-data/index';
import { lenient, listOf } from '../shared/state/answer-shapes/index';

const nowShape = v.object({
  icon: v.number(),
  isDay: lenient(v.boolean()),
  moonPhase: lenient(v.number()),
  temperature: v.number(),
  wind: lenient(v.number()),
});

const forecastShape = v.object({
  now: nowShape,
  summary: v.array(v.object({ timestamp: v.number(), index: v.number(), segments: v.number() })),
  data: v.object({ ts: v.array(v.number()) }),
});

const localTime = v.object({
  weekday: v.picklist(['MON', 'TUE', 'WED', 'THU', 'FRI', 'SAT', 'SUN']),
  hour: v.pipe(
    v.union([v.string(), v.number()]),
    v.transform((hour) => Number(hour)),
  ),
});

const warningShape = v.object({
  id: v.union([v.string(), v.number()]),
  severity: v.fallback(v.picklist(['A', 'M', 'S', 'E']), 'A'),
  type: lenient(v.string()),
  event: v.fallback(v.string(), ''),
  start: v.number(),
  end: v.number(),
  startLocal: localTime,
  endLocal: localTime,
});

export type Forecast = PointForecastFragment & { now: v.InferOutput<typeof nowShape> };
export type Warning = v.InferOutput<typeof warningShape>;

/** Throws for an answer that is no forecast. */
export const readForecast = (data: unknown): Forecast => ({
  ...(data as PointForecastFragment),
  now: v.parse(forecastShape, data).now,
});

const warningsShape = listOf(warningShape, ({ id }) => id);

export const readWarnings = (data: unknown): Warning[] => v.parse(v.fallback(warningsShape, []), data);
