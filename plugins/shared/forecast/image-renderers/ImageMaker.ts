import { utils } from '@kovraCore';

/** A canvas with a column for each forecast step. Charts made from the same one share it. */
export class ImageMaker {
  readonly canvasRatio = utils.canvasRatio;
  /** Number of columns. */
  readonly num: number;
  readonly canvas: HTMLCanvasElement;
  readonly ctx: CanvasRenderingContext2D;
  /** Width of a column; this and all other sizes are in CSS px. */
  readonly tdWidth: number;
  readonly w: number;
  h: number;
  offset = 0;

  /** Takes the place of another one's canvas, or sizes and clears a canvas of its own. */
  constructor(shared: ImageMaker);
  constructor(canvas: HTMLCanvasElement, num: number, tdWidth: number, h: number);
  constructor(source: ImageMaker | HTMLCanvasElement, num?: number, tdWidth?: number, h?: number) {
    if (source instanceof ImageMaker) {
      ({ canvas: this.canvas, ctx: this.ctx, num: this.num, tdWidth: this.tdWidth } = source);
      ({ w: this.w, h: this.h } = source);
      return;
    }
    if (!num || !tdWidth || !h) throw new Error('Invalid arguments passed to ImageMaker constructor');
    const ctx = utils.getChartContext(source);
    if (!ctx) throw new Error('Cannot initialize canvas context!');
    this.canvas = source;
    this.ctx = ctx;
    this.num = num;
    this.tdWidth = tdWidth;
    this.w = Math.floor(num * tdWidth);
    this.h = h;
    source.width = this.getPixelRatioAdjustedSize(num * tdWidth);
    source.height = this.getPixelRatioAdjustedSize(h);
    source.style.width = `${this.w}px`;
    source.style.height = `${h}px`;
    this.resetCanvas();
  }

  /** CSS px as px of the canvas. */
  getPixelRatioAdjustedSize(size: number): number {
    return Math.round(size * this.canvasRatio);
  }

  setHeight(h: number): this {
    this.h = h;
    return this;
  }

  /** Moves the drawing down, on top of earlier moves, until `resetCanvas`. */
  setOffset(y: number): this {
    this.offset = y;
    this.ctx.translate(0, y);
    return this;
  }

  resetCanvas(): void {
    this.ctx.setTransform(this.canvasRatio, 0, 0, this.canvasRatio, 0, 0);
  }

  /** A gap takes the value before it; one at the start the first there is. Nothing is left without any. */
  sanitizeData(values: readonly (number | null | undefined)[]): number[] {
    const isKnown = (value: number | null | undefined) => value != null && !Number.isNaN(value);
    let last = values.find(isKnown);
    return last == null ? [] : values.map((value) => (last = isKnown(value) ? value! : last!));
  }
}
