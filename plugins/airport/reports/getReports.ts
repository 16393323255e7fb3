/*
 * Loads an airport's METARs and TAF, the reports of other stations near it and a forecast for a
 * point. Each function hands an address and a shape to the section loader, and all but the
 * forecast then rework the answer. Missing METARs become an empty list and a missing TAF an empty
 * text, so callers need no check for null.
 */
import { fetch, utils, type LatLon } from '@kovraCore';
import * as v from 'valibot';
import { decodeMetar, type DecodedMetar } from '../../shared/places/metar-parser/index';
import { lenient, listOf } from '../../shared/state/answer-shapes/index';
import type { AirportSharedRecord } from '../airportRecord';
import { getAirportPath } from '../airportStores';
import { getSectionAnswer, getSectionData } from '../loadSection.svelte';

const number = lenient(v.number());
/**
 * Trimmed before the length is checked, so a report of nothing but spaces fails too.
 */
const report = v.pipe(v.string(), v.trim(), v.nonEmpty());

/** A broken report fails the whole list: the one before it must not pass for the newest. */
const metarsShape = v.object({ trend: v.nullish(v.array(v.object({ metar: report }))) });
const tafShape = v.object({ taf: v.nullish(v.string()) });
const nearbyShape = listOf(
  v.object({
    id: v.string(),
    dist: v.number(),
    diff: v.number(),
    flight_category: v.fallback(v.string(), 'U'),
  }),
  ({ id }) => id,
);
const forecastShape = v.object({
  windDir: number,
  wind: number,
  visibility: number,
  cbase: number,
  temp: number,
  dewPoint: number,
});

const nearby = { mostKm: 100, longestMs: 90 * utils.tsMinute, count: 3 };

/** Newest first. */
export async function getMetars(icao: string): Promise<DecodedMetar[]> {
  const answer = await getSectionData(getAirportPath('metar', icao), metarsShape);
  return answer?.trend?.map(({ metar }) => decodeMetar(metar)) ?? [];
}

/** Empty for an airport that issues none. */
export async function getTaf(icao: string): Promise<string> {
  const taf = (await getSectionData(getAirportPath('taf', icao), tafShape))?.taf?.trim() ?? '';
  // `parseTaf` finds no header in a text that does not start with "TAF".
  return !taf || taf.startsWith('TAF') ? taf : `TAF ${taf}`;
}

export async function getNearbyReports(airport: AirportSharedRecord) {
  const url = fetch.getNearestPoiItemsUrl('metars', airport, { metarsOnly: 'true' });
  const answer = await getSectionAnswer(url, nearbyShape);
  const isNew = (ts: number) => Date.now() - ts < nearby.longestMs;
  // `diff` is an age in minutes on receipt: 30 in an answer of 12:00 means issued at 11:30. The
  // filter runs before the cut, so the airport's own report takes none of the three places.
  return (answer.data ?? [])
    .map(({ diff, ...report }) => ({ ...report, issued: answer.receivedAt - diff * utils.tsMinute }))
    .filter(({ id, dist, issued }) => id !== airport.info.id && dist < nearby.mostKm && isNew(issued))
    .slice(0, nearby.count);
}

export const getForecastNow = async (place: LatLon) =>
  getSectionData(await fetch.getNowPointForecastUrl('ecmwf', place), forecastShape);
