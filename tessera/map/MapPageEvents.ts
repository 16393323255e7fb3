import { DomEvent, type ListeningElement } from '../dom/DomEvent';
import { preventOutline } from '../dom/elements';
import { type LatLng } from '../geometry/LatLng';
import { MapCamera } from './MapCamera';
import { extendObject } from '../base/options';
import { type PointTSR } from '../geometry/PointTSR';
import { stamp } from '../base/stamp';
import type { FacadeEvented } from '../base/FacadeEvented';

const pageEventTypes =
  'click dblclick mousedown mouseup mouseover mouseout mousemove contextmenu keypress keydown keyup';
const keyTypes = ['keypress', 'keydown', 'keyup'];
/** A layer with `bubblingMouseEvents` false keeps these to itself. */
const mouseTypes = ['click', 'dblclick', 'mouseover', 'mouseout', 'contextmenu'];

/** What dispatching looks at in the layers that own page elements. */
interface EventTargetLayer extends FacadeEvented {
  options?: { bubblingMouseEvents?: boolean };
  getLatLng?(): LatLng;
  _radius?: number;
}

/** The largest radius in pixels at which a circle still counts as a point. */
const pointRadius = 10;

/** Takes the page events over the map to the facade layer under the pointer, or to the map. */
export class MapPageEvents extends MapCamera {
  /** Owners of page elements by the elements' stamps. */
  interactiveTargets: Record<number, FacadeEvented> = {};

  protected _listenToPage(): void {
    const container = this.engineMap.getCanvasContainer();
    this.interactiveTargets = { [stamp(container)]: this };
    DomEvent.on(container, pageEventTypes, this._handleDOMEvent, this);
  }

  protected _stopListeningToPage(): void {
    DomEvent.off(this.engineMap.getCanvasContainer(), pageEventTypes, this._handleDOMEvent, this);
    this.interactiveTargets = {};
  }

  _handleDOMEvent(event: MouseEvent): void {
    const target = event.target as ListeningElement | null;
    if (target?._tessera_disable_events) return;
    if (event.type === 'click' && this._isClickDisabled(event)) return;
    if (event.type === 'mousedown') preventOutline(target);
    if (event.type === 'click' && this.draggingMoving) return;
    this._fireDOMEvent(event, event.type);
  }

  /** `layers` were found under the pointer by a renderer that draws them into one element. */
  _fireDOMEvent(event: MouseEvent, type: string, layers: FacadeEvented[] = []): void {
    if (type === 'click') {
      // A copy, so that a listener that stops the preclick does not stop the click.
      this._fireDOMEvent(extendObject({} as MouseEvent, event, { type: 'preclick' }), 'preclick', layers);
    }
    const targets = layers.filter((layer) => layer.listens(type, true)) as EventTargetLayer[];
    targets.push(...this._findEventTargets(event, type));
    const first = targets[0];
    if (!first) return;
    if (type === 'contextmenu') DomEvent.preventDefault(event);
    const data = { originalEvent: event, ...(keyTypes.includes(type) ? {} : this._locate(event, first)) };
    for (const target of targets) {
      target.fire(type, data, true);
      if ((event as { _stopped?: boolean })._stopped) return;
      if (target.options?.bubblingMouseEvents === false && mouseTypes.includes(type)) return;
    }
  }

  private _isClickDisabled(event: MouseEvent): boolean {
    const container = this.engineMap.getCanvasContainer();
    let element = event.target as (ListeningElement & Node) | null;
    while (element && element !== container) {
      if (element._tessera_disable_click) return true;
      element = element.parentNode;
    }
    return !element;
  }

  private _locate(event: MouseEvent, layer: EventTargetLayer) {
    const isPoint = layer.getLatLng && (layer._radius === undefined || layer._radius <= pointRadius);
    let containerPoint: PointTSR;
    let latlng: { lat: number; lng: number };
    if (isPoint && layer.getLatLng) {
      latlng = layer.getLatLng();
      containerPoint = this.latLngToContainerPoint(this._toNearestCopy(latlng));
    } else {
      containerPoint = this.mouseEventToContainerPoint(event);
      const { lat, lng } = this.engineMap.unproject(containerPoint);
      latlng = { lat, lng };
    }
    return { containerPoint, latlng, layerPoint: this.containerPointToLayerPoint(containerPoint) };
  }

  private _findEventTargets(event: MouseEvent, type: string): EventTargetLayer[] {
    const element = event.target as Element | null;
    const owner = element ? this.interactiveTargets[stamp(element)] : undefined;
    const isHover = type === 'mouseover' || type === 'mouseout';
    if (element && owner?.listens(type, true) && (!isHover || DomEvent.isExternalTarget(element, event))) {
      return [owner as EventTargetLayer];
    }
    return !isHover && this.listens(type, true) ? [this as unknown as EventTargetLayer] : [];
  }
}
