/*
 * Describes the answer that the server gives about an airport and turns it into the record that
 * the plugin shares. The request in airportStores checks the answer against the shape, and
 * createAirportRecord then builds the record from the result. The id and the coordinates are
 * required, so an answer without them is refused as a whole, while runways that can't be read
 * become an empty list.
 */
import * as v from 'valibot';
import { lenient, listOf, webAddress } from '../shared/state/answer-shapes/index';

const text = lenient(v.string());
const number = lenient(v.number());
/**
 * A missing value becomes false and others go by their truthiness: 1 gives true, 0 and null give
 * false, but the text "0" gives true.
 */
const flag = v.optional(v.pipe(v.unknown(), v.transform(Boolean)), false);

/** A strip with a low end (`le_`) and a high end (`he_`). */
const runwayShape = v.object({
  closed: flag,
  lighted: flag,
  length_ft: number,
  width_ft: number,
  surface: text,
  le_ident: text,
  le_latitude_deg: number,
  le_longitude_deg: number,
  le_elevation_ft: number,
  le_heading_degT: number,
  he_ident: text,
  he_latitude_deg: number,
  he_longitude_deg: number,
  he_elevation_ft: number,
  he_heading_degT: number,
});

/**
 * A latitude beyond 90 degrees either way refuses the whole answer; the longitude has no such
 * limits.
 */
export const airportShape = v.object({
  info: v.object({
    id: v.string(),
    name: text,
    lat: v.pipe(v.number(), v.minValue(-90), v.maxValue(90)),
    lon: v.number(),
    iata: text,
    type: text,
    elev_ft: number,
    elev_m: number,
    /** Degrees, east positive. */
    declination: number,
    wikipedia_link: lenient(webAddress),
    home_link: lenient(webAddress),
    keywords: text,
  }),
  celestial: lenient(
    v.object({
      TZname: text,
      /** Hours */
      TZoffset: number,
      TZoffsetFormatted: text,
      /** Whether it happens today. */
      sunrise: flag,
      sunset: flag,
      dusk: flag,
      sunriseTs: number,
      sunsetTs: number,
      duskTs: number,
      night: flag,
    }),
  ),
  rwys: v.fallback(listOf(runwayShape), []),
});

/**
 * Inferred from the output of the shape, after defaults and conversions, so the flags are plain
 * booleans here.
 */
export type RunwayRecord = v.InferOutput<typeof runwayShape>;
export type AirportAnswer = v.InferOutput<typeof airportShape>;

/**
 * Leaves out `celestial`, which belongs to a day, since the shared record is kept while the
 * airport stays open. An empty name falls back to the code, as a missing one does. LSZH with the
 * IATA code ZRH gives "LSZH - ZRH", and the type "large_airport" gives "large airport".
 */
export function createAirportRecord(icao: string, { info, rwys }: AirportAnswer) {
  const { lat, lon, name, iata, type = '' } = info;
  return {
    info,
    rwys,
    /** As it was asked for. */
    icao,
    lat,
    lon,
    name: name || icao,
    icaoIata: iata ? `${icao} - ${iata}` : icao,
    kind: type.replace('_', ' '),
  };
}

export type AirportSharedRecord = ReturnType<typeof createAirportRecord>;
