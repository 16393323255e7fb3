import { products } from '../catalogue/products';
import { broadcast } from '../foundation/events/broadcast';
import { storage } from '../foundation/settings/storage';
import { store } from '../foundation/settings/store';
import type { LatLon, StoreKey, StoreValues } from '../foundation/settings/StoreValues';
import { listWanted, type NewFavourite } from '../foundation/user/userFavs';
import { addWanted } from '../foundation/user/userSession';
import { getUserId } from '../foundation/user/userState';
import { keep, longestPauseMs, showLayerTime, showPresent } from '../render/control/fitting';
import { findLedPlace, readView, restoreLedPlace, type MapView } from '../render/map/ledPlace';
import * as pageAddress from './address/location';
import type { LeftScreen } from './leftScreens';
import { describeWay, type LeftWay, type Step } from './wayBack';

/** The page as its user has left it. A phone drops a page that nobody looks at, and loads it again at the next look. */
interface RunRecord extends LeftWay {
  address: string;
  /** Those at which the user may have asked for a reload. On a slow line the map may write another one until the page goes. */
  reloadedAddresses: readonly string[];
  /** The screen that the address is to name. It is written a moment after that has come or gone. */
  addressed?: string;
  userId: number;
  leftAt: number;
  /** The hour that was chosen for the map's forecasts; null for the present. */
  time: number | null;
  /** What the map shows, also by days. */
  layerTime: number;
  /** Finer than the address tells it. */
  view: MapView;
  /** To which a screen has led the map, if that is still there. */
  ledPlace?: LatLon;
  choices: Partial<Pick<StoreValues, (typeof choiceKeys)[number]>>;
  wantedFavourites?: NewFavourite[];
}

/**
 * What is chosen for one run: neither the page's address nor the settings have it. Nothing that a screen or a control changes
 * for itself, and so would have to take back.
 */
const choiceKeys = [
  'acRange',
  'capDisplay',
  'map',
  'mobileMenuFilter',
  'webcamsDaylight',
] as const satisfies readonly StoreKey[];

/** In the tab's own storage: a page that is loaded again finds it, and a new start doesn't. */
const recordKey = 'run';

/** What a screen may take of the tab's storage, which has room for some millions of characters. */
const mostCharacters = 5_000_000;
/** The same where the screens would take more than there is. */
const fewCharacters = 500_000;

/** For so long the browser, or a busy page, may be behind: a reload then leads to the address before the latest one. */
const longestLagMs = 1000;

let reloadedAddresses: readonly string[] = [];
let replaced: { address: string; at: number } | undefined;

/** One that can't be written, such as a list that holds itself or a large file, must not cost the others. */
function describeRun(characterLimit: number): RunRecord {
  const isWritable = (value: unknown): boolean => {
    try {
      return JSON.stringify(value).length <= characterLimit;
    } catch {
      return false;
    }
  };
  const way = describeWay();
  return {
    ...way,
    screens: way.screens.filter(isWritable),
    steps: way.steps.filter(isWritable),
    address: location.hash,
    reloadedAddresses,
    addressed: pageAddress.getAddressedScreen(),
    userId: getUserId(),
    leftAt: Date.now(),
    time: pageAddress.getOwnChosenTime(),
    layerTime: store.get('timestamp'),
    view: readView(),
    ledPlace: findLedPlace(),
    choices: Object.fromEntries(choiceKeys.map((key) => [key, store.get(key)])),
    wantedFavourites: listWanted(),
  };
}

function writeRun(characterLimit: number): void {
  sessionStorage.setItem(recordKey, JSON.stringify(describeRun(characterLimit)));
}

/** Keeps a record only while the page may be dropped. Whoever has followed a link or cleared all data begins anew. */
function update(isLeft: boolean): void {
  try {
    sessionStorage.removeItem(recordKey);
    if (!isLeft || !pageAddress.isAddressOwn() || !storage.isAvbl) return;
    try {
      writeRun(mostCharacters);
    } catch {
      writeRun(fewCharacters);
    }
  } catch {
    // The storage is full or forbidden: then the address alone leads back.
  }
}

/** The address may be written only after the user has looked away. */
export function noteAddress(former: string): void {
  if (former !== location.hash) replaced = { address: former, at: performance.now() };
  if (document.hidden) update(true);
}

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

const isLeftScreen = (value: unknown): value is LeftScreen =>
  isObject(value) &&
  typeof value.ident === 'string' &&
  ['undefined', 'object'].includes(typeof value.params) &&
  Array.isArray(value.scrolled) &&
  value.scrolled.every((item) => isObject(item) && typeof item.className === 'string');

const isTime = (value: unknown): value is number | null => value === null || Number.isFinite(value);

const isStep = (value: unknown): value is Step =>
  isLeftScreen(value) && Array.isArray((value as Step).beside);

function readRecord(): RunRecord | undefined {
  const record: unknown = JSON.parse(sessionStorage.getItem(recordKey) ?? 'null');
  if (!isObject(record) || record.userId !== getUserId()) return undefined;
  const { choices, layerTime, leftAt, reloadedAddresses, screens, steps, time, turns, view } = record;
  if (![record.address].concat(reloadedAddresses).includes(location.hash)) return undefined;
  if (!isObject(choices) || !isObject(view)) return undefined;
  const numbers = [layerTime, leftAt, turns, view.lat, view.lon, view.zoom];
  if (!numbers.every(Number.isFinite) || !isTime(time)) return undefined;
  if (Date.now() - Number(leftAt) > longestPauseMs) return undefined;
  if (!Array.isArray(screens) || !Array.isArray(steps)) return undefined;
  return {
    ...(record as unknown as RunRecord),
    screens: screens.filter(isLeftScreen),
    steps: steps.filter(isStep),
  };
}

/**
 * Comes once at the start. If this page has been loaded again for the same user, the map gets back its hour and what was
 * chosen for it, and the account what it was to be told of. Yields what else was there.
 */
export function takeRun(): RunRecord | undefined {
  let record: RunRecord | undefined;
  try {
    record = readRecord();
  } catch {
    // Forbidden or unreadable: there is none.
  }
  if (!record) return undefined;
  const { layerTime, ledPlace, time, view, wantedFavourites } = record;
  restoreLedPlace(ledPlace, view);
  if (wantedFavourites) broadcast.once('dependenciesResolved', () => void addWanted(wantedFavourites));
  if (time === null) showPresent();
  else keep(time, layerTime);
  // A day is chosen again once the layer is there.
  broadcast.once('paramsChanged', ({ product }) => products[product].isDaily && showLayerTime(layerTime));
  for (const key of choiceKeys) store.set(key, record.choices[key] as never);
  return record;
}

export function init(): void {
  addEventListener('beforeunload', () => {
    const isLate = replaced && performance.now() - replaced.at < longestLagMs;
    const addresses = isLate ? [location.hash, replaced!.address] : [location.hash];
    reloadedAddresses = pageAddress.isAddressOwn() ? addresses : [];
  });
  addEventListener('pagehide', () => update(true));
  document.addEventListener('visibilitychange', () => update(document.hidden));
  // Until then the page may be loaded once more; what a screen does to the device must not come back for ever.
  broadcast.once('dependenciesResolved', () => document.hidden || update(false));
}
