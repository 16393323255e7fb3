import * as v from 'valibot';

const numbers = v.pipe(v.array(v.number()), v.minLength(2));
const column = v.array(v.nullable(v.number()));

export const forecastShape = v.pipe(
  v.object({
    /** Metres from the start. */
    distances: numbers,
    /** Degrees of the direction of travel. */
    bearings: numbers,
    timestamps: v.array(v.unknown()),
    /** From this sample on the trip lies beyond the forecast's end. */
    firstClampedIndex: v.nullish(v.number()),
    deg0: v.nullish(column),
    /** By field, such as `wind` or `temp-850h`, a value for each sample. */
    data: v.record(v.string(), v.array(v.nullable(v.union([v.number(), v.string()])))),
  }),
  v.check(({ distances, bearings, timestamps }) =>
    [bearings, timestamps].every(({ length }) => length === distances.length),
  ),
);

export interface ForecastRecord extends v.InferOutput<typeof forecastShape> {
  /** So many columns at the start lie before the forecast: their weather is not known. */
  gapColumns?: number;
}

/** The height of base and top under a clear sky. */
const noCloud = 100_000;

/** A value or null for each sample; empty where the answer lacks the field. */
export function readField({ data, distances }: ForecastRecord, name: string): (number | null)[] {
  const values = data[name];
  return values ? distances.map((_, i) => (typeof values[i] === 'number' ? values[i] : null)) : [];
}

/** Fills the gaps of the cloud heights, and lets no cloud end below its base. */
export function processForecast(answer: ForecastRecord): ForecastRecord {
  const [cbase, tops] = ['cbase', 'ctop'].map((name) => readField(answer, name).map((m) => m ?? noCloud));
  const ctop = tops!.map((top, i) => (cbase![i]! < noCloud ? Math.max(top, cbase![i]!) : top));
  const deg0 = answer.data.deg0 ?? answer.deg0;
  const filled = Object.entries({ cbase, ctop, deg0 }).filter(([, values]) => values?.length);
  return { ...answer, data: { ...answer.data, ...(Object.fromEntries(filled) as ForecastRecord['data']) } };
}

/** The first columns lie before the forecast: they keep what a former one of the same trip tells of them. */
export function keepPast(
  forecast: ForecastRecord,
  pastColumns: number,
  former?: ForecastRecord,
): ForecastRecord {
  if (!pastColumns) return forecast;
  const data = Object.entries(forecast.data).map(([name, values]) => [
    name,
    values.map((value, column) => (column < pastColumns ? (former?.data[name]?.[column] ?? null) : value)),
  ]);
  return {
    ...forecast,
    data: Object.fromEntries(data),
    gapColumns: former ? former.gapColumns : pastColumns,
  };
}
