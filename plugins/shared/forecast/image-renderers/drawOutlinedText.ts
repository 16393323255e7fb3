import { utils } from '@kovraCore';

export interface OutlinedTextOptions {
  /** In px. */
  size?: number;
  color?: string;
  bold?: boolean;
  italic?: boolean;
  align?: CanvasTextAlign;
  outlineColor?: string;
  /** Colour of a box behind the text, in place of the outline. */
  boxColor?: string;
  /** Width of the chart, to whose edges the text keeps. */
  chartPx?: number;
}

/** Small text that stays readable on any chart; its bottom stands on y. */
export function drawOutlinedText(
  ctx: CanvasRenderingContext2D,
  text: string,
  x: number,
  y: number,
  options: OutlinedTextOptions = {},
): void {
  const { size = 9, color = '#333', align = 'center', outlineColor = '#ffffff95' } = options;
  const { boxColor, chartPx } = options;
  ctx.save();
  ctx.font = `${options.italic ? 'italic ' : ''}${options.bold ? 'bold ' : ''}${size}px Verdana, sans-serif`;
  ctx.textAlign = align;
  // By the chart's direction an Arabic value would be torn from its unit.
  ctx.direction = utils.getTextDirection(text);
  ctx.textBaseline = 'bottom';
  const { actualBoundingBoxLeft: before, actualBoundingBoxRight: after } = ctx.measureText(text);
  const left = chartPx === undefined ? x : Math.max(before, Math.min(x, chartPx - after));
  if (boxColor) {
    ctx.fillStyle = boxColor;
    ctx.beginPath();
    ctx.roundRect(left - before - 2, y - size - 2, before + after + 4, size + 3, 2);
    ctx.fill();
  } else {
    ctx.strokeStyle = outlineColor;
    ctx.lineJoin = 'round';
    // Dense beside the letters, fading outwards.
    for (const width of [3, 2]) {
      ctx.lineWidth = width;
      ctx.strokeText(text, left, y);
    }
  }
  ctx.fillStyle = color;
  ctx.fillText(text, left, y);
  ctx.restore();
}
