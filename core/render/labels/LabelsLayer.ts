import { GridLayer, type TesseraMap, type TileCoords, wrappedCoords } from '@tessera';
import { overlays } from '../../catalogue/overlays';
import { products } from '../../catalogue/products';
import { broadcast } from '../../foundation/events/broadcast';
import { askPatiently } from '../../foundation/network/askPatiently';
import * as fetch from '../../foundation/network/fetch';
import * as http from '../../foundation/network/http';
import * as rootScope from '../../foundation/page/rootScope';
import type { ProductIdent } from '../../foundation/page/rootScope';
import { servers } from '../../foundation/network/servers';
import { shapeOf } from '../../foundation/network/shape';
import { singleclick } from '../../foundation/events/singleclick';
import { store } from '../../foundation/settings/store';
import * as utils from '../../foundation/utils';
import { EventManager } from '../map/EventManager';
import { map } from '../map/mapInstance';
import { getOwnHour } from '../control/fitting';
import { StandIn } from '../control/StandIn';
import { hideOverlaps } from './hideOverlaps';
import { watchControls } from './watchControls';
import './LabelsLayer.css';

/** Identifier, text, classes, longitude, latitude and width in pixels. */
export type CityLabelRow = [
  id: string,
  label: string,
  classes: string,
  lon: number,
  lat: number,
  width: number,
];

export interface CityLabel {
  /** "latitude/longitude", as the server writes them. */
  id: string;
  el: HTMLElement;
  /** Temperatures in kelvins, one for each time of the tile's forecast. */
  data?: number[];
}

/** What one shown tile holds. */
export interface CityLabelTile {
  labels: CityLabel[];
  urlFrag: string;
  timestamps?: number[];
  /** Knows the model that its temperatures are of, and the one that is asked for. */
  standIn: StandIn;
}

interface CityForecast {
  forecast: Record<string, number[]>;
  reftime: number;
  hours: number[];
}

/** A tile without cities has no body. */
const forecastShape = shapeOf<CityForecast | ''>((answer) => {
  const { forecast, reftime, hours } = (answer ?? {}) as Partial<CityForecast>;
  return !answer || (forecast instanceof Object && typeof reftime === 'number' && Array.isArray(hours));
});

const isLabel = (row: unknown): row is CityLabelRow =>
  Array.isArray(row) && typeof row[2] === 'string' && [row[3], row[4]].every(Number.isFinite);

const overlaysWithoutTemperatures = ['capAlerts', 'radar', 'satellite', 'wetbulbtemp', 'topoMap'];
const hourMs = 3_600_000;
/** The room that the dot of a forecast takes, as in the styles. */
const dotPx = 18;

/** Names of cities, countries and waters over the map; cities carry their temperature and open their forecast. */
export class LabelsLayer extends GridLayer<CityLabelRow[]> {
  /** By the tile's element, in the order in which they were shown. */
  readonly cityDivs = new Map<HTMLElement, CityLabelTile>();
  private selectedLabelId: string | null = null;
  private selectedLabelEl: HTMLElement | null = null;
  private readonly events = new EventManager();
  private isSubscribed = false;
  private tilesUrl = '';
  private product: ProductIdent = 'ecmwf';
  /** Product and run of the temperatures on the map; empty while there are none. */
  private shownForecast = '';
  /** Grows with every change of the forecast, so that late answers are told from new ones. */
  private generation = 0;
  private arrangement = 0;
  private readonly forecastLoads = new WeakMap<CityLabelTile, AbortController>();

  constructor() {
    super({
      minZoom: 3,
      maxZoom: 11,
      pane: 'markerPane',
      className: 'labels-layer',
      keepBuffer: rootScope.isMobileOrTablet ? 1 : 2,
      tileSize: GridLayer.getTileSizeForZoomOffset(0.5),
    });
    this.on('tileunload', (event) => {
      const { tile: element } = event as unknown as { tile: HTMLElement };
      const tile = this.cityDivs.get(element);
      tile?.standIn.release();
      if (tile) this.forecastLoads.get(tile)?.abort();
      this.cityDivs.delete(element);
    });
  }

  /** Whether temperatures add to what the map shows. */
  get temperaturesShown(): boolean {
    const [overlay, pois] = [store.get('overlay'), store.get('pois') as string];
    return (
      !overlaysWithoutTemperatures.includes(overlay) &&
      !products[store.get('product')].isDaily &&
      !['wind', 'temp'].includes(pois) &&
      (pois !== 'cities' || overlay === 'temp')
    );
  }

