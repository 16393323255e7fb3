import type { Color } from '@kovraCore';
import type { CurvePoint } from './curves';
import { createValueGradient } from './gradients';
import { ImageMaker } from './ImageMaker';

export type ValueRange = [min: number, max: number];

/** Base of charts that draw one value for each column over a value axis. */
export class LineChartRenderer extends ImageMaker {
  /** Lets the chart fade out towards its bottom. */
  bottomWhitten = true;
  /** Fills the area below the curve; without them the curve is a line. */
  fillColors: Color | undefined;
  /** The value axis, when it does not follow the values. */
  viewport: ValueRange | undefined;
  lineWidth = 1;
  strokeStyle = '#000';

  getY(value: number, min: number, max: number, h = this.h): number {
    // A single value has no range: its line runs through the middle.
    return max === min ? h / 2 : (h * (max - value)) / (max - min);
  }

  createGradient(min: number, max: number, alpha = 1): CanvasGradient {
    const stops = this.fillColors!.getColorGradient();
    return createValueGradient(this.ctx, stops, (value) => this.getY(value, min, max), alpha);
  }

  setViewport(min: number, max: number): this {
    this.viewport = [min, max];
    return this;
  }

  findMinMax(values: readonly number[]): ValueRange {
    return [Math.min(...values), Math.max(...values)];
  }

  /** Two points more than columns stand on each side, so that curves leave the chart without a bend. */
  protected createPoints(values: readonly number[], min: number, max: number): CurvePoint[] {
    const half = Math.floor(this.tdWidth / 2);
    return Array.from({ length: values.length + 4 }, (_, k) => {
      const value = values[Math.max(0, Math.min(k - 2, values.length - 1))]!;
      return { x: (k - 1) * this.tdWidth - half, y: this.getY(value, min, max) };
    });
  }

  /** Covers the lower half with white from the middle down or, in a see-through chart, erases it. */
  whiteBottom(ctx: CanvasRenderingContext2D, alpha = 1): void {
    const gradient = ctx.createLinearGradient(0, this.h / 2, 0, this.h);
    gradient.addColorStop(0, 'rgba(255,255,255,0)');
    gradient.addColorStop(1, 'rgba(255,255,255,1)');
    ctx.save();
    if (alpha < 1) ctx.globalCompositeOperation = 'destination-out';
    ctx.fillStyle = gradient;
    ctx.fillRect(0, this.h / 2, this.w, this.h / 2);
    ctx.restore();
  }
}
