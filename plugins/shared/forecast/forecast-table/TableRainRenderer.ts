import { utils } from '@kovraCore';
import { ImageMaker } from '../image-renderers/index';

/** Amounts in mm and the share of the height that they take; light rain must show beside heavy rain. */
const heights = [
  [0, 0],
  [3, 0.25],
  [10, 0.5],
  [20, 0.75],
  [50, 1],
] as const;
const highestShare = 0.9;
/** Less rain has no height. */
const traceMm = 0.2;
const pieces = 5;

/** The rain's area behind the amounts of the basic table. */
export class TableRainRenderer extends ImageMaker {
  color = '#CEF1FA';

  render({ precipAmount = [] }: { precipAmount?: readonly (number | null)[] }): this {
    const { ctx, h, tdWidth } = this;
    const columns = precipAmount.map((amount) => this.mm2h(amount ?? 0));
    const at = (i: number) => columns[utils.clamp0X(i, columns.length)]!;
    const y = (i: number, share: number) =>
      h - Math.max(0, utils.spline(at(i - 1), at(i), at(i + 1), at(i + 2), share));
    ctx.fillStyle = this.color;
    // One shape for each spell of rain, so that no seams show between columns.
    ctx.beginPath();
    ctx.moveTo(0, h);
    for (let i = 0; i < columns.length; i++) {
      for (let piece = 0; piece <= pieces; piece++) {
        ctx.lineTo((i + (0.5 * piece) / pieces) * tdWidth, y(i - 1, 0.5 + (0.5 * piece) / pieces));
      }
      for (let piece = 0; piece <= pieces; piece++) {
        ctx.lineTo((i + 0.5 + (0.5 * piece) / pieces) * tdWidth, y(i, (0.5 * piece) / pieces));
      }
    }
    ctx.lineTo(columns.length * tdWidth, h);
    ctx.fill();
    return this;
  }

  /** Height of an amount in px. */
  mm2h(amount: number): number {
    const rest = amount - traceMm;
    if (rest <= 0) return 0;
    const upper = heights.findIndex(([mm]) => rest < mm);
    if (upper < 0) return highestShare * this.h;
    const [[mm0, share0], [mm1, share1]] = [heights[upper - 1]!, heights[upper]!];
    const share = share0 + ((rest - mm0) / (mm1 - mm0)) * (share1 - share0);
    return Math.min(share, highestShare) * this.h;
  }
}