  override onAdd(map: TesseraMap): this {
    if (!this.isSubscribed) this.subscribe();
    super.onAdd(map);
    // Below markers that came before the names, and can be pressed.
    if (this.container) this.getPane()?.prepend(this.container);
    return this;
  }

  override onRemove(map?: TesseraMap): this {
    this.isSubscribed = false;
    this.events.removeListeners();
    cancelAnimationFrame(this.arrangement);
    return super.onRemove(map);
  }

  /** Marks the city now or when its tile is shown. */
  markSelected(labelId: string): void {
    this.unmarkSelected();
    this.selectedLabelId = labelId;
    this.applySelection(this.toArray());
  }

  unmarkSelected(): void {
    this.selectedLabelEl?.classList.remove('selected');
    this.selectedLabelEl = this.selectedLabelId = null;
  }

  getCityDivs(): CityLabelTile[] {
    return [...this.cityDivs.values()];
  }

  /** Where names stand on the page. */
  measureNames(): DOMRect[] {
    const names = this.container?.querySelectorAll('.tessera-grid-feature:not(.covered)') ?? [];
    return [...names].map((name) => name.getBoundingClientRect()).filter(({ width }) => width > 0);
  }

  toArray(): CityLabel[] {
    return this.getCityDivs().flatMap(({ labels }) => labels);
  }

  /** Takes the names of the language that is chosen now. */
  updateLabels(): void {
    this.setTilesUrl();
    this.reload();
  }

  /** Prepares for the forecasts of the chosen product; with `reload` the cities on the map take them at once. */
  async updateProduct(reload = false): Promise<void> {
    const chosen = store.get('product');
    const product = products[chosen].labelsTemp ? chosen : 'ecmwf';
    if (product !== this.product) {
      this.product = product;
      this.generation++;
      for (const { standIn } of this.getCityDivs()) standIn.want(product);
    }
    let refTime: string | undefined;
    try {
      refTime = await products[product].getRefTime();
    } catch {
      // The product is set anew when the servers are back.
      return;
    }
    if (product !== this.product) return;
    const forecast = this.temperaturesShown ? `${product}/${refTime}` : '';
    if (forecast === this.shownForecast) return;
    this.shownForecast = forecast;
    if (!forecast || !reload) return;
    this.generation++;
    await Promise.all(this.getCityDivs().map((tile) => this.loadForecast(tile)));
  }

  override async _loadTileData({ x, y, z }: TileCoords, signal: AbortSignal): Promise<CityLabelRow[] | null> {
    try {
      const url = `${this.tilesUrl}/${z}/${x}/${y}.json`;
      const ask = () => http.get(url, { cache: false, abortSignal: signal });
      const { data } = await askPatiently(ask, signal);
      return Array.isArray(data) ? data.filter(isLabel) : null;
    } catch {
      return null;
    }
  }

  override _createTileContents(element: HTMLElement, coords: TileCoords, rows: CityLabelRow[]): void {
    const { x, y, z } = wrappedCoords(coords);
    element.className = `zoom${z}`;
    element.addEventListener('mousemove', (event) => event.preventDefault());
    const standIn = new StandIn(() => this.showTemperatures([tile]));
    const tile: CityLabelTile = { labels: [], urlFrag: `${z}/${x}/${y}`, standIn };
    standIn.want(this.product);
    for (const [id, label, classes, lon, lat, width] of rows) {
      const isCity = classes.startsWith('ci');
      const labelId = isCity ? `${lat}/${lon}` : id;
      const el = document.createElement('div');
      el.className = `tessera-grid-feature ${classes}`;
      el.textContent = label;
      Object.assign(el.dataset, { id: labelId, label, poi: 'label' });
      const left = (utils.lonDegToXUnit(lon) * 2 ** z - x) * this._physicalTileSize.x;
      const top = (utils.latDegToYUnit(lat) * 2 ** z - y) * this._physicalTileSize.y;
      el.style.left = `${left}px`;
      el.style.top = `${top}px`;
      el.style.minWidth = `${width}px`;
      el.style.transform = `translate(-50%, var(--rise, -50%)) scale(${1 / this._contentScale})`;
      element.append(el);
      if (isCity) tile.labels.push({ id: labelId, el });
    }
    this.cityDivs.set(element, tile);
    void this.loadForecast(tile);
    this.applySelection(tile.labels);
    this.arrange();
    this.fire('labelsLayerTileLoaded', { tile });
  }

