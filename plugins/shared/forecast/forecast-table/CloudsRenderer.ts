/*
 * Draws cloud cover by height and time, with lines and names for round altitudes. Cover at the
 * given levels is resampled to rows evenly spaced in the chart, sorted into a few steps per pixel,
 * and coloured by step and altitude. The elevation and levels set beforehand decide which levels
 * count and where each height lies. `render` draws clouds and lines; the names are a separate
 * call, so that they can go on top of whatever is drawn in between.
 */
import { store, utils } from '@kovraCore';
import {
  chartPercentToHeight,
  heightToChartPercent,
  levelToPressure,
  pressureToAltitude,
  readNumber,
  scaleTablePx,
  tableScale,
  type ForecastColumns,
} from '../create-weather-rendering-data/index';
import { drawOutlinedText, ImageMaker } from '../image-renderers/index';
import { GridSampler } from './GridSampler';
import type { ChartLabel } from './PrecipBarsRenderer';
import { createPixelClasses, paintStrips, type PixelClasses } from './pixelClasses';

/** Metres above sea level with the text that names them. */
const altitudes = [
  [1000, '1km 3300ft'],
  [1500, '1.5km 5000ft'],
  [2000, '2km 6500ft'],
  [2500, '2.5km 8200ft'],
  [3000, '3km FL100'],
  [3500, '3.5km FL115'],
  [4000, '4km FL130'],
  [4500, '4.5km FL150'],
  [5000, '5km FL165'],
  [6000, '6km FL200'],
  [9000, '9km FL300'],
] as const;

/** Room that the names of the heights take at both ends. */
const altitudeNamePx = scaleTablePx(78);

/** Steps between the ground and the highest clouds, evenly spaced in the chart. */
const gridSteps = 60;

/**
 * Both arrays are indexed by column and have the same length, that of the level's cloud column.
 */
interface CloudLevel {
  /** Height above sea level at each column. */
  heights: number[];
  /** Cover from 0 to 1. */
  covers: number[];
}

/** High clouds are thin: they show paler. */
function altitudeToOpacity(altitude: number): number {
  if (altitude <= 5500) return 1;
  // The pieces join without a jump: 1 at 5500 m, 0.85 at 6750 m, 0.7 at 8000 m, then down to 0.35
  // at 13000 m and beyond.
  if (altitude <= 8000) return 1 - (0.3 * (altitude - 5500)) / 2500;
  return 0.7 - 0.35 * Math.min((altitude - 8000) / 5000, 1);
}

/** Steps of cover from clear to overcast; the thinnest veil still shows. */
const coverSteps = 11;

function getCoverStep(cover: number): number {
  if (cover <= 0.01) return 0;
  // A cover of 0.5 gives step 5 and full cover step 10. Thin cover such as 0.02 would round to 0
  // and is lifted to 2, so step 1 is not returned.
  return Math.max(2, Math.min(Math.floor(10 * cover + 0.5), coverSteps - 1));
}

/** Clouds by height above the place. */
export class CloudsRenderer extends ImageMaker {
  cLine = 'rgba(0,0,0,0.1)';
  cText = 'rgba(0,0,0,0.8)';
  availableLevels: readonly string[] = [];
  elevation = 0;
  lastReliableDataTs: number | undefined;

  setElevation(elevation: number): this {
    // Places below sea level count as lying at 0.
    this.elevation = Math.max(elevation, 0);
    return this;
  }

  setLevels(levels: readonly string[]): this {
    this.availableLevels = levels;
    return this;
  }

  /** After this time the chart says that it knows nothing. */
  setLastReliableDataTs(ts: number | undefined): this {
    this.lastReliableDataTs = ts;
    return this;
  }

  render(data: ForecastColumns): this {
    const levels = this.readLevels(data);
    if (levels.length) {
      this.renderClouds(levels);
      this.drawNoCloudDataOverlay(data.ts);
      if (store.get('detailDebugMode')) this.drawLevels(levels);
    }
    // Runs without cloud levels too, so an empty chart still has its altitude lines.
    this.drawAltitudeLines();
    return this;
  }

