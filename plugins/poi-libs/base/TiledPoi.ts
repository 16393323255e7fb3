import {
  broadcast,
  EventManager,
  fetch,
  http,
  map as mapModule,
  picker,
  rootScope,
  singleclick,
  whenOld,
  type LatLon,
  type PluginName,
  type PoiIdent,
} from '@kovraCore';
import type { Component } from 'svelte';
import * as v from 'valibot';
import { lenient, withTime } from '../../shared/state/answer-shapes/index';
import { openPopup, type OpenedPopup } from '../popups/openPopup';
import type { PoiType } from './PoiType';
import { TiledPoiLayer, type HitBox, type MarkerSource, type PoiTile } from '../markers/TiledPoiLayer';

/** What the server tells of one point; each type has more. */
export interface PoiDetail {
  name?: string | null;
}

/** The properties of a hover popup's component. */
export interface PoiPopupProps<Detail> extends Record<string, unknown> {
  id: string;
  detail: Detail;
}

/** The point under the picker's dot. */
export interface FoundPoi extends LatLon {
  id: string;
  type: PoiIdent;
  /** Of webcams, in ms. */
  lastUpdatedOn?: number;
}

/** Pixels that a popup stands to the right of its marker, so that the neighbours on the left can be seen. */
const popupShift = 20;

const readPosition = ({ dataset }: HTMLElement): LatLon => ({
  lat: Number(dataset.lat),
  lon: Number(dataset.lon),
});

/** Where the marker itself stands: beside its point for the sake of a name, or in another copy of the world. */
function findPlaceOnMap(marker: HTMLElement): LatLon {
  const box = marker.getBoundingClientRect();
  const view = mapModule.map.getContainer().getBoundingClientRect();
  const center = [box.left + box.width / 2 - view.left, box.top + box.height / 2 - view.top] as const;
  const { lat, lng } = mapModule.map.containerPointToLatLng(center);
  return { lat, lon: lng };
}

