export interface OutlinedTextOptions {
  /** In px. */
  size?: number;
  color?: string;
  bold?: boolean;
  italic?: boolean;
  align?: CanvasTextAlign;
  outlineColor?: string;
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
  ctx.save();
  ctx.font = `${options.italic ? 'italic ' : ''}${options.bold ? 'bold ' : ''}${size}px Verdana, sans-serif`;
  ctx.textAlign = align;
  ctx.textBaseline = 'bottom';
  ctx.strokeStyle = outlineColor;
  ctx.lineJoin = 'round';
  // Dense beside the letters, fading outwards.
  for (const width of [3, 2]) {
    ctx.lineWidth = width;
    ctx.strokeText(text, x, y);
  }
  ctx.fillStyle = color;
  ctx.fillText(text, x, y);
  ctx.restore();
}
