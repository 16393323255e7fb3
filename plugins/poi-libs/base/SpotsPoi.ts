/*
 * Gives tiled points a glyph and a popularity that sets both their look and their priority. The
 * tile layer calls in here for each row, so where two markers would cover one another the more
 * popular one stays.
 */
import type { Component } from 'svelte';
import type { PoiIdent } from '@kovraCore';
import { TiledPoi, type PoiDetail, type PoiPopupProps } from './TiledPoi';
import type { PoiTile } from '../markers/TiledPoiLayer';

interface SpotTile extends PoiTile {
  /** Popularity from 1 to 6. */
  spotRank: number[];
}

export interface SpotDetail extends PoiDetail {
  spotRank?: number;
}

/** Places for a sport, the more popular the larger. */
export class SpotsPoi<Detail extends SpotDetail> extends TiledPoi<SpotTile, Detail> {
  override columns = ['spotRank'] as const;

  constructor(
    ident: PoiIdent,
    private readonly glyph: string,
    override readonly popup: Component<PoiPopupProps<Detail>>,
  ) {
    super(ident);
  }

  override getPriority({ spotRank }: SpotTile, row: number): number {
    return Number(spotRank[row]);
  }

  override updateElement(marker: HTMLElement, { spotRank }: SpotTile, row: number): void {
    // Ranks count from 1 but the classes from 0: rank 6 becomes spot-rank-5.
    marker.classList.add('poi-spot', 'iconfont', `spot-rank-${Number(spotRank[row]) - 1}`);
    marker.textContent = this.glyph;
  }
}
