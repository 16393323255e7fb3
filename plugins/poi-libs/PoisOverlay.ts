import { cityLabels, EventManager, singleclick, type LatLon, type PoiIdent } from '@kovraCore';
import { DomUtil, Layer, type TesseraMap } from '@tessera';
import { measureNames } from './markers/measureNames';
import { placeMarkers } from './markers/placeMarkers';

interface PlacedMarker extends LatLon {
  element: HTMLElement;
}

/** Pixels; enough to clear a name with a value under it. */
const longestShift = 36;
/** Pixels by which the lines of a name are higher than its letters. */
const linePadding = 3;

/** Marker elements at places of their own, which the map carries along. */
export class PoisOverlay extends Layer {
  readonly container: HTMLElement;
  private readonly markers = new Map<string, PlacedMarker>();
  private readonly events = new EventManager();
  private arrangement = 0;

  constructor(readonly ident: PoiIdent) {
    super({ pane: 'markerPane' });
    this.container = DomUtil.create('div', `tessera-layer kovra-pois pois-${ident}`);
    this.container.addEventListener('keydown', openByKey);
  }

  override getEvents() {
    return { viewreset: this.placeMarkers, moveend: this.placeMarkers };
  }

  override onAdd(_map: TesseraMap): this {
    const pane = this.getPane();
    if (!pane) throw new Error('Cannot get pane for PoisOverlay');
    pane.append(this.container);
    this.events.addEngineListener(cityLabels.cityLabels, 'labelsArranged', () => this.arrange());
    return this;
  }

  override onRemove(_map?: TesseraMap): this {
    this.events.removeListeners();
    cancelAnimationFrame(this.arrangement);
    this.removePois();
    this.container.remove();
    return this;
  }

  getElement(id: string): HTMLElement | undefined {
    return this.markers.get(id)?.element;
  }

  /** Puts the element at the place, where it replaces an earlier one with the same id. */
  setMarker(id: string, { lat, lon }: LatLon, element: HTMLElement, title: string): void {
    element.classList.add('poi-point');
    element.tabIndex = 0;
    element.setAttribute('role', 'button');
    element.setAttribute('aria-label', title);
    Object.assign(element.dataset, { id, lat, lon });
    DomUtil.create('span', 'poi-title', element).textContent = title;
    const marker = { element, lat, lon };
    this.placeMarker(marker);
    const earlier = this.getElement(id);
    element.style.marginTop = earlier?.style.marginTop ?? '0px';
    // An element that is being tapped must stay.
    if (earlier?.isEqualNode(element)) return;
    if (earlier) earlier.replaceWith(element);
    else this.container.append(element);
    this.markers.set(id, marker);
    cancelAnimationFrame(this.arrangement);
    this.arrangement = requestAnimationFrame(() => this.arrange());
  }

  deleteMarker(id: string): void {
    this.getElement(id)?.remove();
    this.markers.delete(id);
  }

  deleteAllBut(ids: Iterable<string>): void {
    const kept = new Set(ids);
    for (const id of [...this.markers.keys()]) if (!kept.has(id)) this.deleteMarker(id);
  }

  removePois(): void {
    this.markers.clear();
    this.container.replaceChildren();
  }

  isInView({ lat, lon }: LatLon): boolean {
    const map = this.requireMap();
    return map.getBounds().contains([lat, this.unwrapLongitude(lon)]);
  }

  /** Moves markers off the names of the map; one without room stays at its place and covers them. */
  private arrange(): void {
    const elements = [...this.markers.values()].map(({ element }) => element);
    const boxes = elements.map((element) => {
      const { left, right, top, bottom } = element.getBoundingClientRect();
      const shift = parseFloat(element.style.marginTop);
      return { left, right, top: top - shift, bottom: bottom - shift };
    });
    const names = measureNames().map(({ left, right, top, bottom }) => ({
      left,
      right,
      top: top + linePadding,
      bottom: bottom - linePadding,
    }));
    placeMarkers(boxes, names, longestShift).forEach((shift, i) => {
      elements[i]!.style.marginTop = `${shift ?? 0}px`;
    });
  }

  private placeMarkers(): void {
    for (const marker of this.markers.values()) this.placeMarker(marker);
  }

  private placeMarker({ element, lat, lon }: PlacedMarker): void {
    const { x, y } = this.requireMap()
      .latLngToLayerPoint([lat, this.unwrapLongitude(lon)])
      .round();
    element.style.translate = `${x}px ${y}px`;
  }

  /** The longitude in the copy of the world that is nearest to the middle of the view. */
  private unwrapLongitude(lon: number): number {
    return lon + 360 * Math.round((this.requireMap().getCenter().lng - lon) / 360);
  }

  private requireMap(): TesseraMap {
    if (!this.tesseraMap) throw new Error('Cannot get position for PoisOverlay marker');
    return this.tesseraMap;
  }
}

function openByKey(event: KeyboardEvent): void {
  const marker = (event.target as Element).closest<HTMLElement>('[data-poi]');
  if (!['Enter', ' '].includes(event.key) || !marker) return;
  event.preventDefault();
  singleclick.singleclick.emit(`poi-${marker.dataset.poi}`, marker);
}
