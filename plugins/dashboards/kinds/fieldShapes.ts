import * as v from 'valibot';

const degrees = (limit: number) =>
  v.pipe(
    v.union([v.number(), v.string()]),
    v.transform(Number),
    v.number(),
    v.minValue(-limit),
    v.maxValue(limit),
  );

/** A map that was panned around the world has longitudes beyond 180. */
export const placeFields = { lat: degrees(90), lon: degrees(3600) };

export const textOrEmpty = v.fallback(v.string(), '');
