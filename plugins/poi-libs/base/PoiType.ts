import type { LatLon, PoiIdent } from '@kovraCore';

/** A layer of points of interest. One of them is on the map at a time. */
export interface PoiType {
  readonly ident: PoiIdent;
  /** Puts the layer on the map and starts whatever keeps it fresh. */
  activate(): void;
  /** Takes all of that back: the layer can be activated again, and starts afresh. */
  deactivate(): void;
  /** Follows the map's position and the weather shown; `force` follows a change of units. */
  redraw(force: boolean): void;
  /**
   * Tells what lies under a place of the map's container, in pixels: a record of the point, true while it is the same
   * point as before, false for none. Only layers with it are described by the picker of phones.
   */
  emulateOnMouseOver?(x: number, y: number, position: LatLon): unknown;
}
