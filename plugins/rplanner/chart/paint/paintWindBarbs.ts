/*
 * Draws a wind barb at each column where the level has a wind, turned and coloured by
 * `orientSymbol`.
 */
import { utils } from '@kovraCore';
import { drawWindBarb } from '../../../shared/forecast/forecast-table/index';
import type { Chart } from '../createChart';
import { orientSymbol, readWinds } from '../winds';

const barbPx = 16.25;
const shortBarbPx = 11.5;

/** The barbs of one pressure level; without `colorOverride` their colour tells head wind from tail wind. */
export function paintWindBarbs(
  ctx: CanvasRenderingContext2D,
  chart: Chart,
  level: number,
  y: number,
  colorOverride?: string,
): void {
  ctx.lineWidth = 1;
  for (const { column, x, speed, direction } of readWinds(chart, level)) {
    const { angle, color } = orientSymbol(chart, column, direction);
    const radians = utils.deg2rad(angle);
    // A barb that would stick out at the side is drawn shorter: at x = 12 and 270 degrees the tip
    // would lie at -4.25, so it gets 11.5 px.
    const tipX = x + barbPx * Math.sin(radians);
    const length = tipX < 0 || tipX > chart.w ? shortBarbPx : barbPx;
    drawWindBarb(ctx, {
      x,
      y,
      length,
      speed,
      radians,
      color: colorOverride ?? color,
      calmColor: 'rgba(0, 0, 0, 0.2)',
    });
  }
}
