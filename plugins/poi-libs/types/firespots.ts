/*
 * Draws satellite-detected fires as a map layer and opens a popup for the one near the pointer.
 * Map moves lead to `loadVisibleTiles`, which asks for each visible tile once; answers go into the
 * index, and the layer is then given everything the index holds. Pointer events and the picker
 * search that same index. All requests of one round share an abort controller, and
 * `forgetRequests` starts a new round when the zoom changes, the data grow old or the layer is
 * switched off. The set of requested tiles is kept apart from the load times, because a renewal
 * asks again while the fires on the map may still count as present.
 */
import {
  errors,
  EventManager,
  http,
  map as mapModule,
  mapUtils,
  picker,
  products,
  rootScope,
  utils,
  whenOld,
  type LatLon,
} from '@kovraCore';
import { type FacadePointerEvent, getCoordsKey, type TileCoords } from '@tessera';
import { type Fire, FireIndex, type FireTile } from '../fires/FireIndex';
import FirePopup from '../fires/FirePopup.svelte';
import { FiresLayer } from '../fires/FiresLayer';
import { openPopup, type OpenedPopup } from '../popups/openPopup';
import { PatientLoader } from '../base/PatientLoader';
import type { PoiType } from '../base/PoiType';

const ident = 'firespots';
const [lowestZoom, highestZoom] = [2, 9];
const pointerIntervalMs = 10;
/** For how long fires that can't be renewed stand for the present without a word. */
const lastsMs = utils.tsHour;
const popupOptions = {
  className: 'tessera-empty-popup fires-popup',
  offset: [0, -15] as const,
  minWidth: 350,
  maxWidth: 350,
};

/** The run of the data that were asked for last. On a slow line a newer one becomes known only afterwards. */
let askedRun: string | undefined;

/** The fires that satellites have found. */
class Firespots implements PoiType {
  readonly ident = ident;
  private readonly index = new FireIndex();
  private readonly events = new EventManager();
  private layer: FiresLayer | null = null;
  private removeLayer = () => {};
  private readonly loader = new PatientLoader('ACTIVE_FIRES');
  private readonly requested = new Set<string>();
  /** When the fires on the map came, by their tiles. Those of another zoom may be only the strong ones. */
  private readonly loadedAt = new Map<string, number>();
  private controller = new AbortController();
  private tileZoom = 0;
  private requestedAt = 0;
  private stopRenewing = () => {};
  private hovered: { fire: Fire; popup: OpenedPopup } | null = null;

  activate(): void {
    const { map, layerOrder, whenMapInitialized } = mapModule;
    const { events } = this;
    const layer = new FiresLayer();
    const cancelAddition = whenMapInitialized(() => {
      map.addEngineOrderedLayerToBucket(layer, layerOrder.WEBGL_POIS);
    });
    this.layer = layer;
    // Works whether or not the map was ready in the meantime: a pending addition is cancelled, and
    // the layer is removed only if the engine has it.
    this.removeLayer = () => {
      cancelAddition();
      if (map.engineMap.getLayer(layer.id)) map.removeEngineOrderedLayer(layer.id);
    };
    events.addMapListener('moveend', () => this.loadVisibleTiles());
    if (rootScope.isDesktop) {
      const onPointer = utils.throttle(
        (event: FacadePointerEvent | null) => this.onPointer(event),
        pointerIntervalMs,
      );
      events.addEngineListener(map, 'mousemove', onPointer);
      events.addEngineListener(map, 'click', onPointer);
      events.addDOMListener(map.getContainer(), 'mouseleave', () => onPointer(null));
    }
    this.loadVisibleTiles();
    const reload = () => {
      this.forgetRequests();
      this.loadVisibleTiles();
    };
    // A time of 0 makes the data count as old at once, which happens when the run now known
    // differs from the one last asked for. Otherwise their age runs from the start of the current
    // round.
    const getTime = () => (askedRun === products.activeFires.usedMinifest?.ref ? this.requestedAt : 0);
    this.stopRenewing = whenOld('observation', getTime, reload);
  }

  deactivate(): void {
    this.stopRenewing();
    this.events.removeListeners();
    this.forgetRequests();
    this.index.clear();
    this.loadedAt.clear();
    this.closePopup();
    this.removeLayer();
    // Late calls check for this null: a throttled pointer event returns early and no fires are set
    // on a removed layer.
    this.layer = null;
  }

  redraw(): void {}

  emulateOnMouseOver(_x: number, _y: number, place: LatLon): unknown {
    const fire = this.findFire(place);
    if (!fire) return false;
    // The position is handed over separately and the other fields travel as `fireData`.
    const { lat, lon, ...fireData } = fire;
    return { id: '', type: ident, lat, lon, fireData };
  }

  private findFire(place: LatLon): Fire | null {
    return this.index.findNearest(place, mapModule.map.getZoom());
  }

