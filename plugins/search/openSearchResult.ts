import {
  broadcast,
  errors,
  map,
  overlays,
  pluginsCtrl,
  query,
  rootScope,
  utils,
  type OverlayIdent,
  type PluginName,
  type PoiIdent,
} from '@kovraCore';
import { selectPoi } from '../shared/map/select-poi/index';
import { keepFoundRoute } from '../shared/routes/own-routes/index';
import { saveRecent } from './hits/recents';
import { hasPlace, type ListedHit } from './hits/SearchResultRecord';

/** 200 nautical miles; longer routes are flown by instruments. */
const longestVisualRouteM = 370_400;
/** Keeps an area clear of the search bar and the controls. */
const areaPaddingPx = rootScope.isMobile ? 20 : 70;

const open = (ident: PluginName, params: object) =>
  broadcast.emit('rqstOpen', ident, { ...params, source: 'search' });

function openRoute({ fromTo, distance = 0 }: ListedHit): void {
  const coords = (fromTo ?? []).map(({ lat, lon }) => `${lat},${lon}`).join(';');
  keepFoundRoute(coords);
  broadcast.emit('rqstOpen', rootScope.isDesktop ? 'rplanner' : 'distance', {
    view: distance <= longestVisualRouteM ? 'vfr' : 'ifr',
    coords,
  });
}

function showArea(bounds: string): void {
  const [south, west, north, end] = bounds.split(',').map(Number) as [number, number, number, number];
  // Fiji begins east of its end.
  const east = end < west ? end + 360 : end;
  if (map.isGlobeActive()) {
    broadcast.emit('globe-poi', { lat: (south + north) / 2, lon: (west + east) / 2, type: 'area' });
    return;
  }
  map.map.fitBounds(
    [
      [north, west],
      [south, east],
    ],
    { padding: areaPaddingPx },
  );
}

function show(hit: ListedHit): void {
  switch (hit.type) {
    case 'kovra-overlay':
      return overlays[hit.ident as OverlayIdent]?.onClick();
    case 'kovra-poi':
      return selectPoi(hit.ident as PoiIdent);
    case 'radiosonde':
      return open('radiosonde', { id: hit.id?.replace(/^radiosonde-/, '') });
    case 'hurricane':
      return open('hurricanes', { id: hit.stormId });
    case 'airport':
    case 'heliport':
      return open('airport', { id: hit.icao });
    case 'station':
      return open('station', { id: hit.stationId, lat: hit.lat, lon: hit.lon });
    case 'webcam':
      return open('webcams-detail', { id: hit.webcamId, lat: hit.lat, lon: hit.lon });
    case 'route':
      return openRoute(hit);
    default:
      if (hit.boundaryType) showArea(hit.bounds!);
      else if (hasPlace(hit)) open('detail', { lat: hit.lat, lon: hit.lon, name: hit.title });
  }
}

/** Leaves the search for what a hit stands for, and remembers the choice. */
export function openSearchResult(hit: ListedHit): void {
  const typed = query.get();
  pluginsCtrl.startAnew();
  broadcast.emit('rqstClose', 'search');
  // The box is done with. A screen that opens takes the focus from the map, and gives it back there: on a phone it can
  // have it only now that the search lies no longer over it.
  utils.$('#tessera-map canvas')?.focus({ preventScroll: true });
  show(hit);
  saveRecent(hit, typed).catch((error: unknown) =>
    errors.logError('search', 'Unable to keep a recent', error),
  );
}
