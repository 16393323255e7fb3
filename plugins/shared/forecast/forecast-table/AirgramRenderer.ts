/*
 * Draws a chart of temperature bands and wind barbs over pressure levels and time. Temperatures
 * are first sorted into one class per pixel, and that grid serves both to paint the bands and to
 * find the borders that get a label. `setLevels` has to come before `render`, which draws nothing
 * without levels that have temperatures. Wind, lines and names are then laid over the painted
 * pixels.
 */
import { metrics, utils, type Rgba } from '@kovraCore';
import {
  levelToPressure,
  readNumber,
  scaleTablePx,
  sortedPressureLevels,
  tableScale,
  type Column,
} from '../create-weather-rendering-data/index';
import { drawOutlinedText, ImageMaker, tempFillColors } from '../image-renderers/index';
import { drawWindBarb } from './drawWindBarb';
import { GridSampler } from './GridSampler';
import { paintTemperatureBands } from './paintTemperatureBands';
import { createPixelClasses, noClass, type PixelClasses } from './pixelClasses';

const topPressure = 150;
const bottomPressure = 1000;
/** No room for a name or barbs beside 950 and 900 hPa. */
const crowdedLevel = '925h';
const grey: Rgba = [160, 160, 160, 255];

type Columns = Readonly<Record<string, Column>>;

/** Gaps take the nearest value, so that the air beside them is coloured as if it went on. */
const fillGaps = (values: Column) =>
  Float32Array.from(values, (_, i) => {
    // The search widens from each gap in both directions and reads the original values, so a
    // filled gap is never copied on. At equal distance the earlier column wins: in 5, null, 9 the
    // gap becomes 5. A row without any value becomes 0, which `readBands` later blanks out.
    let value = readNumber(values, i);
    for (let distance = 1; value === null && distance < values.length; distance++) {
      value = readNumber(values, i - distance) ?? readNumber(values, i + distance);
    }
    return value ?? 0;
  });

/** Temperature and wind from the ground up to 150 hPa, the heights linear in pressure. */
export class AirgramRenderer extends ImageMaker {
  colors = tempFillColors;
  /** Width of a band of temperature in K. */
  step = 5;
  K0 = 273.15;
  /** The bands reach down to this temperature. */
  KMin = 193;
  colorWind = 'rgba(0, 0, 0, 0.90)';
  colorNoWind = 'rgba(0, 0, 0, 0.20)';
  colorTemp = '#fff';
  colorLegend = 'rgba(32, 32, 32, 0.9)';
  colorHLines = 'rgba(0, 0, 0, 0.20)';
  /** Levels from the ground up. */
  altN: string[] = [];

  setLevels(levels: readonly string[]): this {
    this.altN = sortedPressureLevels(levels);
    return this;
  }

  render(data: Columns): this {
    // Levels without a temperature column are left out here, so the methods below can rely on that
    // column.
    const levels = this.altN.filter((level) => data[`temp-${level}`]);
    if (!levels.length) return this;
    const bands = this.readBands(levels, data);
    // Must come first: `putImageData` replaces pixels instead of blending, and would wipe out
    // lines and barbs drawn before it.
    this.renderTemp(bands);
    this.drawLevelLines(levels);
    this.renderWind(levels, data);
    this.drawTemperatures(bands);
    this.drawLevelNames(levels);
    return this;
  }

  /** Lower edge of the lowest band. */
  private get minTemperature(): number {
    return this.K0 - this.step * this.bandsBelowZero;
  }

  private get bandsBelowZero(): number {
    // With the default fields 80.15 / 5 gives 16, plus 1 makes 17 bands. The lowest edge is then
    // 273.15 - 85 = 188.15 K, and one border falls exactly on 0 °C.
    return 1 + Math.floor((this.K0 - this.KMin) / this.step);
  }

  protected getY(level: string, height: number): number {
    // 150 hPa lands on row 0 and 1000 hPa on the last row. With a height of 171, 500 hPa gives 350
    // / 850 * 170 = 70.
    const share = (levelToPressure(level) - topPressure) / (bottomPressure - topPressure);
    return Math.round(share * (height - 1));
  }

