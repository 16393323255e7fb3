/*
 * Keeps a page element in one corner of a map. `addTo` first leaves any former map, then gets the
 * element from the subclass's `onAdd` and puts it in the corner; `remove` undoes this and calls
 * `onRemove` if there is one. `_map` is set just while the control is on a map, and `remove` does
 * nothing without it.
 */
import { DomUtil } from '../dom/DomUtil';
import type { TesseraMap } from '../map/TesseraMap';

export type ControlCorner = 'topleft' | 'topright' | 'bottomleft' | 'bottomright';

export interface ControlOptions {
  position: ControlCorner;
}

/** A page element in a corner of the map. */
export abstract class FacadeControl {
  static defaultOptions: ControlOptions = { position: 'topright' };

  options: ControlOptions;
  _map: TesseraMap | null = null;
  _container: HTMLElement | null = null;

  constructor(options?: object | null) {
    this.options = { ...FacadeControl.defaultOptions, ...options };
  }

  abstract onAdd(map: TesseraMap): HTMLElement;
  onRemove?(map: TesseraMap): void;

  getPosition(): ControlCorner {
    return this.options.position;
  }

  setPosition(position: ControlCorner): this {
    // Kept here because `remove` clears `_map`. Adding again calls `onAdd` anew.
    const map = this._map;
    this.remove();
    this.options.position = position;
    if (map) this.addTo(map);
    return this;
  }

  getContainer(): HTMLElement | null {
    return this._container;
  }

  addTo(map: TesseraMap): this {
    this.remove();
    const corner = map.getControlCorner(this.options.position);
    if (!corner) {
      throw new Error('Trying to add a control to map, but control container is not initialized.');
    }
    this._map = map;
    const container = (this._container = this.onAdd(map));
    DomUtil.addClass(container, 'tessera-control');
    // In a bottom corner a later control goes before the earlier ones, in a top corner after them.
    if (this.options.position.includes('bottom')) corner.prepend(container);
    else corner.append(container);
    map.on('unload', this.remove, this);
    return this;
  }

  remove(): this {
    const map = this._map;
    if (!map) return this;
    // `_container` itself stays set, so `getContainer` still gives the element afterwards.
    this._container?.remove();
    this.onRemove?.(map);
    map.off('unload', this.remove, this);
    this._map = null;
    return this;
  }

  /** Gives the focus back to the map after a press; clicks made from the keyboard have no position. */
  _refocusOnMap(event: MouseEvent): void {
    if (this._map && event.screenX > 0 && event.screenY > 0) this._map.getContainer().focus();
  }
}
