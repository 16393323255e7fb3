import {
  cityLabels,
  getComingProduct,
  location,
  log,
  map,
  models,
  picker,
  placeNames,
  plugins,
  query,
  rootScope,
  store,
  trans,
  utils,
  type DetailLocation,
} from '@kovraCore';
import { Marker } from '@tessera';
import { timestampToTableX } from '../shared/forecast/forecast-table/index';
import type { DetailParams } from './DetailParams';
import type { DetailState } from './DetailState.svelte';
import { loadPoiSpot } from './partners/poiSpot';

const { isDesktop, isMobileOrTablet } = rootScope;
const dotClass = 'detail-display-picker-dot';
const description =
  'Meteogram, airgram, wind, clouds, temperature, humidity and dew point forecast. ' +
  'ECMWF, WRF, GFS, RRFS, NEMS and other forecast models.';

/** Height in px of what covers the top of the map; a lying phone has the search beside the dot. */
const getTopBarPx = () => (matchMedia('(max-height: 450px) and (min-width: 500px)').matches ? 0 : 59);

let marker: Marker | null = null;

/** The place to which the map has gone on a desktop; from then on the map is the user's. */
let centredLocation: DetailLocation | null = null;

/** For a place to which the map has gone before: it stays where the user has moved it since. */
export function leaveMap(): void {
  centredLocation = store.get('detailLocation');
}

/** When the alert fires to which the table has gone; from then on the time is the user's choice. */
let visitedTimes: number[] | undefined;

export const hasVisited = ({ timestamps }: DetailLocation): boolean =>
  timestamps !== undefined && timestamps === visitedTimes;

/** The change by which the map has followed the table. */
let lastFollowing: Promise<unknown> | undefined;

export function togglePickerDotClass(): void {
  document.body.classList.toggle(dotClass, store.get('changeDetailOnMapDrag'));
}

/** Puts the dot, and the place under it, into the middle of the map that is left above the pane. */
export function centrePickerDot({ detailPaneHeight }: DetailState): void {
  const { pickerDot } = picker;
  if (!isMobileOrTablet || !pickerDot.pickerDotEl) return;
  // Where the dot is while the map's container has not been moved.
  const dotY = pickerDot.mapContainerEl!.offsetTop + pickerDot.getDotPosition().y;
  pickerDot.offsetPosition(dotY - getTopBarPx() - (utils.readWindowSize().height - detailPaneHeight - dotY));
}

export function centreMapOnDetail(
  detail: DetailState,
  { lat, lon, source = '', externalOpen, keepsMap }: DetailParams,
): void {
  const chosen = store.get('detailLocation');
  // The next place, whose forecast is about to be asked for, must not count as shown.
  if (!chosen || !utils.isNear(chosen, { lat, lon })) return;
  if (isDesktop) {
    if (!externalOpen) return;
    // As the table has just made it: the state follows a frame later.
    const paneHeight = plugins.detail.node!.offsetHeight;
    const isNew = chosen !== centredLocation;
    centredLocation = chosen;
    if (isNew && keepsMap) return;
    if (isNew && !/-icon|picker|label/.test(source)) {
      const minZoom = /search|url/.test(source) ? 8 : 0;
      map.centerMap({ lat, lon, zoom: Math.max(map.map.getZoom(), minZoom), paddingTop: -paneHeight });
    } else if (isNew || map.map.latLngToContainerPoint([lat, lon]).y < map.map.getSize().y) {
      // A place that is in view stays so above a higher pane.
      map.ensurePointVisibleY(lat, lon, paneHeight + 40);
    }
  } else if (store.get('changeDetailOnMapDrag') && !detail.isMapMoved) {
    if (externalOpen && !keepsMap && map.map.getZoom() < 9) map.map.setZoom(9, { animate: false });
    picker.pickerDot.setPosition(lat, lon);
    centrePickerDot(detail);
  }
}

function showDetailMarker({ lat, lon }: DetailParams): void {
  if (marker) marker.setLatLng([lat, lon]);
  else
    marker = new Marker([lat, lon], { icon: map.markers.pulsatingIcon, interactive: false }).addTo(map.map);
}

/** The name that was tapped stands out for as long as its forecast is open. */
function markCityLabel({ cityLabelId }: DetailParams): void {
  if (cityLabelId) cityLabels.cityLabels.markSelected(cityLabelId);
  else cityLabels.cityLabels?.unmarkSelected();
}

/** Shows the chosen place on the map, whatever becomes of the forecast. */
export function markPlace(params: DetailParams): void {
  showDetailMarker(params);
  markCityLabel(params);
}