  private createBandColors(): Rgba[] {
    const stops = this.colors.getColorGradient();
    const bands: Rgba[] = [];
    // Each band takes the colour at its middle, from 190.65 K up to 325.65 K, which makes 28 bands
    // with the default fields.
    for (let middle = this.minTemperature + this.step / 2; middle < 328; middle += this.step) {
      // The first stop is skipped so that there is always one before it to blend from. Above the
      // last stop the final pair is used, with a share greater than 1.
      const upper = stops.findIndex(([value], i) => i > 0 && value > middle);
      const [to, colorTo] = stops[upper < 0 ? stops.length - 1 : upper]!;
      const [from, colorFrom] = stops[(upper < 0 ? stops.length - 1 : upper) - 1]!;
      const color = utils.lerpColor256(colorFrom, colorTo, (middle - from) / (to - from));
      bands.push(utils.lerpColor256(color, grey, 0.3));
    }
    return bands;
  }

  private renderTemp(bands: PixelClasses): void {
    const top = this.getPixelRatioAdjustedSize(this.offset);
    paintTemperatureBands(bands, this.createBandColors(), this.bandsBelowZero, (strip, left) =>
      this.ctx.putImageData(strip, left, top),
    );
  }

  /** The band of temperature of each pixel; none where a temperature is missing. */
  private readBands(levels: string[], data: Columns): PixelClasses {
    const width = this.getPixelRatioAdjustedSize(this.w);
    const height = this.getPixelRatioAdjustedSize(this.h);
    const series = levels.map((level) => data[`temp-${level}`]!);
    const rows = series.map(fillGaps);
    const columns = rows[0]!.length;
    const min = this.minTemperature;
    // 270 K gives (270 - 188.15) / 5 = 16.37, so class 16. The mask keeps the result within a
    // byte: a value just below the lowest edge gives -1 and becomes 255.
    const classify = (kelvin: number) => Math.floor((kelvin - min) / this.step) & 255;
    // Neighbouring columns share a rounded edge, so they neither overlap nor leave a slit: 3
    // columns on 100 pixels begin at 0, 33 and 67.
    const getLeft = (column: number) => Math.round((column * width) / columns);
    const sampler = new GridSampler(rows, columns, width, classify);
    const bands = createPixelClasses(width, height);
    // Nothing is known above the highest level.
    bands.classes.fill(noClass);
    // Each pass fills the rows between one level and the next higher one. A lone level still gets
    // one pass, which then covers the full height.
    for (let lower = 0; lower < Math.max(levels.length - 1, 1); lower++) {
      const from = levels[lower + 1] ? this.getY(levels[lower + 1]!, height) : 0;
      const to = this.getY(levels[lower]!, height);
      // The lowest level stands for all air below it.
      const end = lower === 0 ? height : Math.min(to, height);
      const around = series.slice(lower, lower + 2);
      // A column is a gap for this pass when either of the two levels around it has no value
      // there.
      const gaps = series[0]!.flatMap((_, column) =>
        around.some((values) => readNumber(values, column) === null) ? column : [],
      );
      for (let y = Math.max(from, 0); y < end; y++) {
        // The share is 0 at the upper level and 1 at the lower one, and stays 1 below the lowest
        // level. It counts from the unclamped `from`, so a level above the chart's top does not
        // distort the blend.
        const share = Math.min((y - from) / Math.max(to - from, 1), 1);
        const start = y * bands.stride;
        sampler.readClasses(lower, share, bands.classes, start);
        // Blanking has to follow the sampling, which would otherwise write the filled-in values
        // over it.
        for (const column of gaps) {
          bands.classes.fill(noClass, start + getLeft(column), start + getLeft(column + 1));
        }
      }
    }
    return bands;
  }

