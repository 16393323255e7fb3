/*
 * Turns a request for a place into the detail's state: which display and product it shows, at
 * which time, and the location that is loaded. A request takes one of two ways through openDetail:
 * a forecast that was left is restored as it was, anything else gets its view from the request,
 * the user's defaults and the map's overlay. The description of a left forecast is made here too,
 * and is handed back later as part of the parameters. A flag for the whole module remembers
 * whether a first view has been chosen.
 */
import {
  getChosenTime,
  getOwnTime,
  idbInstances,
  models,
  outlastPause,
  plugins,
  rootScope,
  store,
  utils,
  type DetailLocation,
  type PointProductIdent,
  type StoreValues,
} from '@kovraCore';
import {
  getDetailDisplayModes,
  productSupportsDisplay,
  type DetailDisplay,
} from '../shared/forecast/detail-utils/index';
import type { DetailParams, PreloadedForecast } from './DetailParams';
import { setDetailLocation } from './detailRequest';
import type { DetailState } from './DetailState.svelte';
import { hasVisited, leaveMap } from './mapActions';

export interface DetailOpenParams {
  lat: number;
  lon: number;
  name?: string;
  source?: string;
  /** Of the place or label that was tapped. */
  id?: string;
  /**
   * Together with an id it decides which field of the location gets that id. Tides and surf spots
   * also lead to the waves display, even without an id.
   */
  poiType?: string;
  product?: PointProductIdent;
  display?: DetailDisplay;
  /**
   * An empty list counts as none.
   */
  timestamps?: number[];
  /**
   * Has an effect only with timestamps; the first of them is then scrolled to.
   */
  moveToTimestamp?: boolean;
  preloadedData?: PreloadedForecast;
  /** The forecast as the user has left it. */
  left?: LeftForecast;
}

interface LeftForecast {
  location: DetailLocation;
  view: Pick<DetailState, 'detailDisplay' | 'detailProduct' | 'detailExtended' | 'detail1h'>;
  /** Null for that of the map. */
  time: number | null;
  /**
   * Compared on return: if the map's time is still this one, the time left in the forecast may
   * apply again.
   */
  timeOnMap: number | null;
  leftAt: number;
  map: StoreValues['mapCoords'];
}

/** Opens the forecast again as it is now. */
export function describeForecast(detail: DetailState): DetailOpenParams | null {
  const chosen = store.get('detailLocation');
  if (!chosen) return null;
  const { detailDisplay, detailProduct, detailExtended, detail1h, detailTimestamp } = detail;
  const { lat, lon } = chosen;
  // The scroll target is removed from a copy, so the location in the store stays untouched.
  const location = hasVisited(chosen) ? { ...chosen, scrollToTimestamp: undefined } : chosen;
  const view = { detailDisplay, detailProduct, detailExtended, detail1h };
  const time = detail.hasChosenTime ? detailTimestamp : null;
  const [timeOnMap, map] = [getChosenTime(), store.get('mapCoords')];
  return { lat, lon, left: { location, view, time, timeOnMap, leftAt: Date.now(), map } };
}

/**
 * Outlives the pane: closing and opening it again does not bring back the first view. Restoring a
 * left forecast sets it as well.
 */
let wasOpenedInThisRun = false;

/** Whoever taps an alert wants to see that, not the view that was left at its place. */
const asksForView = ({ product, display, timestamps, id }: DetailOpenParams) =>
  Boolean(product ?? display ?? timestamps?.length ?? id);

/** The map shows what it did then, or what the user has chosen since. Another screen may know the place by another name. */
function comeBack(
  detail: DetailState,
  { location, view, time, timeOnMap, leftAt, map }: LeftForecast,
  name: string | undefined,
  keepsMap: boolean,
): void {
  wasOpenedInThisRun = true;
  Object.assign(detail, view);
  // The time left behind counts only while the map's time is unchanged, and outlastPause gets the
  // length of the absence in ms. If nothing remains, the detail falls back to getOwnTime() and
  // counts as having no chosen time.
  const chosen = getChosenTime() === timeOnMap ? outlastPause(time, Date.now() - leftAt) : null;
  detail.detailTimestamp = chosen ?? getOwnTime();
  detail.hasChosenTime = chosen !== null;
  setDetailLocation(detail, { ...location, name: name ?? location.name, externalOpen: true, keepsMap });
  detail.productOffMap = detail.detailProduct;
  const shownMap = store.get('mapCoords');
  // The map is left alone if it was moved or zoomed in the meantime, or if either position is
  // unknown.
  if (!keepsMap && map && shownMap && map.zoom === shownMap.zoom && utils.isNear(map, shownMap)) leaveMap();
}

const seaPois = ['surfspots', 'tide'];