/** Brings the link to the partner of a spot; each load asks for one that has not come yet. */
export function resolvePoiSpot(detail: DetailState, params: DetailParams, signal: AbortSignal): void {
  const spotId = params.pgSpotId ?? params.surfSpotId;
  if (detail.poiSpotData?.spotId === spotId) return;
  detail.poiSpotData = null;
  void loadPoiSpot(params, signal).then((spot) => {
    if (!signal.aborted) detail.poiSpotData = spot;
  });
}

export function removeDetailMarker(): void {
  marker?.remove();
  marker = null;
  cityLabels.cityLabels?.unmarkSelected();
}

async function syncMapProduct(
  detail: DetailState,
  { display, lat, lon, model }: DetailParams,
  signal: AbortSignal,
): Promise<void> {
  if (detail.productOffMap === detail.detailProduct) return;
  detail.productOffMap = undefined;
  const coming = getComingProduct();
  // The overlay that is on its way need not wait for another model.
  await store.whenSettled('overlay');
  // What the user has chosen meanwhile stays.
  if (signal.aborted || getComingProduct() !== coming) return;
  const wanted = models.getProduct(store.get('overlay'), display === 'wind' ? detail.detailProduct : model);
  // Who goes back to the model on the map calls off the one for which it still waits.
  const isFollowing = lastFollowing !== undefined && store.getChange('product') === lastFollowing;
  if (!wanted || (wanted === store.get('product') && !isFollowing)) return;
  const isShowable =
    (rootScope.globalProducts as readonly string[]).includes(wanted) ||
    models.betterProducts({ lat, lon }).includes(wanted);
  if (!isShowable) return console.warn('Model product combination is not in sync');
  lastFollowing = store.set('product', wanted);
  await lastFollowing.catch(() => {});
}

/** Brings the map and the rest of the app in line with what the table now shows. */
export function afterDetailRendered(detail: DetailState, params: DetailParams, signal: AbortSignal): void {
  const { scrollToTimestamp, timestamps } = params;
  const rendered = detail.weatherTableRenderingData;
  if (isMobileOrTablet && scrollToTimestamp && rendered && timestamps !== visitedTimes) {
    visitedTimes = timestamps;
    detail.scrollTo(timestampToTableX(rendered, scrollToTimestamp) - utils.readWindowSize().width / 2 + 125);
    store.set('timestamp', scrollToTimestamp);
  }
  void syncMapProduct(detail, params, signal);

  log.logPage('detail2', `model/${params.model}`);
  log.logPage('detail2', `display/${params.display}`);
  if (params.source) log.logPage('detail2', `source/${params.source}`);
}

function setDetailTitle({ display, pgSpotId }: DetailParams, name: string): void {
  if (plugins.multimodel.isOpen) return;
  const { t } = trans;
  const titles = { waves: t.WAVESTIDES_BROWSER_TITLE, wind: t.WIND_BROWSER_TITLE };
  const template = pgSpotId ? t.PARAGLIDING_BROWSER_TITLE : titles[display as keyof typeof titles];
  const title = template ? utils.template(template, { name }) : `${name} ${t.WFORECAST}`;
  location.setTitle(title);
  location.description(`${title}. ${description}`);
  query.set(name, 'detail');
}

function showName(detail: DetailState, name: string): void {
  // A name that came at once also ends the waiting for one that was dropped.
  query.hideLoader();
  setDetailTitle(detail.detailParams!, name);
  detail.detailLocationName = name;
}

/** Names the place in the title and the search box, until another one is chosen. */
export function resolveDetailName(detail: DetailState): void {
  const params = detail.detailParams!;
  if (!params.name) query.showLoader();
  const show = ({ name, nameValid }: placeNames.PlaceName) => {
    if (nameValid !== undefined) detail.detailParams!.name = name;
    showName(detail, name);
  };
  placeNames.follow(params, show, detail.naming.start(), 14);
}

/** Puts address, title and search box right after another screen had them. */
export function restoreDetailTitle(detail: DetailState): void {
  const params = detail.detailParams;
  if (!params) return;
  // A name that is still on its way comes by itself.
  if (params.name) showName(detail, params.name);
  writeDetailUrl(params);
}

export function writeDetailUrl({ display, lat, lon, model }: DetailParams): void {
  if (plugins.multimodel.isOpen) return;
  location.setUrl('detail', {
    lat,
    lon,
    // Over a map of the air quality, an address without a view would lead to that of the pollen.
    display: display === 'table' && store.get('overlay') !== 'aqi' ? undefined : display,
    model: model === models.getDefaultPointProduct() ? undefined : model,
  });
}
