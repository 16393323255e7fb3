import type { RenderedStrip } from '../../shared/forecast/forecast-fragment/index';

/** Width in px of the legend before the table's columns. */
const legendPx = 125;
/** The handle keeps this much of the strip. */
const leastHandlePx = 25;

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(most, value));

/** Converts between places of the overview strip and scroll positions of the table, without a search. */
export class OverviewPositions {
  private readonly tenthToStripX: Uint16Array;
  private readonly stripXToScroll: Uint16Array;
  private readonly stripPx: number;
  private readonly tenthPx: number;

  constructor({ ts, minIndex, maxIndex, x, width }: RenderedStrip, columnPx: number) {
    this.stripPx = Math.floor(width);
    this.tenthPx = columnPx / 10;
    this.tenthToStripX = new Uint16Array(ts.length * 10 + 100);
    for (let column = minIndex; column < maxIndex; column++) {
      const start = ts[column]!;
      const next = ts[column + 1] ?? 2 * start - ts[column - 1]!;
      for (let tenth = 0; tenth < 10; tenth++) {
        this.tenthToStripX[column * 10 + tenth] = Math.max(0, x.get(start + (tenth / 10) * (next - start)));
      }
    }
    this.tenthToStripX.fill(this.stripPx, maxIndex * 10);

    this.stripXToScroll = new Uint16Array(this.stripPx);
    let column = 0;
    for (let stripX = 0; stripX < this.stripPx; stripX++) {
      const time = x.invert(stripX);
      while (column < ts.length && ts[column]! < time) column++;
      this.stripXToScroll[stripX] = column < ts.length ? Math.max(0, column * columnPx - legendPx) : 0;
    }
  }

  scrollAt(stripX: number): number {
    return this.stripXToScroll[Math.floor(clamp(stripX, 0, this.stripPx - 1))] ?? 0;
  }

  /** The handle that marks what of the table is on a screen of this width. */
  handleAt(scrollLeft: number, screenPx: number): { left: number; right: number } {
    const first = clamp(Math.floor((scrollLeft - legendPx) / this.tenthPx), 0, this.tenthToStripX.length - 1);
    const last = first + 10 * Math.round(screenPx / (this.tenthPx * 10));
    const end = this.tenthToStripX[last] || Infinity;
    return {
      left: clamp(this.tenthToStripX[first]!, 0, this.stripPx - leastHandlePx),
      right: Math.max(0, this.stripPx - end),
    };
  }
}
