import type { Calendar } from '../../catalogue/Calendar';
import { layers } from '../../catalogue/layers';
import * as models from '../../catalogue/models';
import { overlays } from '../../catalogue/overlays';
import { products } from '../../catalogue/products';
import { broadcast } from '../../foundation/events/broadcast';
import type { ParamsTrigger, RenderParams } from '../../foundation/events/busEvents';
import { askPatiently } from '../../foundation/network/askPatiently';
import { createPauses } from '../../foundation/network/busyServer';
import { appServices } from '../../foundation/page/appServices';
import { replaceClass } from '../../foundation/page/css';
import type { LevelIdent, OverlayIdent, ProductIdent } from '../../foundation/page/rootScope';
import { store } from '../../foundation/settings/store';
import type { StoreValues } from '../../foundation/settings/StoreValues';
import * as trans from '../../foundation/texts/trans';
import { clamp, debounce, getPathFromTs, tsHour, tsMinute, wait } from '../../foundation/utils';
import { setTileLayerLoader } from '../map/map';
import { getAvailableLevels } from './levelUtils';
import { draw } from './renderCtrl';
import * as tilesAhead from './tilesAhead';

export interface StartParams {
  /** What the page's address asks for. */
  parsedOverlay?: OverlayIdent | null;
  parsedProduct?: ProductIdent | null;
}

const shortestAccumulationHours = 12;
const announceDelayMs = 100;
/** Time that has not moved for so long rests. */
const restMs = 150;
const firstPauseMs = 500;
const longestPauseMs = 30_000;
const refreshIntervalMs = 30 * tsMinute;
/** Nobody waits for a refresh, and the network may need time to wake up with the device. */
const refreshPatienceMs = tsMinute;
/** The map stays as it is for so long while a busy server keeps back what was chosen. */
const choicePatienceMs = tsMinute;
/** Somebody is waiting. */
const longestChoicePauseMs = 4000;
const loaderKey = 'calendar';
const watchedKeys = [
  'acRange',
  'levelsRange',
  'level',
  'isolinesType',
  'isolinesOn',
  'overlay',
  'product',
] as const;

/** Another `step` of the forecast within an hour is drawn, but is no news for the bus. */
type Change = ParamsTrigger | 'step';

interface CalendarRequest {
  ident: ProductIdent;
  calendar: Promise<Calendar | undefined>;
  callOff: () => void;
}

/** The choices of the start are announced together. */
let hasStarted = false;
let lastHour = '';
let lastStep: string | undefined;
let pendingOverlay: { ident: OverlayIdent; product: ProductIdent } | undefined;
let pendingProduct: CalendarRequest | undefined;
/** The user's own time, while a product without a forecast holds another one. */
let ownTime: { timestamp: number; replacedBy: number } | undefined;
let announceTimer: ReturnType<typeof setTimeout> | undefined;
let pendingChange: Change | undefined;
let refreshTimer: ReturnType<typeof setTimeout> | undefined;

/** Leaves a level that the overlay does not have. */
function checkLevel(overlayIdent: OverlayIdent, levels: readonly LevelIdent[]): void {
  const { usesLevelsRange, hasMoreLevels } = overlays[overlayIdent];
  if (usesLevelsRange || (hasMoreLevels && levels.includes(store.get('level')))) return;
  store.set('level', levels[0] ?? 'surface');
}

function updateAvailableLevels(overlay: OverlayIdent, product: ProductIdent): void {
  const levels = getAvailableLevels(overlay, product);
  store.set('availLevels', levels);
  checkLevel(overlay, levels);
}

const readParams = (overlay: OverlayIdent): RenderParams => ({
  acRange: Math.trunc(store.get('acRange')),
  levelsRange: store.get('levelsRange'),
  isolinesType: store.get('isolinesType'),
  isolinesOn: store.get('isolinesOn'),
  level: store.get('level'),
  overlay,
  product: store.get('product'),
});

function announceNow(trigger: ParamsTrigger): void {
  const overlay = store.get('overlay');
  checkLevel(overlay, store.get('availLevels'));
  broadcast.emit('paramsChanged', readParams(overlay), trigger);
}