  /**
   * Begins a new round without asking for anything itself, so a caller that still wants fires must
   * run `loadVisibleTiles` next. The old controller is aborted before it is replaced, as an
   * aborted one can't be used again.
   */
  private forgetRequests(): void {
    this.controller.abort();
    this.controller = new AbortController();
    this.requested.clear();
    this.requestedAt = Date.now();
  }

  private loadVisibleTiles(): void {
    const { engineMap } = mapModule.map;
    // Tiles exist here for whole zooms from 2 to 9: a map at 11.4 uses 9, one at 1.2 uses 2.
    const z = utils.clamp(Math.round(engineMap.getZoom()), lowestZoom, highestZoom);
    if (z !== this.tileZoom) {
      this.forgetRequests();
      // With the times gone, tiles of the new zoom count as missing and the loader may show. The
      // index isn't cleared, so fires drawn earlier stay meanwhile.
      this.loadedAt.clear();
    }
    this.tileZoom = z;
    const count = 2 ** z;
    const { min, max } = mapUtils.latLonBounds2TileBounds(engineMap.getBounds(), z);
    // Rows grow southwards.
    for (let y = Math.max(0, max.y); y <= Math.min(count - 1, min.y); y++) {
      for (let column = min.x; column <= max.x; column++) {
        // Columns wrap around the world, while rows beyond the poles are cut off by the loop's
        // limits. At zoom 2 there are 4 columns, so column -1 becomes ((-1 % 4) + 4) % 4 = 3. If
        // two columns wrap to the same tile, `requested` lets just the first through.
        void this.loadTile({ x: ((column % count) + count) % count, y, z });
      }
    }
  }

  private async loadTile(tile: TileCoords): Promise<void> {
    const key = getCoordsKey(tile);
    if (this.requested.has(key)) return;
    // Taken before any waiting, because `forgetRequests` may put another controller in its place.
    const abortSignal = this.controller.signal;
    // Marked before the answer comes, so that moves of the map meanwhile don't ask twice. The mark
    // stays after success until the next round.
    this.requested.add(key);
    try {
      const ask = () => fetchTile(tile, abortSignal);
      // A tile that never came has the time 0 and is not present; one loaded 40 minutes ago is,
      // one from two hours ago is not.
      const isPresent = Date.now() - (this.loadedAt.get(key) ?? 0) < lastsMs;
      const data = await this.loader.load(ask, abortSignal, isPresent);
      if (abortSignal.aborted) return;
      this.loadedAt.set(key, Date.now());
      this.index.replaceTile(tile, data);
      this.layer?.setFires(this.index.getAll());
      picker.emitter.emit('poisChanged');
    } catch (error) {
      // The key may by now belong to a request of the newer round, so an aborted one must not
      // delete it.
      if (abortSignal.aborted) return;
      // The next move of the map tries it again.
      this.requested.delete(key);
      errors.logError('poi-libs', 'Unable to load fires', error);
    }
  }

  /** The popup goes with the pointer while it stays near the fire; nothing tells that the pointer has left the map. */
  private onPointer(event: FacadePointerEvent | null): void {
    // A call may still come after the end.
    if (!this.layer) return;
    if (!event) return this.closePopup();
    const { latlng } = event;
    const place = { lat: latlng.lat, lon: latlng.lng };
    const fire = this.findFire(place);
    // Compared by identity, so the popup is moved rather than reopened as long as the index
    // returns the same object.
    if (fire && fire === this.hovered?.fire) {
      this.hovered.popup.popup.setLatLng(latlng);
      return;
    }
    this.closePopup();
    if (!fire) return;
    const popup = openPopup(place, FirePopup, { fire }, popupOptions);
    this.hovered = { fire, popup };
  }

  private closePopup(): void {
    this.hovered?.popup.close();
    this.hovered = null;
  }
}

/** Null where nothing burns. */
async function fetchTile(tile: TileCoords, abortSignal: AbortSignal): Promise<FireTile | null> {
  const url = await getTileUrl(tile);
  try {
    return (await http.get<FireTile | null>(url, { abortSignal })).data;
  } catch (error) {
    // A missing tile is a valid answer, not a failure to be tried again; other errors go on to the
    // loader.
    if (errors.getHttpErrStatus(error) === 404) return null;
    throw error;
  }
}

async function getTileUrl({ x, y, z }: TileCoords): Promise<string> {
  const refTime = await products.activeFires.getRefTime();
  // Noted with each request, for `activate` to compare with the run known later.
  askedRun = products.activeFires.usedMinifest?.ref;
  if (!refTime) throw new Error('activeFires: expected the time of its latest run; look at its metadata');
  const folder = `${rootScope.server}/im/v3.0/analysis/nasa-firms/${refTime}/${refTime}/wm_vector`;
  // Zooms 2 to 8 ask for the reduced data, zoom 9 for the full set.
  const strongOnly = z < highestZoom ? '&downscaled=true' : '';
  return `${folder}/${z}/${x}/${y}/frpfire-surface.json?tiled=false${strongOnly}`;
}

export const firespots = new Firespots();
