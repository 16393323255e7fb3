import { appServices } from '../page/appServices';
import { broadcast } from '../events/broadcast';
import { askPatiently } from '../network/askPatiently';
import { logError } from '../network/errors';
import * as http from '../network/http';
import { mayAskForPosition } from './locationExplainer';
import { getFallbackName } from '../network/reverseName';
import { platform } from '../page/rootScope';
import * as showableErrorsService from '../reports/showableErrorsService';
import { store } from '../settings/store';
import type { LatLon, LocationRecord } from '../settings/StoreValues';
import { t } from '../texts/trans';
import { isOnEarth } from '../utils/positions';
import { getNativePlugin, tsDay, tsHour, tsMinute, wrapLongitude } from '../utils';

export { getFallbackName };

export interface GpsOptions {
  enableHighAccuracy?: boolean;
  timeout?: number;
  doNotShowFailureMessage?: boolean;
  /** Takes the last known fix when there is no new one. */
  getMeFallbackGps?: boolean;
}

interface PositionPlugin {
  getCurrentPosition: (
    options: PositionOptions,
  ) => Promise<{ coords: { latitude: number; longitude: number } }>;
  requestPermissions: () => Promise<{ location: string }>;
}

/** Where the day is told in two halves. */
const twelveHourCountries = ['us', 'uk', 'ph', 'ca', 'au', 'nz', 'in', 'eg', 'sa', 'co', 'pk', 'my'];
/** The United States, Myanmar and Liberia. */
const imperialCountries = ['us', 'mm', 'lr'];

/** Settles with this run's answer about the user's address; null where the servers don't know it. */
let ipRequest: Promise<LocationRecord | null> = Promise.resolve(null);

/** The user or the device does not let the position be known, which is no fault. */
export class PermissionFailure extends Error {}
/** A failure that the user need not be told of: it was their own choice. */
class SilentFailure extends PermissionFailure {}

const useClockOf = (country: string) =>
  store.setDefault('hourFormat', twelveHourCountries.includes(country) ? '12h' : '24h');

/** Sets what users of a country expect where they have chosen nothing; times and values may show already. */
function takeCountry(country: string): void {
  const code = country.toLowerCase();
  store.set('country', code);
  const shownFormat = store.get('hourFormat');
  useClockOf(code);
  const hourFormat = store.get('hourFormat');
  if (hourFormat !== shownFormat) store.emit('hourFormat', hourFormat);
  if (store.get('defaultUnits') === 'unset') {
    store.set('defaultUnits', imperialCountries.includes(code) ? 'imperial' : 'metric');
    broadcast.emit('metricChanged');
  }
}

interface AddressPlace {
  ll?: unknown[];
  country?: string;
  city?: string;
}

function readPosition([lat, lon]: unknown[]): LatLon | null {
  return isOnEarth({ lat, lon }) ? { lat: Number(lat), lon: Number(lon) } : null;
}

/** A first start knows no other place, so the servers are asked until one answers. */
async function loadIpLocation(prepared?: Promise<Response>): Promise<LocationRecord | null> {
  let ongoingFetchRequest = prepared;
  const ask = () => {
    const request = http.get<AddressPlace | null>('/services/umisteni', { ongoingFetchRequest });
    ongoingFetchRequest = undefined;
    return request;
  };
  try {
    const { data } = await askPatiently(ask);
    if (!data?.ll?.length) return null;
    if (data.country) takeCountry(data.country);
    // Of some addresses only the country is known.
    const position = readPosition(data.ll);
    if (!position) return null;
    const name = data.city || getFallbackName(position.lat, position.lon);
    const location: LocationRecord = { ...position, ts: Date.now(), source: 'api', name };
    store.set('ipLocation', location);
    broadcast.emit('newLocation', location);
    return location;
  } catch (error) {
    logError('geolocation', 'Unable to load/parse geoloc JSON', error);
    return null;
  }
}

/** The newest position known; without any, a guess by the clock's time zone. */
export function getMyLatestPos(): LocationRecord & { cc?: string; zoom?: number } {
  const ip = store.get('ipLocation');
  const gps = store.get('gpsLocation');
  if (ip && gps) return ip.ts > gps.ts ? ip : gps;
  // East of the date line clocks are more than 12 hours ahead.
  const lon = wrapLongitude(-new Date().getTimezoneOffset() / 4);
  return ip ?? gps ?? { lat: 0, lon, cc: 'us', source: 'fallback', zoom: 3, name: '', ts: Date.now() };
}

const getNextLocation = () =>
  new Promise<LocationRecord>((resolve) => broadcast.once('newLocation', resolve));

/** Where the user was last. Where nothing is known yet, it waits until the servers have said what they know. */
export async function getLastHome(): Promise<LocationRecord> {
  const fix = store.get('startUp') === 'ip' ? null : store.get('gpsLocation');
  const last = fix ?? getMyLatestPos();
  if (last.source !== 'fallback') return last;
  return Promise.race([getNextLocation(), ipRequest.then((location) => location ?? getMyLatestPos())]);
}

