import {
  drawCurve,
  findTemperatureRange,
  LineChartRenderer,
  smoothPoints,
  tempFillColors,
} from '../image-renderers/index';

/** The band between temperature and dew point: narrow where the air is damp. */
export class TempDewPointRenderer extends LineChartRenderer {
  override fillColors = tempFillColors;

  /** After the column `cut` there is no dew point: the band reaches down to the chart's bottom. */
  render(
    temperatures: readonly (number | null)[],
    dewPoints: readonly (number | null)[],
    alpha = 1,
    cut = Infinity,
  ): this {
    const upperValues = this.sanitizeData(temperatures);
    if (!upperValues.length) return this;
    const [min, max] = findTemperatureRange(upperValues);
    const knownDewPoints = this.sanitizeData(dewPoints);
    const lowerValues = upperValues.map((_, i) =>
      i > cut ? min : Math.max((knownDewPoints[i] ?? min) - 0.5, min),
    );
    const upper = this.createPoints(upperValues, min, max);
    const lower = this.createPoints(lowerValues, min, max);
    smoothPoints(upper);
    smoothPoints(lower);

    const { ctx } = this;
    const last = upper.length - 1;
    ctx.beginPath();
    ctx.moveTo(upper[1]!.x, this.h);
    ctx.lineTo(upper[1]!.x, upper[1]!.y);
    drawCurve(ctx, upper, 1, last);
    ctx.lineTo(lower[last]!.x, lower[last]!.y);
    drawCurve(ctx, lower, last, 1);
    ctx.closePath();
    ctx.fillStyle = this.createGradient(min, max, alpha);
    ctx.fill();
    return this;
  }
}