  private subscribe(): void {
    this.isSubscribed = true;
    void this.updateProduct();
    this.setTilesUrl();
    const { events } = this;
    const updateLabels = () => this.updateLabels();
    const updateProduct = () => {
      void this.updateProduct(true);
      this.showTemperatures();
    };
    events.addEventedListener(singleclick, 'poi-label', openForecast);
    events.addStoreListener('timestamp', () => this.showTemperatures());
    events.addStoreListener('usedLang', updateLabels);
    events.addStoreListener('englishLabels', updateLabels);
    events.addStoreListener('product', updateProduct);
    events.addStoreListener('overlay', updateProduct);
    events.addStoreListener('pois', updateProduct);
    const arrange = () => this.arrange();
    events.addMapListener('moveend', arrange);
    events.addStoreListener('map', arrange);
    events.addStoreListener('detailLocation', arrange);
    watchControls(events, arrange);
    events.addBroadcastListener('metricChanged', (metric) => {
      if (!metric || metric === 'temp') this.showTemperatures();
    });
  }

  private setTilesUrl(): void {
    const language = store.get('englishLabels') ? 'en' : store.get('usedLang');
    this.tilesUrl = `${servers.tiles}/labels/v2.1/${language}`;
  }

  private async loadForecast(tile: CityLabelTile): Promise<void> {
    const { labels, urlFrag } = tile;
    if (!this.temperaturesShown || !labels.length) return;
    const { generation } = this;
    const controller = new AbortController();
    this.forecastLoads.get(tile)?.abort();
    this.forecastLoads.set(tile, controller);
    const abortSignal = controller.signal;
    try {
      const ask = () => fetch.getCitytileData(this.product, urlFrag, { shape: forecastShape, abortSignal });
      const answer = await askPatiently(ask, abortSignal);
      if (generation !== this.generation) return;
      this.takeForecast(tile, answer?.data || undefined);
    } catch (error) {
      if (abortSignal.aborted) return;
      this.takeForecast(tile);
      console.error(`Failed to load city forecast "${urlFrag}"`, error);
    }
  }

  private takeForecast(tile: CityLabelTile, data?: CityForecast): void {
    tile.timestamps = data?.hours.map((hour) => data.reftime + hour * hourMs);
    for (const label of tile.labels) label.data = data?.forecast[label.id];
    tile.standIn.show(this.product);
    this.showTemperatures([tile]);
  }

  private showTemperatures(tiles = this.getCityDivs()): void {
    const hour = getOwnHour();
    let hasChanged = false;
    for (const { labels, timestamps, standIn } of tiles) {
      const isShown = timestamps && this.temperaturesShown && standIn.mayShow();
      const index = isShown ? utils.findNearestIndex(timestamps, hour) : undefined;
      for (const { el, data } of labels) {
        const value = index === undefined ? undefined : data?.[index];
        const text = value == null ? undefined : `${overlays.temp.convertNumber(value)}°`;
        if (text === el.dataset.temp) continue;
        hasChanged = true;
        if (text === undefined) delete el.dataset.temp;
        else el.dataset.temp = text;
      }
    }
    // A time that plays changes with every frame, and arranging measures every name.
    if (hasChanged) this.arrange();
  }

  private applySelection(labels: CityLabel[]): void {
    const selected = labels.find(({ id }) => id === this.selectedLabelId);
    if (!selected) return;
    this.selectedLabelEl?.classList.remove('selected');
    this.selectedLabelEl = selected.el;
    selected.el.classList.add('selected');
  }

  /** The dot of a forecast would lie on the name of its city, which therefore stands below it. */
  private clearDot(): void {
    const place = store.get('detailLocation');
    const dot = place && map.latLngToContainerPoint([place.lat, place.lon]);
    for (const { id, el } of this.toArray()) {
      const [lat, lon] = id.split('/').map(Number) as [number, number];
      const isMarked = dot !== null && map.latLngToContainerPoint([lat, lon]).distanceTo(dot) < dotPx / 2;
      el.classList.toggle('below-dot', isMarked);
    }
  }

  /** Makes room after labels have changed their size; once for all that do in a frame. */
  arrange(): void {
    cancelAnimationFrame(this.arrangement);
    this.arrangement = requestAnimationFrame(() => {
      this.clearDot();
      if (this.container) hideOverlaps(this.container.querySelectorAll('.tessera-grid-feature'));
      this.fire('labelsArranged');
    });
  }
}

function openForecast({ dataset }: HTMLElement): void {
  const { id, label: name } = dataset;
  if (!id) return;
  const [lat, lon] = id.split('/').map(Number) as [number, number];
  broadcast.emit('rqstOpen', 'detail', { lat, lon, name, id, source: 'label' });
}
