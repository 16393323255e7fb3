import { drawOutlinedText } from '../../shared/forecast/image-renderers/index';

export interface Label {
  text: string;
  /** The place that it tells of, and the bottom of its letters. */
  x: number;
  y: number;
  color: string;
  /** A small triangle at the place, with the text beside it; without one the text stands centred. */
  pointer?: 'up' | 'down';
  /** Of labels that would touch, the highest stays. */
  rank?: number;
}

interface Box {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

const sizePx = 9;
const pointerPx = 5;
const gapPx = 4;

const touch = (a: Box, b: Box) =>
  a.left < b.right + gapPx && b.left < a.right + gapPx && a.top < b.bottom && b.top < a.bottom;

/** Collects the texts of a graph, to write them last and only those that stand clear of each other. */
export class Labels {
  private readonly labels: Label[] = [];

  add(label: Label): void {
    this.labels.push(label);
  }

  /** They keep left of `rightPx` where there is room: the slider rests on the last report. */
  draw(ctx: CanvasRenderingContext2D, rightPx: number): void {
    const taken: Box[] = [];
    ctx.font = `${sizePx}px Verdana, sans-serif`;
    const ranked = this.labels.toSorted((a, b) => (b.rank ?? 0) - (a.rank ?? 0));
    for (const { text, x, y, color, pointer } of ranked) {
      const indent = pointer ? pointerPx + 2 : 0;
      const length = indent + ctx.measureText(text).width;
      const isTurned = pointer && x + length > rightPx && x > length;
      const wanted = isTurned ? x + pointerPx / 2 - length : x - (pointer ? pointerPx : length) / 2;
      const left = Math.max(0, Math.min(wanted, rightPx - length));
      const box = { left, right: left + length, top: y - sizePx, bottom: y };
      if (taken.some((other) => touch(box, other))) continue;
      taken.push(box);
      drawOutlinedText(ctx, text, isTurned ? left : left + indent, y, { size: sizePx, color, align: 'left' });
      if (!pointer) continue;
      const [base, tip] = pointer === 'down' ? [y - 7, y - 2] : [y - 3, y - 8];
      ctx.fillStyle = color;
      ctx.beginPath();
      ctx.moveTo(x - pointerPx / 2, base);
      ctx.lineTo(x + pointerPx / 2, base);
      ctx.lineTo(x, tip);
      ctx.fill();
    }
  }
}
