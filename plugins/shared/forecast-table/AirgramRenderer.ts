/*
 * Paints a chart of temperature bands by pressure and time, with level names and wind barbs on
 * top. `setLevels` must come before `render`, which draws nothing when no level has temperatures.
 * Temperatures are first sampled into one band number per device pixel, and that array then gives
 * both the colours and the places of the labels. The temperature image goes first because it
 * replaces the pixels under it.
 */
import { metrics, utils, type Rgba } from '@kovraCore';
import {
  levelToPressure,
  readNumber,
  sortedPressureLevels,
  type Column,
  type ForecastColumns,
} from '../create-weather-rendering-data/index';
import { ImageMaker, tempFillColors } from '../image-renderers/index';
import { drawWindBarb } from './drawWindBarb';
import { GridSampler } from './GridSampler';

const topPressure = 150;
const bottomPressure = 1000;
/** No room for a name or barbs beside 950 and 900 hPa. */
const crowdedLevel = '925h';
const grey: Rgba = [160, 160, 160, 255];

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
  colorTemp = 'rgba(255, 255, 255, 0.8)';
  colorLegend = 'rgba(32, 32, 32, 0.50)';
  colorHLines = 'rgba(0, 0, 0, 0.20)';
  /** Levels from the ground up. */
  altN: string[] = [];

  setLevels(levels: readonly string[]): this {
    this.altN = sortedPressureLevels(levels);
    return this;
  }

  render(data: ForecastColumns): this {
    // Levels without temperatures drop out here, so they get no name and no barbs either.
    const levels = this.altN.filter((level) => data[`temp-${level}`]);
    if (!levels.length) return this;
    this.renderTemp(levels, data);
    this.legend(levels);
    this.renderWind(levels, data);
    return this;
  }

  /** Lower edge of the lowest band. */
  private get minTemperature(): number {
    return this.K0 - this.step * this.bandsBelowZero;
  }

  /**
   * (273.15 - 193) / 5 is 16.03, so this gives 17 and the lowest edge is 188.15 K. Counting from
   * `K0` puts a border exactly on the freezing point: band 16 ends there and band 17 begins.
   */
  private get bandsBelowZero(): number {
    return 1 + Math.floor((this.K0 - this.KMin) / this.step);
  }

  /**
   * With a height of 200, a pressure of 500 gives 350 / 850 of 199, which is row 82; 150 gives row
   * 0 and 1000 the last row. Callers pass the height in the unit they draw in: device pixels for
   * the bands, `h` for names and barbs.
   */
  private getY(level: string, height: number): number {
    const share = (levelToPressure(level) - topPressure) / (bottomPressure - topPressure);
    return Math.round(share * (height - 1));
  }

  private createBandColors(): Rgba[] {
    const stops = this.colors.getColorGradient();
    const bands: Rgba[] = [];
    // One colour for each band, taken at its middle: 190.65 K, 195.65 K and so on to 325.65 K, 28
    // in all. A middle past the last stop uses the last pair of stops.
    for (let middle = this.minTemperature + this.step / 2; middle < 328; middle += this.step) {
      const upper = stops.findIndex(([value], i) => i > 0 && value > middle);
      const [to, colorTo] = stops[upper < 0 ? stops.length - 1 : upper]!;
      const [from, colorFrom] = stops[(upper < 0 ? stops.length - 1 : upper) - 1]!;
      const color = utils.lerpColor256(colorFrom, colorTo, (middle - from) / (to - from));
      bands.push(utils.lerpColor256(color, grey, 0.3));
    }
    return bands;
  }

  private renderTemp(levels: string[], data: ForecastColumns): void {
    const width = this.getPixelRatioAdjustedSize(this.w);
    const height = this.getPixelRatioAdjustedSize(this.h);
    const bands = this.readBands(levels, data, width, height);
    const image = this.ctx.createImageData(width, height);
    paintBands(bands, width, height, this.createBandColors(), this.bandsBelowZero, image);
    // `putImageData` ignores the context's transform, so the offset has to be in device pixels. It
    // also overwrites what is there, so the labels come after it.
    this.ctx.putImageData(image, 0, this.getPixelRatioAdjustedSize(this.offset));
    this.renderLabels(bands, width, height);
  }

  /** The band of each pixel. */
  private readBands(levels: string[], data: ForecastColumns, width: number, height: number): Uint8Array {
    const rows = levels.map((level) => Float32Array.from(data[`temp-${level}`] as number[]));
    const sampler = new GridSampler(rows, rows[0]!.length, width);
    const bands = new Uint8Array(width * height);
    const line = new Float32Array(width);
    const min = this.minTemperature;
    for (let lower = 0; lower < Math.max(levels.length - 1, 1); lower++) {
      const from = levels[lower + 1] ? this.getY(levels[lower + 1]!, height) : 0;
      const to = this.getY(levels[lower]!, height);
      // The lowest level stands for all air below it.
      const end = lower === 0 ? height : Math.min(to, height);
      for (let y = Math.max(from, 0); y < end; y++) {
        // The share runs from 0 at the upper level to 1 at the lower one, and stays 1 below the
        // lowest level.
        sampler.readLine(lower, Math.min((y - from) / Math.max(to - from, 1), 1), line);
        // Storing into bytes cuts off the fraction: 290 K gives 101.85 / 5 = 20.37, so band 20,
        // which spans 288.15 to 293.15 K.
        for (let x = 0, i = y * width; x < width; x++, i++) bands[i] = (line[x]! - min) / this.step;
      }
    }
    return bands;
  }

  /** Temperatures of the borders between bands, in every fourth column. */
  private renderLabels(bands: Uint8Array, width: number, height: number): void {
    const { ctx, canvasRatio } = this;
    ctx.font = '8px Verdana, sans-serif';
    ctx.textAlign = 'center';
    ctx.textBaseline = 'alphabetic';
    ctx.fillStyle = this.colorTemp;
    // Carried over from column to column. The first rows of a column get no label, so the old
    // value causes none.
    let previous = bands[0]!;
    for (let column = 2; column < this.num; column += 4) {
      const x = Math.min(Math.round(column * this.tdWidth * canvasRatio), width - 1);
      let lastLabelY = 0;
      for (let y = 0; y <= height - 7; y++) {
        const band = bands[y * width + x]!;
        if (band !== previous && y - lastLabelY > 12) {
          // The border is the lower edge of the warmer band: between 16 and 17 it is 188.15 + 5 *
          // 17 = 273.15 K.
          const kelvin = Math.round(this.minTemperature + this.step * Math.max(band, previous));
          const text = `${Math.round(metrics.temp.convertNumber(kelvin))}°`;
          ctx.fillText(text, column * this.tdWidth, (y + 4.2) / canvasRatio);
          lastLabelY = y;
        }
        previous = band;
      }
    }
  }

  private legend(levels: string[]): void {
    const { ctx, w } = this;
    ctx.font = '9px Verdana, sans-serif';
    ctx.textBaseline = 'alphabetic';
    ctx.fillStyle = this.colorLegend;
    ctx.strokeStyle = this.colorHLines;
    ctx.lineWidth = this.canvasRatio;
    ctx.setLineDash([2, 4]);
    // The highest level gets neither name nor line, and the lowest no line.
    levels.slice(0, -1).forEach((level, i) => {
      if (level === crowdedLevel) return;
      const y = this.getY(level, this.h);
      ctx.textAlign = 'left';
      ctx.fillText(level, 2, y + 3);
      ctx.textAlign = 'right';
      ctx.fillText(level, w - 2, y + 3);
      if (i === 0) return;
      ctx.beginPath();
      ctx.moveTo(30, y);
      ctx.lineTo(w - 30, y);
      ctx.stroke();
    });
    ctx.setLineDash([]);
  }

  private renderWind(levels: string[], data: ForecastColumns): void {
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
        const leavesChart =
          (column === 0 && Math.sin(radians) < 0) || (column === num - 1 && Math.sin(radians) > 0);
        // The barb is placed mid-column, half a column width from the chart's edge: 0.46 keeps it
        // inside where 0.65 would cross.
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

/** Colours each pixel by its band: the freezing level as a bright line, the other borders slightly darker. */
function paintBands(
  bands: Uint8Array,
  width: number,
  height: number,
  colors: Rgba[],
  zeroBand: number,
  image: ImageData,
): void {
  // Pixels can be written as whole words because `pack` builds them through the same memory
  // layout, whatever the machine's byte order. The clamped bytes stop a lightened channel at 255.
  const pixels = new Uint32Array(image.data.buffer);
  const bytes = new Uint8ClampedArray(4);
  const word = new Uint32Array(bytes.buffer);
  const pack = (change: (channel: number) => number, [red, green, blue]: Rgba) => {
    bytes.set([change(red), change(green), change(blue), 255]);
    return word[0]!;
  };
  const black: Rgba = [0, 0, 0, 255];
  // Bands are bytes, so the table covers all 256 values; those beyond the colours show black.
  const byBand = Array.from({ length: 256 }, (_, band) => colors[band] ?? black);
  const plain = Uint32Array.from(byBand, (color) => pack((channel) => channel, color));
  const isZero = (band: number) => band === zeroBand || band === zeroBand - 1;

  const paintBorder = (i: number, band: number) => {
    const [up, down] = [i - width, i + width];
    const [ul, uc, ur] = [bands[up - 1]!, bands[up]!, bands[up + 1]!];
    const [ll, lc, lr] = [bands[down - 1]!, bands[down]!, bands[down + 1]!];
    const [cl, cr] = [bands[i - 1]!, bands[i + 1]!];
    const count = (a: number, b: number) => (a === b ? 0 : 1);
    // Compares opposite sides and corners, with straight neighbours counting double. A horizontal
    // border just above the pixel gives 2 + 1 + 1 = 4: a shade of 0.88, or for the freezing level
    // a light of 194, capped at 128.
    const edge =
      2 * count(uc, lc) + 2 * count(cl, cr) + count(ul, ll) + count(ur, lr) + count(ul, ur) + count(ll, lr);
    const around = [ul, uc, ur, cl, band, cr, ll, lc, lr];
    // Pixels on both sides of the freezing level pass this test, so the bright line covers both.
    if (isZero(band) && around.includes(zeroBand) && around.includes(zeroBand - 1)) {
      const light = Math.min(2 + 48 * edge, 128);
      return pack((channel) => channel + light, byBand[band]!);
    }
    const shade = Math.max(1 - 0.03 * edge, 0.05);
    return pack((channel) => Math.round(channel * shade), byBand[band]!);
  };

  for (let y = 0; y < height; y++) {
    // Pixels at the image's edge lack neighbours and keep their plain colour, so `paintBorder`
    // reads only inside the array.
    const isInside = y > 0 && y < height - 1;
    for (let x = 0, i = y * width; x < width; x++, i++) {
      const band = bands[i]!;
      const hasBorder =
        isInside &&
        x > 0 &&
        x < width - 1 &&
        (bands[i - width - 1] !== band ||
          bands[i - width] !== band ||
          bands[i - width + 1] !== band ||
          bands[i - 1] !== band ||
          bands[i + 1] !== band ||
          bands[i + width - 1] !== band ||
          bands[i + width] !== band ||
          bands[i + width + 1] !== band);
      pixels[i] = hasBorder ? paintBorder(i, band) : plain[band]!;
    }
  }
}
