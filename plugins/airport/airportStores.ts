import { errors, http, utils } from '@kovraCore';
import { derived, get, writable } from 'svelte/store';
import type { DecodedMetar } from '../shared/places/metar-parser/index';
import { NewestRun } from '../shared/state/latest-load/index';
import { airportShape, createAirportRecord, type AirportSharedRecord } from './airportRecord';
import { listHelipads, listRunways } from './runways/strips';

export const tabIndexes = { info: 0, metar: 1, webcams: 2, notam: 3 };

/** The code of the open airport. */
export const lastIcao = writable<string | null>(null);
export const airportSharedData = writable<AirportSharedRecord | null>(null);
/** Why there is no record. */
export const recordFailure = writable<'unknown' | 'failed' | null>(null);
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
const recordLoads = new NewestRun();

/** What the cache held at a refresh is older than what the user has seen since: it must never show again. */
export const mayUseCache = (): boolean => Date.now() - refreshedAt > cacheLifeMs;

export const getAirportPath = (subject: string, icao: string) =>
  `/airports/${subject}/${encodeURIComponent(icao)}`;

async function loadRecord(icao: string) {
  const signal = recordLoads.start();
  recordFailure.set(null);
  try {
    const { data } = await http.get(getAirportPath('adinfo', icao), { shape: airportShape });
    if (!signal.aborted) airportSharedData.set(createAirportRecord(icao, data));
  } catch (error) {
    if (signal.aborted) return;
    const isUnknown = errors.getHttpErrStatus(error) === 404;
    if (!isUnknown) console.error('Failed to load airport data', error);
    recordFailure.set(isUnknown ? 'unknown' : 'failed');
  }
}

/** Nothing of the airport before stays, not even while the new one loads. */
export function showAirport(icao: string | null): void {
  if (icao === get(lastIcao)) return;
  recordLoads.cancel();
  for (const store of [airportSharedData, recordFailure, lastMetarParsed, lastForecastPoint]) store.set(null);
  lastIcao.set(icao);
  if (icao) void loadRecord(icao);
}

export function refreshAirport(): void {
  const icao = get(lastIcao);
  if (!icao) return;
  refreshedAt = Date.now();
  refreshCount.update((count) => count + 1);
  if (!get(airportSharedData)) void loadRecord(icao);
}
