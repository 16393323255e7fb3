/*
 * Draws a stacked bar of precipitation for each column, symbols for its type, and amounts over the
 * highest bars. `render` derives one scale from the largest total; `renderBar` then stacks the
 * parts and leaves the bar's final `top`, which `renderPeakLabels` needs to place its text. The
 * bars must therefore be drawn before the labels. Positions of the drawn amounts are gathered in
 * `labels`.
 */
import { metrics } from '@kovraCore';
import { precipTypeMarkers, tableScale, type PrecipTypeMarker } from '../create-weather-rendering-data/index';
import { drawOutlinedText, ImageMaker } from '../image-renderers/index';

/**
 * All lists are indexed by column. Snow and convective amounts are parts of `precipAmount`, not
 * additions to it; null counts as 0.
 */
export interface PrecipColumns {
  precipAmount: readonly (number | null)[];
  precipSnowAmount?: readonly (number | null)[];
  precipConvectiveAmount?: readonly (number | null)[];
  precipType?: readonly (number | null)[];
}

export interface ChartLabel {
  x: number;
  y: number;
}

/**
 * `top` starts at the chart's bottom and moves up with each part drawn.
 */
interface Bar {
  x: number;
  top: number;
  total: number;
  rain: number;
  convective: number;
  snow: number;
}

const markers: PrecipTypeMarker[] = Object.values(precipTypeMarkers);

/** Bars of rain, showers and snow on the chart's bottom, with the amounts of their peaks. */
export class PrecipBarsRenderer extends ImageMaker {
  rainColor = '#0040ff';
  snowColor = '#00a3d4';
  convColor = '#bf6aff';
  /** Share of the height that the largest bar takes above 5 mm, and below. */
  highPrecipRatio = 0.5;
  lowPrecipRatio = 0.3;
  /** Columns between two labels. */
  labelMinDistance = 5;
  /** In mm; less is not drawn either. */
  labelMinValue = 0.1;
  /** Where amounts stand. */
  readonly labels: ChartLabel[] = [];

  render(columns: PrecipColumns, wide = false): this {
    const totals = columns.precipAmount.map((value) => value ?? 0);
    const largest = Math.max(0, ...totals);
    // Also prevents a division by 0 below. Symbols of the type are left out as well.
    if (largest < this.labelMinValue) return this;
    // With a height of 100 px, a largest total of 10 mm takes 50 px, or 5 px per mm; one of 4 mm
    // takes 30 px, or 7.5 px per mm. Exactly 5 mm still uses the lower share.
    const pxPerMm = (this.h * (largest > 5 ? this.highPrecipRatio : this.lowPrecipRatio)) / largest;
    const width = Math.max(this.tdWidth * (wide ? 0.4 : 0.2), 2);
    const bars = totals.map((total, i) => {
      const snow = columns.precipSnowAmount?.[i] ?? 0;
      const convective = columns.precipConvectiveAmount?.[i] ?? 0;
      const rain = total - snow - convective;
      const x = (i + 0.5) * this.tdWidth;
      const bar: Bar = { x, top: this.h, total, rain, convective, snow };
      this.renderBar(bar, width, pxPerMm);
      return bar;
    });
    columns.precipType?.forEach((type, i) => {
      // Without the check for undefined, a missing type would match a marker that has no code.
      const marker = markers.find(({ code }) => code !== undefined && code === type);
      if (!marker) return;
      const { symbol, color } = marker;
      const style = { size: 11 * tableScale, bold: true, color, outlineColor: 'transparent' };
      drawOutlinedText(this.ctx, symbol, bars[i]!.x, this.h + 2, style);
    });
    this.renderPeakLabels(bars);
    return this;
  }

  private renderBar(bar: Bar, width: number, pxPerMm: number): void {
    const parts = [
      [bar.rain, this.rainColor],
      [bar.convective, this.convColor],
      [bar.snow, this.snowColor],
    ] as const;
    for (const [amount, color] of parts) {
      // A skipped part does not move `top`, so the next one leaves no gap.
      if (amount < this.labelMinValue) continue;
      const height = amount * pxPerMm;
      bar.top -= height;
      this.ctx.fillStyle = color;
      this.ctx.fillRect(bar.x - width / 2, bar.top, width, height);
    }
  }

  private renderPeakLabels(bars: Bar[]): void {
    const total = (i: number) => bars[i]?.total ?? 0;
    // Neighbours beyond the ends count as 0, so the outer columns can be peaks. Equal neighbours
    // both qualify; the distance check later keeps one of them.
    const peaks = bars
      .map((_, i) => i)
      .filter((i) => total(i) >= this.labelMinValue && total(i) >= total(i - 1) && total(i) >= total(i + 1))
      .sort((a, b) => total(b) - total(a));
    const chosen: number[] = [];
    for (const peak of peaks) {
      // Peaks come largest first, so the smaller of two close ones gives way.
      if (chosen.some((other) => Math.abs(other - peak) < this.labelMinDistance)) continue;
      const bar = bars[peak]!;
      const { snow, rain, convective } = bar;
      const isSnow = snow >= rain && snow >= convective;
      // Snow is labelled with its own amount, anything else with the total without snow: 1 mm
      // rain, 2 mm showers and 1 mm snow read as 3 mm in the colour of showers.
      const [metric, amount] = isSnow ? [metrics.snow, snow] : [metrics.rain, bar.total - snow];
      // A trace is nothing in inches.
      if (!metric.convertNumber(amount)) continue;
      // Noted only once the text is certain, so a skipped trace keeps no room from its neighbours.
      chosen.push(peak);
      const text = metric.convertValue(amount);
      const color = isSnow ? this.snowColor : convective >= rain ? this.convColor : this.rainColor;
      drawOutlinedText(this.ctx, text, bar.x, bar.top - 2, { size: 9 * tableScale, color, chartPx: this.w });
      this.labels.push({ x: bar.x, y: bar.top - 2 });
    }
  }
}