  private readLevels(data: ForecastColumns): CloudLevel[] {
    const { elevation } = this;
    const pressures = (data.pressure ?? []).filter((value) => value !== null);
    // The factor brings 98000 down to 980, the scale of the level names. Without readings it stays
    // undefined, since the minimum of nothing would be Infinity.
    const lowest = pressures.length ? 0.01 * Math.min(...pressures) : undefined;
    return this.availableLevels.flatMap((level) => {
      const cloud = data[`cloud-${level}`];
      const altitude = level === 'surface' ? elevation : pressureToAltitude(levelToPressure(level), lowest);
      // Levels at or below the ground are dropped, but at elevation 0 this test is off, so a level
      // whose computed altitude falls to 0 or less is kept.
      const isUnderGround = level !== 'surface' && elevation !== 0 && altitude <= elevation;
      if (!cloud || isUnderGround) return [];
      // A height from the data wins for its column, and the altitude computed from pressure fills
      // in where there is none. The surface level stays at the elevation throughout.
      const readHeight = (i: number) =>
        (level === 'surface' ? null : readNumber(data[`gh-${level}`], i)) ?? altitude;
      return {
        heights: cloud.map((_, i) => readHeight(i)),
        covers: cloud.map((_, i) => 0.01 * (readNumber(cloud, i) ?? 0)),
      };
    });
  }

  private renderClouds(levels: CloudLevel[]): void {
    const { elevation } = this;
    // At least 300 m above the ground, so the range has an extent even when the surface is the
    // only level.
    const highest = Math.max(elevation + 300, ...levels.map(({ heights }) => Math.max(...heights)));
    const highestPercent = heightToChartPercent(highest, elevation);
    // Equal steps of chart percent are turned back into metres, so the rows are even on screen
    // although their distances in metres may differ.
    const steps = Array.from(
      { length: gridSteps + 1 },
      (_, i) => chartPercentToHeight((i / gridSteps) * highestPercent) + elevation,
    );
    // `percents`, `metres` and the grid must match entry by entry: 61 steps plus one at each end
    // make 63, just as `buildCloudGrid` adds an empty row at both ends.
    const percents = [0, ...steps.map((altitude) => heightToChartPercent(altitude, elevation)), 100];
    const metres = [elevation, ...steps, highest];
    this.renderGridToImage(buildCloudGrid(levels, steps), percents, metres);
  }

  private renderGridToImage(grid: Float32Array[], percents: number[], metres: number[]): void {
    const width = this.getPixelRatioAdjustedSize(this.w);
    const height = this.getPixelRatioAdjustedSize(this.h);
    const sampler = new GridSampler(grid, grid[0]!.length, width, getCoverStep);
    const covers = createPixelClasses(width, height);
    const rowColors: Uint32Array[] = [];
    const getY = (percent: number) => Math.round((height - 1) * (1 - percent / 100));
    for (let lower = 0; lower < percents.length - 1; lower++) {
      const top = getY(percents[lower + 1]!);
      // The first band reaches to `height` because `getY(0)` is the last row, which the exclusive
      // end would leave unpainted.
      const bottom = lower === 0 ? height : getY(percents[lower]!);
      for (let y = top; y < bottom; y++) {
        // The share is 0 at the upper edge of the band and grows downwards. Bands that round to no
        // rows skip the loop, so there is no division by zero.
        const share = (y - top) / (bottom - top);
        const altitude = utils.lerp(metres[lower + 1]!, metres[lower]!, share);
        // Opacity follows the altitude of the row, so each row has its own table of colours, which
        // `drawCovers` looks up by `y`.
        rowColors[y] = createCloudColors(altitudeToOpacity(altitude));
        sampler.readClasses(lower, share, covers.classes, y * covers.stride);
      }
    }
    this.drawCovers(covers, rowColors);
  }