/**
 * A place without an entry starts from zero, so its first opening stores 1. Normalized coordinates
 * form the key, so that the same place finds its count again.
 */
async function countPopularLocation({ lat, lon }: DetailOpenParams): Promise<void> {
  const key = `${utils.normalizeLatLon(lat)}/${utils.normalizeLatLon(lon)}`;
  const count = (await idbInstances.popularLocationsIdb.get<number>(key)) ?? 0;
  await idbInstances.popularLocationsIdb.put(key, count + 1);
}

/** The view for the first place of a run; later ones keep what the user has left. */
function chooseFirstView(detail: DetailState, params: DetailOpenParams): void {
  const { product, display, source } = params;
  detail.detailProduct = product ?? models.getDefaultPointProduct();
  // A display given by a link wins. Otherwise, with the user's defaults off, the product decides:
  // a wave product opens as waves, others as the table.
  if (source === 'url' && display) {
    detail.detailDisplay = display;
  } else if (!store.get('detailDefaultEnabled')) {
    const isOfWaves = (rootScope.waveProducts as readonly string[]).includes(detail.detailProduct);
    detail.detailDisplay = isOfWaves ? 'waves' : 'table';
  }
  // Not awaited, and a failure is swallowed: the count must not hold up or break the opening.
  void countPopularLocation(params).catch(() => {});
  wasOpenedInThisRun = true;
}

function applyDefaults(detail: DetailState): void {
  const display = store.get('detailDefaultDisplay');
  const product = store.get('detailDefaultProduct');
  detail.detailDisplay = display;
  // Without a default product the one chosen before stays, and only the display changes.
  if (!product) return;
  const mode = getDetailDisplayModes().find(({ type }) => type === detail.detailDisplay);
  // A product that cannot fill the display gives way to the fallback of that display's mode; if no
  // mode is found, it is kept all the same.
  detail.detailProduct = productSupportsDisplay(product, display) || !mode ? product : mode.fallbackProduct;
}

/**
 * Yields at most one field, which is spread into the location. A city label needs the source
 * 'label' and none of the three kinds of spot.
 */
function poiOf({ id, poiType, source }: DetailOpenParams): Partial<DetailParams> {
  if (!id) return {};
  if (poiType === 'tide') return { tideStationId: id };
  if (poiType === 'surfspots') return { surfSpotId: id };
  if (poiType === 'pgspots') return { pgSpotId: id };
  return source === 'label' ? { cityLabelId: id } : {};
}

/** Who taps a tide or a surf spot is after the water. */
const asksForWaves = ({ display, poiType = '' }: DetailOpenParams) =>
  display === 'waves' || seaPois.includes(poiType);

/** Shows a place that another screen, a link or the map asks for. */
export function openDetail(detail: DetailState, params: DetailOpenParams, isPaneOpened: boolean): void {
  const { lat, lon, name, source, timestamps, moveToTimestamp } = params;
  // Replaced on every opening, also when a forecast is restored, so that data preloaded for an
  // earlier place does not linger.
  detail.preloadedForecastData = params.preloadedData ?? null;
  const keepsMap = !plugins.detail.claimMap();
  if (params.left && !asksForView(params)) return comeBack(detail, params.left, name, keepsMap);

  const isFromAlert = source === 'alerts-page';
  const isFirst = !isPaneOpened || isFromAlert;
  const isGivenByURL = source === 'url' && Boolean(params.display);
  // Has to run before the choices below, which may override its display. An opening from an alert
  // starts afresh even later in the run.
  if (!wasOpenedInThisRun || isFromAlert) chooseFirstView(detail, params);
  const usesDefaults = store.get('detailDefaultEnabled');
  // A surf spot tapped while the pane is open switches to waves, whereas the defaults and the air
  // quality rule below apply to a first opening only.
  if (!isGivenByURL && !usesDefaults && asksForWaves(params)) {
    detail.detailDisplay = 'waves';
  } else if (isFirst && !isGivenByURL) {
    if (usesDefaults) applyDefaults(detail);
    else if (store.get('overlay') === 'aqi') detail.detailDisplay = 'airq';
    else if (detail.detailDisplay === 'airq') detail.detailDisplay = 'table';
  }
  // These two settings override what was in the detail, whichever way the display was chosen.
  if (store.get('detailRememberLast')) {
    detail.detail1h = store.get('detailDefault1h');
    detail.detailExtended = store.get('detailDefaultExtended');
  }

  const location: DetailLocation = {
    lat,
    lon,
    name,
    source,
    timestamps,
    externalOpen: true,
    ...poiOf(params),
  };
  if (timestamps?.length && moveToTimestamp) location.scrollToTimestamp = timestamps[0];
  setDetailLocation(detail, location);
}