  /** Names the borders between bands in every fourth column, readable on barbs too. */
  private drawTemperatures({ classes, stride, width, height }: PixelClasses): void {
    const { ctx, canvasRatio } = this;
    const style = { size: 8 * tableScale, color: this.colorTemp, outlineColor: 'rgba(60, 70, 110, 0.3)' };
    let previous = classes[0]!;
    for (let column = 2; column < this.num; column += 4) {
      const x = Math.min(Math.round(column * this.tdWidth * canvasRatio), width - 1);
      // Starting at 0 keeps labels off the top rows. It also hides the false border that can arise
      // at row 0, where `previous` still holds the last band of the column before.
      let lastLabelY = 0;
      for (let y = 0; y <= height - 7; y++) {
        const band = classes[y * stride + x]!;
        const isBorder = band !== previous && band !== noClass && previous !== noClass;
        if (isBorder && y - lastLabelY > 12 * tableScale) {
          // The border is the lower edge of the warmer band: between 16 and 17 it is 188.15 + 5 *
          // 17 = 273.15 K, shown as 0° in Celsius.
          const kelvin = Math.round(this.minTemperature + this.step * Math.max(band, previous));
          const text = `${Math.round(metrics.temp.convertNumber(kelvin))}°`;
          drawOutlinedText(ctx, text, column * this.tdWidth, y / canvasRatio + 5, style);
          lastLabelY = y;
        }
        previous = band;
      }
    }
  }

  private drawLevelLines(levels: string[]): void {
    const { ctx, w } = this;
    ctx.strokeStyle = this.colorHLines;
    ctx.lineWidth = 1;
    ctx.setLineDash([2, 4]);
    ctx.beginPath();
    for (const level of levels.slice(1, -1)) {
      if (level === crowdedLevel) continue;
      const y = this.getY(level, this.h) + 0.5;
      ctx.moveTo(0, y);
      ctx.lineTo(w, y);
    }
    ctx.stroke();
    // Dashes would otherwise carry over to the wind barbs, which are drawn next.
    ctx.setLineDash([]);
  }

  /** Names the levels at both ends, below their lines: the feathers of the usual westerlies are above. */
  private drawLevelNames(levels: string[]): void {
    const style = { size: 8 * tableScale, color: this.colorLegend, boxColor: 'rgba(255, 255, 255, 0.6)' };
    let lastY = Infinity;
    for (const level of levels.slice(0, -1)) {
      const y = this.getY(level, this.h) + scaleTablePx(11);
      // Levels come from the ground up, so `y` falls and the difference is the room since the last
      // name. Skipped names leave `lastY` as it was, and a name that would fall below the chart is
      // dropped.
      if (level === crowdedLevel || lastY - y < scaleTablePx(12) || y > this.h) continue;
      drawOutlinedText(this.ctx, level, 4, y, { ...style, align: 'left' });
      drawOutlinedText(this.ctx, level, this.w - 4, y, { ...style, align: 'right' });
      lastY = y;
    }
  }

  protected renderWind(levels: string[], data: Columns): void {
    const { ctx, tdWidth, num } = this;
    ctx.lineWidth = 1;
    for (const level of levels) {
      const speeds = data[`wind-${level}`];
      if (!speeds || level === crowdedLevel || level === '150h') continue;
      const directions: Column | undefined = data[`windDir-${level}`];
      const y = this.getY(level, this.h);
      speeds.forEach((_, column) => {
        const speed = readNumber(speeds, column);
        const direction = readNumber(directions, column);
        if (speed === null || direction === null) return;
        const radians = utils.deg2rad(direction);
        // A negative sine means wind from the west, a positive one from the east. In the outer
        // columns 0.46 of a column, measured from its centre, stays within the half column that is
        // left.
        const leavesChart =
          (column === 0 && Math.sin(radians) < 0) || (column === num - 1 && Math.sin(radians) > 0);
        const length = level === '1000h' ? 0.4 : leavesChart ? 0.46 : 0.65;
        drawWindBarb(ctx, {
          x: (column + 0.5) * tdWidth,
          y,
          length: length * tdWidth,
          speed,
          radians,
          color: this.colorWind,
          calmColor: this.colorNoWind,
        });
      });
    }
  }
}