  /** Lays the clouds over what is there, which putting pixels alone would not do. */
  private drawCovers(covers: PixelClasses, rowColors: Uint32Array[]): void {
    const { classes, stride, width, height } = covers;
    const canvas = document.createElement('canvas');
    canvas.width = width;
    canvas.height = height;
    // Pixels that are put one by one belong into the page's memory, not into the GPU's.
    const ctx = canvas.getContext('2d', { willReadFrequently: true })!;
    const fill = (pixels: Uint32Array, left: number, stripWidth: number) => {
      // `pixel` runs on through the narrow strip without a break, while `start` jumps by the
      // stride of the full class grid. One write sets all four channels of a pixel.
      for (let y = 0, pixel = 0; y < height; y++) {
        const colors = rowColors[y]!;
        const start = y * stride + left;
        for (let i = start; i < start + stripWidth; i++) pixels[pixel++] = colors[classes[i]!]!;
      }
    };
    paintStrips(covers, fill, (strip, left) => ctx.putImageData(strip, left, 0));
    // The helper canvas is in device pixels and is drawn at the chart's own width and height.
    this.ctx.drawImage(canvas, 0, 0, this.w, this.h);
  }

  private drawNoCloudDataOverlay(times: readonly number[]): void {
    const { lastReliableDataTs, ctx, w, h } = this;
    if (lastReliableDataTs === undefined) return;
    // The column found still counts as known and hatching begins after it: column 9 at 20 px each
    // gives 200. When no column reaches that time, there is nothing to hatch.
    const column = times.findIndex((ts) => ts >= lastReliableDataTs);
    const start = (column + 1) * this.tdWidth;
    if (column < 0 || start >= w) return;
    ctx.save();
    ctx.beginPath();
    ctx.rect(start, 0, w - start, h);
    // The diagonals start left of the chart so that they fill its corners; the clip cuts off what
    // falls in the known part.
    ctx.clip();
    ctx.lineWidth = 1;
    ctx.strokeStyle = 'rgba(0,0,0,0.06)';
    ctx.beginPath();
    for (let x = -h; x <= w + h; x += 8) {
      ctx.moveTo(x, 0);
      ctx.lineTo(x + h, h);
    }
    ctx.stroke();
    ctx.strokeStyle = 'rgba(0,0,0,0.2)';
    ctx.setLineDash([4, 4]);
    ctx.beginPath();
    ctx.moveTo(Math.round(start) + 0.5, 0);
    ctx.lineTo(Math.round(start) + 0.5, h);
    ctx.stroke();
    // Also lifts the clip, without which the altitude lines drawn next would show only in the
    // hatched part.
    ctx.restore();
  }

  private getY(altitude: number): number {
    return Math.round(this.h * (1 - heightToChartPercent(altitude, this.elevation) / 100));
  }

  /** Every value that the data have, for those who look for faults in them. */
  private drawLevels(levels: CloudLevel[]): void {
    for (const { heights, covers } of levels) {
      covers.forEach((cover, i) => {
        if (cover <= 0) return;
        // The colours tell covers apart: full, from 0.5, from 0.15, and anything thinner. Clear
        // values get no dot.
        this.ctx.fillStyle =
          cover >= 1 ? '#ff17ff' : cover >= 0.5 ? 'red' : cover >= 0.15 ? '#ff9100' : '#00c100';
        this.ctx.fillRect((i + 0.5) * this.tdWidth, this.getY(heights[i]!), 2, 2);
      });
    }
  }

  /** The heights that have room for a line and a name, from the ground up. */
  listAltitudes(): { y: number; text: string; isAboveGround: boolean }[] {
    const { elevation } = this;
    const entries: { altitude: number; text: string; isAboveGround: boolean }[] = [
      { altitude: elevation + 300, text: '300m 1000ft AGL', isAboveGround: true },
      ...altitudes.map(([altitude, text]) => ({ altitude, text, isAboveGround: false })),
    ];
    // Infinity lets the first entry pass the distance test, and only accepted entries move it on.
    // The entry 300 m above ground comes first and so has precedence: at elevation 900 it stands
    // at 1200 m, and once it is taken the 1000 m entry lies below it, gets a negative distance and
    // is dropped.
    let lastY = Infinity;
    return entries.flatMap(({ altitude, text, isAboveGround }) => {
      const y = this.getY(altitude);
      if (
        altitude <= elevation ||
        heightToChartPercent(altitude, elevation) < 8 ||
        lastY - y < scaleTablePx(15)
      )
        return [];
      lastY = y;
      return { y, text, isAboveGround };
    });
  }