/** Points of interest that the server hands out in tiles. A type says how its markers and its popup look. */
export abstract class TiledPoi<Tile extends PoiTile = PoiTile, Detail extends PoiDetail = PoiDetail>
  implements PoiType, MarkerSource<Tile>
{
  /** What a tap opens. */
  pluginIdent: PluginName = 'detail';
  hitBox: HitBox = { width: 25, height: 25, left: 12.5, top: 12.5 };
  /** Shown beside a marker under the mouse. */
  popup: Component<PoiPopupProps<Detail>> | undefined;
  columns: readonly (keyof Tile)[] = [];
  shape: v.GenericSchema<Tile | null> | undefined;
  /** What the popup reads of a record beside the name. */
  detailFields: v.ObjectEntries = {};
  lastsMs = Infinity;
  isActive = false;
  readonly layer: TiledPoiLayer<Tile>;
  protected readonly events = new EventManager();
  protected openedPopup: OpenedPopup | undefined;
  /** The point under the mouse whose popup is on its way. */
  protected requiredId: string | undefined;
  private latestLoaded: { id: string; detail: Detail } | undefined;
  /** The marker under the picker's dot. */
  private emulated: HTMLElement | null = null;
  private stopRenewing = () => {};

  constructor(readonly ident: PoiIdent) {
    this.layer = new TiledPoiLayer(this);
  }

  get tileUrl(): string {
    return `/pois/v2/${this.ident}/tiles/{z}/{x}/{y}`;
  }

  /** Whether its markers make way for the names of the map; else they hide what they cover. */
  get avoidsNames(): boolean {
    return true;
  }

  abstract updateElement(marker: HTMLElement, tile: Tile, row: number): void;

  /** Of markers that would cover one another the one with the highest priority stays. */
  getPriority(_tile: Tile, _row: number): number {
    return 0;
  }

  isDisplayed(_tile: Tile, _row: number): boolean {
    return true;
  }

  /** Whether there is anything to tell in a popup. */
  hasPopup(_detail: Detail): boolean {
    return true;
  }

  activate(): void {
    this.isActive = true;
    this.layer.addTo(mapModule.map);
    const { container } = this.layer;
    if (!container) {
      throw new Error(`Cannot activate POI layer ${this.ident}. Property _container is missing in layer.`);
    }
    const { events } = this;
    events.addDOMListener(container, 'mouseover', (event) => this.onPointer(event, true));
    events.addDOMListener(container, 'mouseout', (event) => this.onPointer(event, false));
    events.addEventedListener(singleclick.singleclick, `poi-${this.ident}`, (marker) => this.onclick(marker));
    events.addMapListener('zoomend', () => this.onmouseout());
    if (rootScope.isMobileOrTablet) {
      events.addEventedListener(picker.emitter, 'pickerClosed', () => this.endEmulatedHover());
    }
    this.stopRenewing = whenOld(
      'observation',
      () => this.layer.oldestAt,
      () => this.layer.renew(),
    );
  }

  deactivate(): void {
    this.isActive = false;
    this.stopRenewing();
    this.events.removeListeners();
    this.layer.remove();
    this.onmouseout();
    this.endEmulatedHover();
  }

  redraw(force: boolean): void {
    if (force) this.layer.reload();
  }

  emulateOnMouseOver(x: number, y: number, _position?: LatLon): FoundPoi | boolean {
    const marker = this.layer.searchTilesForXY(x, y, this.hitBox);
    const known = this.emulated;
    if (marker === known) return marker !== null;
    this.endEmulatedHover();
    if (!marker) return false;
    marker.classList.add('emulated-hover');
    this.emulated = marker;
    const { id, lastUpdatedOn } = marker.dataset;
    // A tile that was loaded anew has a new marker for the same point.
    if (id === known?.dataset.id) return true;
    return {
      id: id!,
      type: this.ident,
      ...readPosition(marker),
      ...(lastUpdatedOn && { lastUpdatedOn: Number(lastUpdatedOn) }),
    };
  }

  protected async loadDetail(id: string, _marker: HTMLElement): Promise<Detail | null> {
    const url = fetch.getObservationPoiUrl(this.ident, encodeURIComponent(id));
    const shape = v.nullable(v.looseObject({ name: lenient(v.string()), ...this.detailFields }));
    const answer = await http.get(url, { shape });
    return answer.data && (withTime(answer.data, answer) as Detail);
  }

  protected onclick(marker: HTMLElement): void {
    const { id, lat, lon } = marker.dataset;
    if (!id || !lat || !lon) return;
    const name = this.latestLoaded?.id === id ? (this.latestLoaded.detail.name ?? undefined) : undefined;
    const params = { id, ...readPosition(marker), source: 'poi-icon', poiType: this.ident, name };
    broadcast.emit('rqstOpen', this.pluginIdent, params);
  }

  /** Asks for the point's record and shows it, unless the mouse has moved on. */
  protected async onmouseover(marker: HTMLElement): Promise<void> {
    const { id } = marker.dataset;
    if (!id) return;
    // A marker that goes with its tile never hears that the mouse has left it.
    this.onmouseout();
    this.requiredId = id;
    const detail = await this.loadDetail(id, marker).catch(() => null);
    if (!detail || this.requiredId !== id) return;
    this.requiredId = undefined;
    this.latestLoaded = { id, detail };
    if (!this.popup || !this.hasPopup(detail) || !marker.isConnected) return;
    const { height } = marker.getBoundingClientRect();
    this.openedPopup = openPopup(
      findPlaceOnMap(marker),
      this.popup,
      { id, detail },
      {
        className: `tessera-empty-popup rounded-box ${this.ident}-popup`,
        offset: [popupShift, -height / 2],
      },
    );
  }

  protected onmouseout(): void {
    this.requiredId = undefined;
    this.openedPopup?.close();
    this.openedPopup = undefined;
  }

  private onPointer(event: MouseEvent, isOver: boolean): void {
    event.stopPropagation();
    if (rootScope.isMobileOrTablet) return;
    const marker = (event.target as Element).closest<HTMLElement>('[data-id][data-lat][data-lon]');
    // Moves between the parts of a marker change nothing.
    if (!marker || marker.contains(event.relatedTarget as Node | null)) return;
    if (isOver) void this.onmouseover(marker);
    else this.onmouseout();
  }

  private endEmulatedHover(): void {
    this.emulated?.classList.remove('emulated-hover');
    this.emulated = null;
  }
}
