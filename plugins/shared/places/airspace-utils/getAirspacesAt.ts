import { http, type LatLon } from '@kovraCore';
import { type AirspaceColors, type AirspaceLimit, formatAirspaceLimit, getAirspaceInfo } from './airspaces';

interface AirspaceFeature {
  type: 'Feature';
  geometry: { type: 'Polygon'; coordinates: number[][][] };
  properties: {
    _id: string;
    icaoClass: number;
    type: number;
    name: string;
    lowerLimit: AirspaceLimit;
    upperLimit: AirspaceLimit;
  };
}

export interface Airspace {
  id: string;
  name: string;
  /** From the lower to the upper one. */
  limits: string;
  color: AirspaceColors;
  descShort: string;
  descLong: string;
  feature: AirspaceFeature;
}

const frequency = /\s*\b\d{3}\.\d{1,3}\b/g;

/** All digits, and never an exponent. */
const writeDegrees = (degrees: number) =>
  degrees.toLocaleString('en', { useGrouping: false, maximumFractionDigits: 20 });

/** The airspaces above a place, named without their radio frequencies. */
export async function getAirspacesAt({ lat, lon }: LatLon, abortSignal: AbortSignal): Promise<Airspace[]> {
  const path = `/airports/airspaces/points/${writeDegrees(lat)}/${writeDegrees(lon)}`;
  const { data } = await http.get<AirspaceFeature[] | null>(path, { abortSignal });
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
