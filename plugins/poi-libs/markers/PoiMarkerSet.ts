import { EventManager, map as mapModule, type PoiIdent } from '@kovraCore';
import { PoisOverlay } from '../PoisOverlay';
import type { PoiType } from '../base/PoiType';

/** A layer of few markers that stand for what the user made. They are gone while the map zooms, like all markers. */
export abstract class PoiMarkerSet implements PoiType {
  readonly layer: PoisOverlay;
  protected readonly events = new EventManager();

  constructor(readonly ident: PoiIdent) {
    this.layer = new PoisOverlay(ident);
  }

  /** Shows what is loaded. */
  protected abstract render(): void;

  activate(): void {
    this.layer.addTo(mapModule.map);
    this.events.addMapListener('zoomstart', () => this.clear());
    this.events.addMapListener('zoomend', () => this.render());
  }

  deactivate(): void {
    this.events.removeListeners();
    this.clear();
    this.layer.remove();
  }

  redraw(_force: boolean): void {}

  protected clear(): void {
    this.layer.removePois();
  }
}
