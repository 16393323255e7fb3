/*
 * Draws a series of column values as one smoothed curve, filled with a value gradient or stroked
 * as a line. A render fills the gaps, settles the value range, turns values into points and evens
 * out their heights before it traces the path. The subclasses set colours and range; the air
 * quality one also changes getY, which moves curve and gradient together.
 */
import { aqiFillColors, tempFillColors } from './fillColors';
import { drawCurve, smoothPoints } from './curves';
import { LineChartRenderer, type ValueRange } from './LineChartRenderer';

export class SmoothCurveRenderer extends LineChartRenderer {
  render(series: readonly (number | null)[], alpha = 1): this {
    const { ctx, h } = this;
    const values = this.sanitizeData(series);
    if (!values.length) return this;
    const [min, max] = this.viewport ?? this.findMinMax(values);
    const points = this.createPoints(values, min, max);
    smoothPoints(points);

    // The outermost points only lend their neighbours a tangent: three columns of 40 px make seven
    // points, drawn from x -20 to 140.
    const last = points.length - 2;
    ctx.beginPath();
    if (this.fillColors) {
      // Starting and ending on the bottom edge makes the closed path the area below the curve.
      ctx.moveTo(points[1]!.x, h);
      ctx.lineTo(points[1]!.x, points[1]!.y);
    } else {
      ctx.moveTo(points[1]!.x, points[1]!.y);
    }
    drawCurve(ctx, points, 1, last);
    if (this.fillColors) {
      ctx.lineTo(points[last]!.x, h);
      ctx.closePath();
      ctx.fillStyle = this.createGradient(min, max, alpha);
      ctx.fill();
    } else {
      ctx.lineWidth = this.lineWidth;
      ctx.strokeStyle = this.strokeStyle;
      ctx.stroke();
    }
    if (this.bottomWhitten) this.whiteBottom(ctx, alpha);
    return this;
  }
}

/** Leaves some room around the temperatures and shows at least 10 K. */
export function findTemperatureRange(values: readonly number[]): ValueRange {
  const highest = Math.max(...values);
  let min = Math.min(...values) - 1;
  min -= Math.round(0.05 * (highest - min));
  let max = min + Math.round(highest - min);
  if (max - min < 10) {
    // 280 and 283 arrive here as 279 to 283: missing is 3, so min drops by 2 and max rises by 5,
    // which gives 277 to 288.
    const missing = Math.round((10 - (max - min)) * 0.5);
    min -= Math.round(0.5 * missing);
    max += Math.round(1.5 * missing);
  }
  return [min, max];
}

export class TemperatureCurveRenderer extends SmoothCurveRenderer {
  override fillColors = tempFillColors;

  override findMinMax(values: readonly number[]): ValueRange {
    return findTemperatureRange(values);
  }
}

export class AqiCurveRenderer extends SmoothCurveRenderer {
  override fillColors = aqiFillColors;

  override findMinMax(values: readonly number[]): ValueRange {
    return [0, Math.max(...values)];
  }

  override getY(value: number, min: number, max: number, h = this.h): number {
    // Clean air lies on the baseline, also when there is nothing else.
    return max === min ? h : super.getY(value, min, max, h);
  }
}