async function askHost(plugin: PositionPlugin, options: PositionOptions): Promise<LatLon> {
  if (!store.get('locationPermissionsGranted')) {
    if (!store.get('onboardingFinished')) throw new SilentFailure('The user has not been asked yet');
    if (!(await mayAskForPosition())) throw new SilentFailure('The user does not allow it');
  }
  try {
    const { coords } = await plugin.getCurrentPosition(options);
    return { lat: coords.latitude, lon: coords.longitude };
  } catch (error) {
    const isSwitchedOff = platform === 'android' && (error as Error | null)?.message === 'location disabled';
    showableErrorsService.add({ errorId: isSwitchedOff ? 'LOC_1' : 'LOC_2', category: 'location' });
    throw new PermissionFailure('The host gives no position', { cause: error });
  }
}

function askBrowser(options: PositionOptions): Promise<LatLon> {
  return new Promise((resolve, reject) => {
    if (!navigator.geolocation) return reject(new PermissionFailure('The browser gives no position'));
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve({ lat: coords.latitude, lon: coords.longitude }),
      (error) =>
        reject(
          error.code === error.PERMISSION_DENIED
            ? new PermissionFailure(error.message)
            : new Error(error.message),
        ),
      options,
    );
  });
}

function showFailure(error: unknown, isFallback: boolean): void {
  const isForbidden = error instanceof PermissionFailure;
  const html = isForbidden
    ? t.GETTING_LOCATION_ERROR
    : isFallback
      ? t.GETTING_LOCATION_FALLBACK
      : t.GETTING_LOCATION_TIMEOUT;
  appServices.displayTopMessage({ type: 'error', html, timeout: isForbidden ? 7000 : 5000 });
}

/** Takes a new fix of the device's position. */
export async function getGPSlocation(options: GpsOptions = {}): Promise<LocationRecord> {
  const plugin = getNativePlugin<PositionPlugin>('Geolocation');
  const wanted = {
    enableHighAccuracy: options.enableHighAccuracy ?? platform !== 'ios',
    timeout: options.timeout ?? (platform === 'ios' ? 20_000 : 12_000),
  };
  try {
    const position = await (plugin ? askHost(plugin, wanted) : askBrowser(wanted));
    const location: LocationRecord = { ...position, source: 'gps', ts: Date.now(), name: '' };
    store.set('gpsLocation', location);
    broadcast.emit('newLocation', location);
    return location;
  } catch (error) {
    if (error instanceof SilentFailure) throw error;
    if (!(error instanceof PermissionFailure)) {
      console.warn('geolocation: no position of the device', error);
    }
    const stored = options.getMeFallbackGps ? store.get('gpsLocation') : null;
    const ageMs = stored ? Date.now() - stored.ts : Infinity;
    if (stored && ageMs < 5 * tsMinute) return stored;
    const isFallback = ageMs < tsDay;
    if (!options.doNotShowFailureMessage) showFailure(error, isFallback);
    if (stored && isFallback) return stored;
    throw error;
  }
}

async function getIpHomeLocation(): Promise<LatLon> {
  const known = store.get('ipLocation') ?? getMyLatestPos();
  if (known.source !== 'fallback' && Date.now() - known.ts <= 12 * tsHour) return known;
  const failure = ipRequest.then((location) => {
    if (!location) throw new Error('geolocation: the servers did not tell the position');
    return location;
  });
  return Promise.race([getNextLocation(), failure]);
}

/** Where the app starts, by the user's setting. */
export async function getHomeLocation(): Promise<LatLon & { zoom?: number }> {
  const startUp = store.get('startUp');
  const last = store.get('startUpLastPosition');
  const home = store.get('homeLocation');
  if (startUp === 'last' && last) return { ...last, ts: Date.now(), source: 'last' } as LatLon;
  if (startUp === 'location' && home) return home;
  if (startUp === 'ip') return getIpHomeLocation();

  const fix = store.get('gpsLocation');
  if (fix?.source === 'gps' && Date.now() - fix.ts < 15 * tsMinute) return fix;
  try {
    return await getGPSlocation({ doNotShowFailureMessage: true });
  } catch (error) {
    if (fix) return fix;
    throw error;
  }
}

/** Yields whether the position may be used; the browser is only asked, it does not ask the user. */
export async function requestLocationPermissions(): Promise<boolean> {
  const plugin = getNativePlugin<PositionPlugin>('Geolocation');
  if (plugin) return (await plugin.requestPermissions()).location === 'granted';
  return (await navigator.permissions.query({ name: 'geolocation' })).state === 'granted';
}

export function init(): void {
  // Until the servers have answered, and where they don't, that of the last start counts.
  useClockOf(store.get('country'));
  ipRequest = loadIpLocation(globalThis.K?.preparedFetchRequests?.umisteni);
  store.on('connection', async (isOnline) => {
    if (isOnline && !(await ipRequest)) ipRequest = loadIpLocation();
  });
}
