import { http, type LatLon } from '@kovraCore';
import * as v from 'valibot';
import { listOf } from '../../state/answer-shapes/index';
import { type AirspaceColors, formatAirspaceLimit, getAirspaceInfo } from './airspaces';

const limit = v.object({ value: v.number(), unit: v.number(), referenceDatum: v.number() });
const ring = v.array(v.array(v.number()));

/** An outline that can't be drawn costs only its own airspace; one that is sent twice is listed once. */
export const airspacesShape = listOf(
  v.object({
    type: v.literal('Feature'),
    geometry: v.variant('type', [
      v.object({ type: v.literal('Polygon'), coordinates: v.array(ring) }),
      v.object({ type: v.literal('MultiPolygon'), coordinates: v.array(v.array(ring)) }),
    ]),
    properties: v.object({
      _id: v.string(),
      icaoClass: v.number(),
      type: v.number(),
      name: v.string(),
      lowerLimit: limit,
      upperLimit: limit,
    }),
  }),
  ({ properties }) => properties._id,
);

export interface Airspace {
  id: string;
  name: string;
  /** From the lower to the upper one. */
  limits: string;
  color: AirspaceColors;
  descShort: string;
  descLong: string;
  feature: v.InferOutput<typeof airspacesShape>[number];
}

const frequency = /\s*\b\d{3}\.\d{1,3}\b/g;

/** All digits, and never an exponent. */
const writeDegrees = (degrees: number) =>
  degrees.toLocaleString('en', { useGrouping: false, maximumFractionDigits: 20 });

/** The airspaces above a place, named without their radio frequencies. */
export async function getAirspacesAt({ lat, lon }: LatLon, abortSignal: AbortSignal): Promise<Airspace[]> {
  const path = `/airports/airspaces/points/${writeDegrees(lat)}/${writeDegrees(lon)}`;
  const { data } = await http.get(path, { shape: v.nullable(airspacesShape), abortSignal });
  return (data ?? []).map((feature) => {
    const { _id, icaoClass, type, name, lowerLimit, upperLimit } = feature.properties;
    return {
      ...getAirspaceInfo(icaoClass, type),
      id: _id,
      name: name.replace(frequency, '').trim(),
      limits: `${formatAirspaceLimit(lowerLimit)} - ${formatAirspaceLimit(upperLimit)}`,
      feature,
    };
  });
}