const getLatestOverlay = () => pendingOverlay?.ident ?? store.get('overlay');
const getLatestProduct = () => pendingProduct?.ident ?? store.get('product');

/** Fetches what a single tap asks for while its announcement still waits for the end of a burst. */
function loadAhead(): void {
  const params = readParams(getLatestOverlay());
  // An overlay on its way may still wait for a product that has it.
  if (!products[params.product].overlays.includes(params.overlay)) return;
  void tilesAhead.loadPicture(params, store.get('timestamp'));
}

const loadAheadAtRest = debounce(loadAhead, restMs);

/** The player's pictures can't be fetched ahead: nothing happens until it has heard of the choice. */
const isShownByPlayer = () =>
  overlays[store.get('overlay')].layers?.some((ident) => layers[ident].renderer === 'radarPlus');

/** One broadcast for a burst of changes, such as those of one tap. */
function announce(change: Change): void {
  if (!hasStarted) return;
  const isTime = change === 'path' || change === 'step';
  // The data of steps that a finger passes by would crowd out those of the picture that is loading.
  if (isTime && store.get('tileLayerLoaderPresent')) loadAheadAtRest();
  else if (announceTimer === undefined || change === 'overlay') loadAhead();
  // Time that moves all the while, under a finger or played, must not put its own announcement off.
  if (isTime && announceTimer !== undefined) {
    if (pendingChange === 'step') pendingChange = change;
    return;
  }
  pendingChange = change;
  clearTimeout(announceTimer);
  announceTimer = setTimeout(
    () => {
      announceTimer = undefined;
      if (pendingChange === 'step') void draw(readParams(store.get('overlay')));
      else announceNow(pendingChange!);
    },
    change === 'overlay' && isShownByPlayer() ? 0 : announceDelayMs,
  );
}

async function prepareOverlay(overlay: OverlayIdent, isLatest: () => boolean): Promise<OverlayIdent> {
  const current = store.get('product');
  const product = models.getProduct(overlay, current) ?? current;
  const choice = { ident: overlay, product };
  pendingOverlay = choice;
  try {
    // The current product too: it calls off the change to another one that may be under way.
    await store.set('product', product);
  } catch (error) {
    if (pendingOverlay === choice) pendingOverlay = undefined;
    throw error;
  }
  if (!isLatest()) return overlay;
  if (pendingOverlay !== choice) throw new Error(`Another model than that of ${overlay} was chosen since`);
  const calendar = store.get('calendar');
  if (calendar) fitTime(calendar);
  replaceClass(/^overlay-\S+$/, `overlay-${overlay}`);
  store.set('availProducts', models.overlay2product[overlay]);
  updateAvailableLevels(overlay, product);
  return overlay;
}

/**
 * Moves the time, and the accumulated hours, into what the calendar covers. What lies in it stays: calendars are
 * renewed while the user looks on. A time that has gone with its day (`hasDayTurned`) gives way to the present.
 */
function fitTime(
  { start, end, timestamps }: Pick<Calendar, 'start' | 'end' | 'timestamps'>,
  wanted = store.get('timestamp'),
  hasDayTurned = false,
): void {
  // In a forecast by days, today's step is at a midnight of UTC, which may come before the device's own.
  const isFirstStep = wanted === timestamps.findLast((ts) => ts <= start);
  const isGone = hasDayTurned && wanted < start;
  const fitted = isFirstStep ? wanted : clamp(isGone ? Date.now() : wanted, start, end);
  if (fitted !== store.get('timestamp')) store.set('timestamp', fitted);
  const isAccumulation = getLatestOverlay().endsWith('Accu');
  if (!isAccumulation || fitted + store.get('acRange') * tsHour <= end) return;
  const hoursLeft = Math.floor((end - fitted) / tsHour);
  if (hoursLeft < shortestAccumulationHours) {
    store.set('timestamp', end - shortestAccumulationHours * tsHour);
  }
  store.set('acRange', Math.max(hoursLeft, shortestAccumulationHours));
}

