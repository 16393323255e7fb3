import * as v from 'valibot';
import type { PointForecastFragment } from '../shared/forecast/create-weather-rendering-data/index';
import { capAlertSpan } from '../shared/hazards/cap-utils/index';
import { checkedListOf, lenient } from '../shared/state/answer-shapes/index';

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

/** Any field may be missing: a warning in force is shown with whatever is known of it. */
const warningShape = v.pipe(
  v.object({
    id: lenient(v.union([v.string(), v.number()])),
    severity: v.fallback(v.string(), ''),
    type: lenient(v.string()),
    event: v.fallback(v.string(), ''),
    ...capAlertSpan,
    startLocal: lenient(localTime),
    endLocal: lenient(localTime),
  }),
  v.transform((warning) => ({ ...warning, id: warning.id ?? JSON.stringify(warning) })),
);

export type Forecast = PointForecastFragment & { now: v.InferOutput<typeof nowShape> };
export type Warning = v.InferOutput<typeof warningShape>;

/** Throws for an answer that is no forecast. */
export const readForecast = (data: unknown): Forecast => ({
  ...(data as PointForecastFragment),
  now: v.parse(forecastShape, data).now,
});

const warningsShape = checkedListOf(warningShape, ({ id }) => id);

/** The body is empty where no warning is in force. */
export const readWarnings = (data: unknown[]): { items: Warning[]; isWhole: boolean } =>
  v.parse(warningsShape, data || []);
