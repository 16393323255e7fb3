/*
 * Sorts an airport's strips into runways and helipads, and gives their places and sizes.
 * `isHelipad` decides for both lists, so an open strip lands in exactly one of them and a closed
 * one in neither. Strips are stored in feet; helipads leave here in metres.
 */
import type { AirportSharedRecord, RunwayRecord } from '../airportRecord';

export const metresPerFoot = 0.3048;

export interface HelipadRecord {
  ident?: string;
  lat: number;
  lon: number;
  /** Metres, all three. */
  elevation?: number;
  length?: number;
  width?: number;
  surface?: string;
  lighted: boolean;
}

/**
 * One end marked with "H" is enough; at a heliport every strip counts.
 */
const isHelipad = ({ info }: AirportSharedRecord, { le_ident, he_ident }: RunwayRecord) =>
  info.type === 'heliport' || le_ident?.startsWith('H') || he_ident?.startsWith('H');

const toMetres = (feet: number | undefined) => (feet === undefined ? undefined : feet * metresPerFoot);

export const listRunways = (airport: AirportSharedRecord): RunwayRecord[] =>
  airport.rwys.filter((strip) => !strip.closed && !isHelipad(airport, strip));

/** The ends whose place is known. */
export const listEnds = (strip: RunwayRecord): [lat: number, lon: number][] =>
  (['le', 'he'] as const).flatMap((end) => {
    // A latitude beyond 90° counts as unknown, and half a position is dropped.
    const [lat, lon] = [strip[`${end}_latitude_deg`], strip[`${end}_longitude_deg`]];
    return lat !== undefined && lon !== undefined && Math.abs(lat) <= 90 ? [[lat, lon]] : [];
  });

export const listHelipads = (airport: AirportSharedRecord): HelipadRecord[] =>
  airport.rwys
    .filter((strip) => !strip.closed && isHelipad(airport, strip))
    .map((strip) => {
      // `||` and not `??`, so that an empty designator gives way to the other end's.
      const ident = strip.le_ident || strip.he_ident || '';
      const [lat, lon] = listEnds(strip)[0] ?? [airport.lat, airport.lon];
      return {
        ident: ident.length > 1 ? ident : undefined,
        lat,
        lon,
        elevation: toMetres(strip.le_elevation_ft ?? strip.he_elevation_ft ?? airport.info.elev_ft),
        length: toMetres(strip.length_ft),
        width: toMetres(strip.width_ft),
        surface: strip.surface,
        lighted: strip.lighted,
      };
    });

/** Such as "12.000 x 150"; the factor turns feet into the unit wanted. */
export function describeSize({ length_ft = 0, width_ft }: RunwayRecord, factor = 1): string {
  // Dots go before each group of three digits: 12000 ft × 0.3048 is rounded to 3658 and written
  // "3.658".
  const length = String(Math.round(length_ft * factor)).replace(/\B(?=(\d{3})+$)/g, '.');
  return width_ft ? `${length} x ${Math.round(width_ft * factor)}` : length;
}
