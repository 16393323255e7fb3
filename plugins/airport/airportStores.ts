import { errors, http, utils } from '@kovraCore';
import { derived, get, writable } from 'svelte/store';
import type { DecodedMetar } from '../shared/places/metar-parser/index';
import { LatestLoad } from '../shared/state/latest-load/index';
import {
  airportShape,
  createAirportRecord,
  type AirportAnswer,
  type AirportSharedRecord,
} from './airportRecord';
import { listHelipads, listRunways } from './runways/strips';

export const tabIndexes = { info: 0, metar: 1, webcams: 2, notam: 3 };

/** The code of the open airport. */
export const lastIcao = writable<string | null>(null);
/** Its answer is "none" for a code that the server doesn't know. It is renewed for its day and clock. */
export const recordLoad = new LatestLoad<AirportAnswer | null>('airport');
/** The first answer: what an airport is stays the same while it is open, and nothing begins anew with its clock. */
export const airportSharedData = writable<AirportSharedRecord | null>(null);
export const selectedTabIndex = writable(tabIndexes.metar);
export const lastMetarParsed = writable<DecodedMetar | null>(null);
/** The model's wind, which stands in for a missing METAR. */
export const lastForecastPoint = writable<{ windDir?: number; wind?: number } | null>(null);
/** Counts the user's wishes for fresh reports; the sections load again at each. */
export const refreshCount = writable(0);

export const activeRunways = derived(airportSharedData, (airport) => (airport ? listRunways(airport) : []));
export const activeHelipads = derived(airportSharedData, (airport) => (airport ? listHelipads(airport) : []));

const cacheLifeMs = 5 * utils.tsMinute;
let refreshedAt = -Infinity;

/** What the cache held at a refresh is older than what the user has seen since: it must never show again. */
export const mayUseCache = (): boolean => Date.now() - refreshedAt > cacheLifeMs;

export const getAirportPath = (subject: string, icao: string) =>
  `/airports/${subject}/${encodeURIComponent(icao)}`;

async function loadRecord(icao: string, signal: AbortSignal): Promise<AirportAnswer | null> {
  try {
    const { data } = await http.get(getAirportPath('adinfo', icao), { shape: airportShape });
    if (!signal.aborted) airportSharedData.update((shown) => shown ?? createAirportRecord(icao, data));
    return data;
  } catch (error) {
    if (errors.getHttpErrStatus(error) === 404) return null;
    if (!signal.aborted) console.error('Failed to load airport data', error);
    throw error;
  }
}

/** Nothing of the airport before stays, not even while the new one loads. */
export function showAirport(icao: string | null): void {
  if (icao === get(lastIcao)) return;
  recordLoad.cancel();
  for (const store of [airportSharedData, lastMetarParsed, lastForecastPoint]) store.set(null);
  lastIcao.set(icao);
  if (icao) void recordLoad.run((signal) => loadRecord(icao, signal));
}

export function refreshAirport(): void {
  if (!get(lastIcao)) return;
  refreshedAt = Date.now();
  refreshCount.update((count) => count + 1);
  void recordLoad.retry();
}
