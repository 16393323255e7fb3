/*
 * Draws each tide station as a small gauge for the time shown on the map. Tiles are checked
 * against a shape first, and a change of the map's time updates the markers from the tiles.
 */
import { store } from '@kovraCore';
import * as v from 'valibot';
import { TiledPoi } from '../base/TiledPoi';
import type { PoiTile } from '../markers/TiledPoiLayer';
import TidePopup from '../popups/TidePopup.svelte';
import { findTideState, type TideEvent } from '../values/tideState';
import type { TideDetail } from '../popups/TidePopup.svelte';

interface TideTile extends PoiTile {
  tides?: (TideEvent[] | null)[];
}

const event = v.looseTuple([v.number(), v.string()]);
const tileShape = v.looseObject({
  // Events that make no sense cost only their own station its state.
  tides: v.optional(v.array(v.fallback(v.nullable(v.array(event)), null))),
});

/** Tides and their currents at the time that the map shows. */
class TidePoi extends TiledPoi<TideTile, TideDetail> {
  override popup = TidePopup;
  override shape = v.nullable(tileShape) as v.GenericSchema<TideTile | null>;

  override activate(): void {
    super.activate();
    this.events.addStoreListener('timestamp', () => this.layer.updateTiles());
  }

  override updateElement(marker: HTMLElement, { tides }: TideTile, row: number): void {
    // `tides` is optional in a tile; without it the marker keeps its plain look.
    if (!tides) return;
    // The store holds milliseconds, while the tide events are compared in seconds.
    const { sign, isGlyph, fill, lower, upper } = findTideState(tides[row], store.get('timestamp') / 1000);
    marker.textContent = sign;
    marker.classList.toggle('iconfont', isGlyph);
    // Both colours stop at the same percentage, which gives a sharp edge: a fill of 30 paints the
    // bottom 30% in `lower` and the rest in `upper`.
    marker.style.background = `linear-gradient(to top, ${lower} ${fill}%, ${upper} ${fill}%)`;
  }
}

export const tide = new TidePoi('tide');
