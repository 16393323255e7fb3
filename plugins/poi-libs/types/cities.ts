import {
  broadcast,
  cityLabels as labelsModule,
  errors,
  interpolator,
  map as mapModule,
  overlays,
  singleclick,
  StandIn,
  store,
  userFavs,
  type FullRenderingParams,
  type LatLon,
} from '@kovraCore';
import { describeValue, type ValueLabel } from '../values/describeValue';
import { PoiMarkerSet } from '../markers/PoiMarkerSet';
import { setPill } from '../markers/setPill';

type LabelTile = ReturnType<typeof labelsModule.cityLabels.getCityDivs>[number];
type CityLabel = LabelTile['labels'][number];
type Favourite = Awaited<ReturnType<typeof userFavs.getAll>>[number];

const valueClass = 'label-wx';
/** Values that wait for newer ones; the style sheet lets them fade when that takes long. */
const oldClass = 'is-old';

function createPill({ text, color, arrow }: ValueLabel): HTMLElement {
  const pill = document.createElement('div');
  pill.dataset.poi = 'favs';
  setPill(pill, text, color, arrow);
  return pill;
}

/** Yields whether the label has changed. */
function writeValue({ el }: CityLabel, value: ValueLabel | null): boolean {
  const shown = el.querySelector(`.${valueClass}`);
  if (!value) {
    shown?.remove();
    return shown !== null;
  }
  const element = document.createElement('div');
  element.className = valueClass;
  element.dataset.value = value.text;
  element.innerHTML = value.arrow;
  shown?.classList.remove(oldClass);
  if (shown?.isEqualNode(element)) return false;
  if (shown) shown.replaceWith(element);
  else el.append(element);
  return true;
}

/** The weather that the map shows, as values under the names of cities and in pills at the user's favourites. */
class CityValues extends PoiMarkerSet {
  private favourites: Favourite[] = [];
  private latestLoad = 0;
  /** What the weather layer draws; null until it tells. */
  private params: FullRenderingParams | null = null;
  /** Overlay and model are those of the activation, which the map shows without telling again. */
  private isFirstChoice = true;
  private controller = new AbortController();
  /** By the label or the favourite at which a value stands. */
  private readonly standIns = new Map<CityLabel | string, StandIn>();

  constructor() {
    super('cities');
  }

  override activate(): void {
    super.activate();
    const { events } = this;
    const load = () => void this.loadFavourites();
    const clear = () => {
      this.isFirstChoice = false;
      this.clear();
    };
    this.isFirstChoice = true;
    events.addBroadcastListener('tileLayerParamsChanged', (params) => {
      this.params = params as FullRenderingParams;
      this.render();
    });
    // Until the new weather is drawn there are only values of another quantity or model.
    events.addStoreListener('overlay', clear);
    events.addStoreListener('product', clear);
    events.addBroadcastListener('favChanged', load);
    events.addStoreListener('user', load);
    events.addEngineListener(
      labelsModule.cityLabels,
      'labelsLayerTileLoaded',
      ({ tile }: { tile: LabelTile }) => this.hasValues() && this.renderLabels(tile.labels),
    );
    events.addEventedListener(singleclick.singleclick, 'poi-favs', () => broadcast.emit('rqstOpen', 'favs'));
    load();
  }

  override deactivate(): void {
    this.latestLoad++;
    super.deactivate();
    this.favourites = [];
    this.params = null;
  }

  override redraw(): void {
    if (!mapModule.map.engineMap.isZooming()) this.render();
  }

  protected render(): void {
    this.controller.abort();
    this.controller = new AbortController();
    if (!this.hasValues()) return this.clear();
    const labels = labelsModule.cityLabels.toArray();
    this.forgetAllBut([...labels, ...this.favourites.map(({ id }) => id)]);
    this.renderLabels(labels);
    this.renderPills();
  }

  protected override clear(): void {
    super.clear();
    this.controller.abort();
    this.forgetAllBut([]);
    const { cityLabels } = labelsModule;
    const isChanged = cityLabels.toArray().filter((label) => writeValue(label, null)).length > 0;
    if (isChanged) cityLabels.arrange();
  }

  private forgetAllBut(owners: readonly (CityLabel | string)[]): void {
    const kept = new Set(owners);
    for (const [owner, standIn] of this.standIns) {
      if (kept.has(owner)) continue;
      standIn.release();
      this.standIns.delete(owner);
    }
  }

  private hasValues(): boolean {
    const overlay = store.get('overlay');
    if (overlays[overlay].poiCities !== 'full') return false;
    if (!this.params) return this.isFirstChoice;
    return this.params.overlay === overlay && this.params.product === store.get('product');
  }

  /** The labels of the temperature map have the cities' own forecasts. */
  private renderLabels(labels: readonly CityLabel[]): void {
    if (store.get('overlay') === 'temp') return;
    for (const label of labels) {
      const [lat, lon] = label.id.split('/').map(Number) as [number, number];
      label.el.querySelector(`.${valueClass}`)?.classList.add(oldClass);
      void this.read(label, { lat, lon }, (value) => {
        if (writeValue(label, value)) labelsModule.cityLabels.arrange();
      });
    }
  }

  private renderPills(): void {
    const visible = this.favourites.filter(
      (favourite) => favourite.title && this.layer.isInView(toPlace(favourite)),
    );
    this.layer.deleteAllBut(visible.map(({ id }) => id));
    for (const favourite of visible) {
      const { id, title } = favourite;
      const place = toPlace(favourite);
      this.layer.getElement(id)?.classList.add(oldClass);
      void this.read(id, place, (value) => {
        this.layer.getElement(id)?.classList.remove(oldClass);
        if (value) this.layer.setMarker(id, place, createPill(value), title);
        else this.layer.deleteMarker(id);
      });
    }
  }

  /**
   * Gives the weather at the place to the callback, unless a newer reading has begun meanwhile; nothing once the former
   * value may no longer stand in for it.
   */
  private async read(
    owner: CityLabel | string,
    place: LatLon,
    show: (value: ValueLabel | null) => void,
  ): Promise<void> {
    const { controller, params } = this;
    const standIn = this.standIns.get(owner) ?? new StandIn(() => show(null));
    this.standIns.set(owner, standIn);
    const key = [params?.fullPath, place.lat, place.lon].join();
    standIn.want(key);
    try {
      const sample = await interpolator.getLatLonInterpolator();
      const values = await sample?.(place, controller, params);
      if (controller.signal.aborted) return;
      show(values ? describeValue(store.get('overlay'), values) : null);
      standIn.show(key);
    } catch (error) {
      errors.logError('poi-libs', 'Unable to read the weather of a label', error);
    }
  }

  private async loadFavourites(): Promise<void> {
    const load = ++this.latestLoad;
    try {
      const favourites = await userFavs.getAll();
      if (load !== this.latestLoad) return;
      this.favourites = favourites;
    } catch (error) {
      errors.logError('poi-libs', 'Unable to load the favourites', error);
    }
    if (load === this.latestLoad) this.render();
  }
}

const toPlace = ({ lat, lon }: Favourite): LatLon => ({ lat: Number(lat), lon: Number(lon) });

export const cities = new CityValues();