const lacksCalendar = () => !store.get('calendar') && products[store.get('product')].hasMinifest;

/** A map without weather is the business of the start, whose tries may end with another model. */
const hasMapWeather = () => hasStarted && !lacksCalendar();

/** Outlasts a moment in which the server is busy, and tells the user if it takes longer. */
async function askWhileChosen(ident: ProductIdent, signal: AbortSignal): Promise<Calendar | undefined> {
  let failures = 0;
  let message: Promise<{ close(): void }> | undefined;
  const ask = () =>
    products[ident].getCalendar().catch((error: unknown) => {
      failures += 1;
      if (failures === 2 && store.get('connection') && !signal.aborted) {
        message = appServices.displayTopMessage({ type: 'warning', html: trans.t.MSG_FORECAST_UNREACHABLE });
      }
      throw error;
    });
  try {
    return await askPatiently(ask, signal, createPauses(signal, longestChoicePauseMs));
  } finally {
    void message?.then((banner) => banner.close());
  }
}

function requestCalendar(ident: ProductIdent): CalendarRequest {
  if (!hasMapWeather()) return { ident, calendar: products[ident].getCalendar(), callOff: () => undefined };
  const controller = new AbortController();
  const timer = setTimeout(() => controller.abort(), choicePatienceMs);
  const answer = askWhileChosen(ident, controller.signal).finally(() => clearTimeout(timer));
  // Whoever follows a choice that was called off hears so at once, not when a slow server answers.
  let callOff!: () => void;
  const calledOff = new Promise<undefined>((resolve) => {
    callOff = () => {
      controller.abort();
      resolve(undefined);
    };
  });
  return { ident, calendar: Promise.race([answer, calledOff]), callOff };
}

async function prepareProduct(ident: ProductIdent, isLatest: () => boolean): Promise<ProductIdent> {
  const current = store.get('product');
  const product = products[ident];
  // Whoever chooses another model than that of the overlay on its way stays with the overlay on the map.
  if (pendingOverlay?.product !== ident) pendingOverlay = undefined;
  if (pendingProduct?.ident !== ident) {
    pendingProduct?.callOff();
    pendingProduct = requestCalendar(ident);
  }
  // Its pictures can't load before its times are known.
  if (ident !== current && hasMapWeather()) setTileLayerLoader(loaderKey, true);
  // An overlay may wait for the same request: it must not be drawn before its product is there.
  let hasArrived = true;
  const calendar = await pendingProduct.calendar
    .catch((error: unknown) => {
      hasArrived = false;
      // While the app is offline, its own banner says so.
      if (isLatest() && hasMapWeather() && store.get('connection')) {
        appServices.displayTopMessage({ type: 'error', html: trans.t.LOAD_FAILED, timeout: 5000 });
      }
      throw error;
    })
    .finally(() => {
      if (!isLatest()) return;
      pendingProduct = undefined;
      // Otherwise it goes with the next drawing, which may have to load in its turn.
      if (!hasArrived || ident === current) setTileLayerLoader(loaderKey, false);
    });
  if (!isLatest()) return ident;
  if (current !== ident) products[current].close();
  const timestamp = store.get('timestamp');
  const wanted = ownTime?.replacedBy === timestamp ? ownTime.timestamp : timestamp;
  const formerStart = current === ident ? store.get('calendar')?.start : undefined;
  store.set('calendar', calendar ?? null);
  if (calendar) fitTime(calendar, wanted, (formerStart ?? Infinity) < calendar.start);
  // Nobody chooses a time on the outdoor map, among warnings or for an analysis: the next forecast gives it back.
  const hasForecast = product.category === 'forecast';
  ownTime = hasForecast ? undefined : { timestamp: wanted, replacedBy: store.get('timestamp') };
  store.set('preferredProduct', product.preferredProduct as StoreValues['preferredProduct']);
  product.open();
  updateAvailableLevels(getLatestOverlay(), ident);
  return ident;
}

const loadCalendar = () => products[getLatestProduct()].getCalendar(refreshPatienceMs).catch(() => undefined);