  private drawAltitudeLines(): void {
    const { ctx, w } = this;
    ctx.save();
    ctx.strokeStyle = this.cLine;
    ctx.lineWidth = 1;
    ctx.setLineDash([4, 4]);
    ctx.beginPath();
    for (const { y } of this.listAltitudes()) {
      // The half pixel centres a line of width 1 on a pixel row, so it is not smeared over two.
      ctx.moveTo(0, y + 0.5);
      ctx.lineTo(w, y + 0.5);
    }
    ctx.stroke();
    ctx.restore();
  }

  /** Names the heights at both ends, above all other drawings but not on top of other labels. */
  drawAltitudeNames(others: readonly ChartLabel[] = []): this {
    const { ctx, w } = this;
    // A label blocks a name only when it is near in both directions. Each end is tested by itself,
    // so a name can be missing on the left and still stand on the right.
    const isFree = (end: number, y: number) =>
      !others.some(
        (label) => Math.abs(label.x - end) < altitudeNamePx + 22 && Math.abs(label.y - y) < scaleTablePx(12),
      );
    for (const { y, text, isAboveGround } of this.listAltitudes()) {
      const style = {
        size: 8 * tableScale,
        color: this.cText,
        italic: isAboveGround,
        boxColor: 'rgba(255,255,255,0.75)',
      };
      if (isFree(0, y)) drawOutlinedText(ctx, text, 4, y - 1, { ...style, align: 'left' });
      if (isFree(w, y)) drawOutlinedText(ctx, text, w - 4, y - 1, { ...style, align: 'right' });
    }
    return this;
  }
}

/** Colours of the steps of cover; a clear sky stays see-through. */
function createCloudColors(opacity: number): Uint32Array {
  const bytes = new Uint8ClampedArray(4 * coverSteps);
  for (let step = 1; step < coverSteps; step++) {
    // At full opacity step 2 gives 255 - 32 = 223 and step 10 gives 255 - 159 = 96. At opacity 0.5
    // step 10 is lighter, 176, with an alpha of 128.
    const grey = 255 - Math.floor(0.8 * Math.min(20 * step, 199) * opacity);
    bytes.set([grey, grey, grey, Math.round(255 * opacity)], 4 * step);
  }
  // The view shares the bytes written above, so red, green, blue and alpha keep the order that
  // image data need, whatever the byte order of the machine.
  return new Uint32Array(bytes.buffer);
}

/** Cover at each height and column; the first and the last row are free of clouds. */
function buildCloudGrid(levels: CloudLevel[], altitudes: number[]): Float32Array[] {
  // Needs at least one level, which `render` checks before it gets here.
  const columns = levels[0]!.covers.length;
  const readCover = (altitude: number, column: number) => {
    let [below, above]: (CloudLevel | undefined)[] = [];
    for (const level of levels) {
      const height = level.heights[column]!;
      // Finds the nearest level on each side without relying on the order of the levels, since
      // heights can differ from column to column. A level exactly at the altitude counts as both.
      if (height <= altitude && (!below || height > below.heights[column]!)) below = level;
      if (height >= altitude && (!above || height < above.heights[column]!)) above = level;
    }
    // Above the highest level the sky is clear, whereas below the lowest one its cover goes on
    // down to the ground.
    if (!above) return 0;
    if (!below) return above.covers[column]!;
    const [bottom, top] = [below.heights[column]!, above.heights[column]!];
    // Equal heights would make the share below 0 / 0.
    if (bottom === top) return below.covers[column]!;
    // Covers of 0.2 at 1000 m and 0.6 at 2000 m give 0.4 at 1500 m.
    return utils.lerp(below.covers[column]!, above.covers[column]!, (altitude - bottom) / (top - bottom));
  };
  const rows = altitudes.map((altitude) =>
    Float32Array.from({ length: columns }, (_, column) => readCover(altitude, column)),
  );
  return [new Float32Array(columns), ...rows, new Float32Array(columns)];
}
