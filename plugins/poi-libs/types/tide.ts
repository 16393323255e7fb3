import { store } from '@kovraCore';
import { TiledPoi } from '../TiledPoi';
import type { PoiTile } from '../TiledPoiLayer';
import TidePopup from '../popups/TidePopup.svelte';
import { findTideState, type TideEvent } from '../tideState';
import type { TideDetail } from '../popups/TidePopup.svelte';

interface TideTile extends PoiTile {
  tides?: (TideEvent[] | null)[];
}

/** Tides and their currents at the time that the map shows. */
class TidePoi extends TiledPoi<TideTile, TideDetail> {
  override popup = TidePopup;

  override activate(): void {
    super.activate();
    this.events.addStoreListener('timestamp', () => this.layer.updateTiles());
  }

  override updateElement(marker: HTMLElement, { tides }: TideTile, row: number): void {
    if (!tides) return;
    const { sign, isGlyph, fill, lower, upper } = findTideState(tides[row], store.get('timestamp') / 1000);
    marker.textContent = sign;
    marker.classList.toggle('iconfont', isGlyph);
    marker.style.background = `linear-gradient(to top, ${lower} ${fill}%, ${upper} ${fill}%)`;
  }
}

export const tide = new TidePoi('tide');
