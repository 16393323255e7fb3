import { utils, type Color, type NumericGradient, type Rgba } from '@kovraCore';

function toRgba([red, green, blue, opacity]: Rgba, alpha: number): string {
  return `rgba(${Math.round(red)},${Math.round(green)},${Math.round(blue)},${(opacity / 255) * alpha})`;
}

/** A vertical gradient in which every stop lies at the height that `getY` gives for its value. */
export function createValueGradient(
  ctx: CanvasRenderingContext2D,
  stops: NumericGradient,
  getY: (value: number) => number,
  alpha = 1,
): CanvasGradient {
  const [first, last] = [stops[0]![0], stops.at(-1)![0]];
  const gradient = ctx.createLinearGradient(0, getY(first), 0, getY(last));
  for (const [value, color] of stops) {
    gradient.addColorStop((value - first) / (last - first), toRgba(color, alpha));
  }
  return gradient;
}

/** The same for a canvas without a scaled transform: the scale gives CSS px. */
export function colorGradientToCanvas(
  ctx: CanvasRenderingContext2D,
  yScale: Pick<utils.Scale, 'get'>,
  colors: Color | NumericGradient,
  alpha = 1,
): CanvasGradient {
  const stops = Array.isArray(colors) ? colors : colors.getColorGradient();
  return createValueGradient(ctx, stops, (value) => yScale.get(value) * utils.canvasRatio, alpha);
}

/** From white at y0 to nothing at y1. */
export function whiteFadeGradient(
  ctx: CanvasRenderingContext2D,
  y0: number,
  y1: number,
  alpha = 0.7,
): CanvasGradient {
  const gradient = ctx.createLinearGradient(0, y0, 0, y1);
  gradient.addColorStop(0, `rgba(255,255,255,${alpha})`);
  gradient.addColorStop(1, 'rgba(255,255,255,0)');
  return gradient;
}
