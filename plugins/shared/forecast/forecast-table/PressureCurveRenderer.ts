/*
 * Draws the pressure curve and writes values at its highs and lows. After the base class has drawn
 * the line, `render` picks columns with `chooseLabels` and places each text at the smoothed point
 * of its column.
 */
import { metrics } from '@kovraCore';
import { tableScale } from '../create-weather-rendering-data/index';
import { drawOutlinedText, smoothPoints, SmoothCurveRenderer } from '../image-renderers/index';
import type { ChartLabel } from './PrecipBarsRenderer';

/** The pressure's line with its highs and lows. */
export class PressureCurveRenderer extends SmoothCurveRenderer {
  override bottomWhitten = false;
  override strokeStyle = 'rgba(91, 126, 158, 0.3)';
  labelColor = 'rgb(52, 88, 122)';
  /** Columns between two labels. */
  labelMinDistance = 5;
  /** Pa between the values of two labels. */
  labelMinDelta = 130;
  /** Where highs and lows are named. */
  readonly labels: ChartLabel[] = [];

  override render(series: readonly (number | null)[], alpha = 1): this {
    super.render(series, alpha);
    const values = this.sanitizeData(series);
    // With fewer than three values no column has neighbours on both sides, so nothing is labelled.
    if (values.length >= 3) this.renderPeakLowLabels(values);
    return this;
  }

  private renderPeakLowLabels(values: number[]): void {
    const [min, max] = this.findMinMax(values);
    const points = this.createPoints(values, min, max);
    smoothPoints(points);
    const { pressure } = metrics;
    const size = 8 * tableScale;
    for (const { column, isPeak } of this.chooseLabels(values)) {
      // The list of points has two entries ahead of the first column, hence the offset.
      const { x, y } = points[column + 2]!;
      const text = `${pressure.convertNumber(values[column]!)}${pressure.metric}`;
      // The text's bottom is given: highs are named above the line, while lows need the text's own
      // size added to stand below it.
      const bottom = isPeak ? y - 4 : y + 5 + size;
      drawOutlinedText(this.ctx, text, x, bottom, { size, color: this.labelColor, chartPx: this.w });
      this.labels.push({ x, y: bottom });
    }
  }

  /** The strongest highs and lows in turn, as far as they keep their distance. */
  private chooseLabels(values: number[]) {
    const columns = values.map((_, column) => column);
    // `sign` is 1 for highs and -1 for lows. A missing neighbour takes the column's own value, so
    // an end can be an extreme, but a column level with both sides cannot.
    const isExtreme = (column: number, sign: 1 | -1) => {
      const value = values[column]!;
      const [left, right] = [values[column - 1] ?? value, values[column + 1] ?? value];
      return sign * (value - left) >= 0 && sign * (value - right) >= 0 && (value !== left || value !== right);
    };
    const find = (sign: 1 | -1) =>
      columns.filter((column) => isExtreme(column, sign)).sort((a, b) => sign * (values[b]! - values[a]!));
    const [peaks, lows] = [find(1), find(-1)];

    const chosen: { column: number; isPeak: boolean }[] = [];
    const add = (column: number | undefined, isPeak: boolean) => {
      if (column === undefined) return;
      // Both distances must hold to every label chosen so far, be it a high or a low. After a high
      // of 101500 Pa, one of 101450 Pa is dropped however far away it is.
      const isFree = chosen.every(
        (other) =>
          Math.abs(other.column - column) >= this.labelMinDistance &&
          Math.abs(values[other.column]! - values[column]!) >= this.labelMinDelta,
      );
      if (isFree) chosen.push({ column, isPeak });
    };
    // Highs and lows take turns, so neither kind uses up the room first; the shorter list just
    // yields undefined.
    for (let i = 0; i < Math.max(peaks.length, lows.length); i++) {
      add(peaks[i], true);
      add(lows[i], false);
    }
    return chosen;
  }
}