/** Takes over a newer model run, and draws anew what may have failed meanwhile. */
const refreshProduct = debounce(async () => {
  planRefresh();
  await loadCalendar();
  store.set('product', getLatestProduct(), { forceChange: true }).catch(() => undefined);
}, 500);

/** Mostly there is no newer run yet, and to announce the same one again would stop what plays. */
async function lookForNewerRun(): Promise<void> {
  planRefresh();
  const calendar = await loadCalendar();
  if (calendar && calendar !== store.get('calendar')) refreshProduct();
}

function planRefresh(): void {
  clearTimeout(refreshTimer);
  refreshTimer = setTimeout(lookForNewerRun, refreshIntervalMs);
}

/** The product comes first: the overlay keeps it when it carries the overlay. */
async function setParams(overlay: OverlayIdent, product: ProductIdent): Promise<void> {
  pendingOverlay = { ident: overlay, product };
  // A product that can't be loaded leaves the choice to the overlay.
  await store.set('product', product, { forceChange: true }).catch(() => undefined);
  await store.set('overlay', overlay, { forceChange: true }).catch(() => undefined);
  hasStarted = true;
  loadAhead();
  announceNow('overlay');
}

/** Without a calendar there is neither time nor weather: asks until there is one. */
async function setFirstParams({ parsedOverlay, parsedProduct }: StartParams): Promise<void> {
  const overlay = parsedOverlay ?? store.get('startUpOverlay') ?? 'wind';
  const product =
    parsedProduct ?? store.get('startUpLastProduct') ?? models.getDefaultProduct(overlay) ?? 'ecmwf';
  await setParams(overlay, product);
  const shownOverlay = store.get('overlay');

  let message: Promise<{ close(): void }> | undefined;
  let hasMoved = false;
  for (let pauseMs = firstPauseMs; lacksCalendar(); pauseMs = Math.min(2 * pauseMs, longestPauseMs)) {
    await wait(pauseMs);
    if (pendingProduct || !lacksCalendar()) continue;
    // What the user has chosen meanwhile holds, and a model that stays away gives way to the default one.
    hasMoved ||= ![overlay, shownOverlay].includes(store.get('overlay'));
    if (!hasMoved) await setParams(overlay, product);
    if (lacksCalendar() && (hasMoved || product !== store.get('product'))) {
      await setParams(store.get('overlay'), store.get('product'));
    }
    if (!lacksCalendar()) break;
    message ??= appServices.displayTopMessage({ type: 'warning', html: trans.t.MSG_FORECAST_UNREACHABLE });
  }
  (await message)?.close();
}

/** Keeps overlay, product, level and time consistent, and tells the bus what is to be drawn. */
export function init(start: StartParams = {}): void {
  store.defineProperty('timestamp', 'syncSet', (value: number | string) =>
    typeof value === 'string' ? parseInt(value) : value,
  );
  store.defineProperty('product', 'asyncSet', prepareProduct);
  store.defineProperty('overlay', 'asyncSet', prepareOverlay);

  for (const key of watchedKeys) store.on(key, () => announce(key));
  store.on('timestamp', (timestamp) => {
    const hour = getPathFromTs(timestamp);
    // The forecast's nearest step changes half-way between two of them.
    const step = store.get('calendar')?.ts2path(timestamp);
    if (hour !== lastHour) announce('path');
    else if (step !== lastStep) announce('step');
    lastHour = hour;
    lastStep = step;
  });
  store.on('calendar', () => {
    store.set('timestamp', store.get('timestamp'), { forceChange: true });
    planRefresh();
  });
  store.on('mapLibrary', () => {
    if (hasStarted) void draw(readParams(store.get('overlay')));
  });
  broadcast.on('redrawFinished', () => {
    if (!pendingProduct) setTileLayerLoader(loaderKey, false);
  });
  store.on('visibility', refreshProduct);
  broadcast.on('onResume', refreshProduct);
  store.on('connection', (isOnline) => {
    if (isOnline) refreshProduct();
  });
  void setFirstParams(start);
}
