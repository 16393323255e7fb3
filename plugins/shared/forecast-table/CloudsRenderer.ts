/*
 * Paints cloud cover against height above the place, one column for each time, with dashed
 * altitude lines and their names over it. `render` reads the levels into heights and covers,
 * resamples them to rows evenly spaced in the chart, and turns those into grey, partly transparent
 * pixels. It takes elevation, levels and the last reliable time from the renderer, so they have to
 * be set first. Hatching and names come after the image to lie on top, and the names are drawn
 * even without cloud data.
 */
import { store, utils } from '@kovraCore';
import {
  chartPercentToHeight,
  heightToChartPercent,
  levelToPressure,
  pressureToAltitude,
  readNumber,
  type ForecastColumns,
} from '../create-weather-rendering-data/index';
import { drawOutlinedText, ImageMaker } from '../image-renderers/index';
import { GridSampler } from './GridSampler';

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

/** Steps between the ground and the highest clouds, evenly spaced in the chart. */
const gridSteps = 60;

interface CloudLevel {
  /** Height above sea level at each column. */
  heights: number[];
  /** Cover from 0 to 1. */
  covers: number[];
}

/** High clouds are thin: they show paler. */
function altitudeToOpacity(altitude: number): number {
  // Full up to 5500 m, 0.85 at 6750 m, 0.7 at 8000 m where both slopes meet, and 0.35 from 13000 m
  // up.
  if (altitude <= 5500) return 1;
  if (altitude <= 8000) return 1 - (0.3 * (altitude - 5500)) / 2500;
  return 0.7 - 0.35 * Math.min((altitude - 8000) / 5000, 1);
}

/** The cover in steps of a tenth, from 0 to 199; the thinnest veil still shows. */
function quantiseCover(cover: number): number {
  // A cover of 0.37 is 74 of 200 and rounds to step 4, so 80. A cover of 0.02 rounds to 0 and is
  // raised to 40; full cover ends at 199, the last index of the colour table.
  const steps = Math.floor((Math.max(0, Math.min(200 * cover, 199)) + 10) / 20);
  const quantised = Math.max(0, Math.min(20 * steps, 199));
  return cover > 0.01 ? Math.max(quantised, 40) : quantised;
}

/** Clouds by height above the place. */
export class CloudsRenderer extends ImageMaker {
  cLine = 'rgba(0,0,0,0.1)';
  cText = 'rgba(0,0,0,0.4)';
  availableLevels: readonly string[] = [];
  elevation = 0;
  lastReliableDataTs: number | undefined;

  setElevation(elevation: number): this {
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
    this.legend();
    return this;
  }

  private readLevels(data: ForecastColumns): CloudLevel[] {
    const { elevation } = this;
    const pressures = (data.pressure ?? []).filter((value) => value !== null);
    const lowest = pressures.length ? 0.01 * Math.min(...pressures) : undefined;
    return this.availableLevels.flatMap((level) => {
      const cloud = data[`cloud-${level}`];
      const altitude = level === 'surface' ? elevation : pressureToAltitude(levelToPressure(level), lowest);
      // Tested with the altitude derived from pressure, even where the data give heights; at
      // elevation 0 no level is dropped.
      const isUnderGround = level !== 'surface' && elevation !== 0 && altitude <= elevation;
      if (!cloud || isUnderGround) return [];
      // A height in the data wins for its column; a gap falls back to the level's altitude, and
      // the surface stays at the elevation.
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
    // The extra 300 m keep the rows from all falling on one height when the levels lie at the
    // ground.
    const highest = Math.max(elevation + 300, ...levels.map(({ heights }) => Math.max(...heights)));
    const highestPercent = heightToChartPercent(highest, elevation);
    const steps = Array.from(
      { length: gridSteps + 1 },
      (_, i) => chartPercentToHeight((i / gridSteps) * highestPercent) + elevation,
    );
    // Grid, percents and metres must match index by index: 61 steps and one more row at each end
    // make 63 of each.
    const percents = [0, ...steps.map((altitude) => heightToChartPercent(altitude, elevation)), 100];
    const metres = [elevation, ...steps, highest];
    this.renderGridToImage(buildCloudGrid(levels, steps), percents, metres);
  }

  private renderGridToImage(grid: Float32Array[], percents: number[], metres: number[]): void {
    const width = this.getPixelRatioAdjustedSize(this.w);
    const height = this.getPixelRatioAdjustedSize(this.h);
    // `putImageData` would replace what the chart already holds, so the image gets a canvas of its
    // own and is blended in by `drawImage`.
    const canvas = document.createElement('canvas');
    canvas.width = width;
    canvas.height = height;
    const ctx = canvas.getContext('2d')!;
    const image = ctx.createImageData(width, height);
    const pixels = new Uint32Array(image.data.buffer);
    const sampler = new GridSampler(grid, grid[0]!.length, width);
    const line = new Float32Array(width);
    const colors = new Uint32Array(200);
    const getY = (percent: number) => Math.round((height - 1) * (1 - percent / 100));
    for (let lower = 0; lower < percents.length - 1; lower++) {
      const top = getY(percents[lower + 1]!);
      // `getY(0)` is the last row itself, which would stay empty if the lowest strip ended there.
      const bottom = lower === 0 ? height : getY(percents[lower]!);
      for (let y = top; y < bottom; y++) {
        const share = (y - top) / (bottom - top);
        const altitude = metres[lower + 1]! + (metres[lower]! - metres[lower + 1]!) * share;
        // Opacity depends on altitude, so the colour table is refilled for each pixel row.
        setCloudColors(colors, altitudeToOpacity(altitude));
        sampler.readLine(lower, share, line);
        for (let x = 0, i = y * width; x < width; x++, i++) {
          if (line[x]! > 0.01) pixels[i] = colors[quantiseCover(line[x]!)]!;
        }
      }
    }
    ctx.putImageData(image, 0, 0);
    this.ctx.drawImage(canvas, 0, 0, this.w, this.h);
  }

  private drawNoCloudDataOverlay(times: readonly number[]): void {
    const { lastReliableDataTs, ctx, w, h } = this;
    if (lastReliableDataTs === undefined) return;
    // The last reliable column is the first whose time reaches the limit, and the hatching starts
    // at its right edge: column 4 at a width of 30 gives 150. If no time reaches it, nothing is
    // hatched.
    const column = times.findIndex((ts) => ts >= lastReliableDataTs);
    const start = (column + 1) * this.tdWidth;
    if (column < 0 || start >= w) return;
    ctx.save();
    ctx.beginPath();
    ctx.rect(start, 0, w - start, h);
    ctx.clip();
    ctx.lineWidth = 1;
    ctx.strokeStyle = 'rgba(0,0,0,0.06)';
    ctx.beginPath();
    // The slanted lines shift right by `h` on their way down, so they begin at `-h` to fill the
    // lower left too.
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
    // Only entries that are kept move `lastY`. With an elevation of 800 m the first entry lies at
    // 1100 m; once that is kept, 1000 m comes out lower on the chart, the difference is negative
    // and it is dropped.
    let lastY = Infinity;
    return entries.flatMap(({ altitude, text, isAboveGround }) => {
      const y = this.getY(altitude);
      if (altitude <= elevation || heightToChartPercent(altitude, elevation) < 8 || lastY - y < 15) return [];
      lastY = y;
      return { y, text, isAboveGround };
    });
  }

  private legend(): void {
    const { ctx, w } = this;
    ctx.save();
    ctx.strokeStyle = this.cLine;
    ctx.lineWidth = 1;
    ctx.setLineDash([4, 4]);
    for (const { y, text, isAboveGround } of this.listAltitudes()) {
      ctx.beginPath();
      ctx.moveTo(0, y + 0.5);
      ctx.lineTo(w, y + 0.5);
      ctx.stroke();
      const style = { size: 8, color: this.cText, italic: isAboveGround };
      drawOutlinedText(ctx, ` ${text} `, 0, y - 1, { ...style, align: 'left' });
      drawOutlinedText(ctx, ` ${text} `, w, y - 1, { ...style, align: 'right' });
    }
    ctx.restore();
  }
}

function setCloudColors(colors: Uint32Array, opacity: number): void {
  const bytes = new Uint8ClampedArray(4);
  const word = new Uint32Array(bytes.buffer);
  // Only these steps occur.
  for (const cover of [20, 40, 60, 80, 100, 120, 140, 160, 180, 199]) {
    // Thicker cover is darker, and opacity weakens both shade and alpha: cover 100 gives grey 175
    // with alpha 255 at opacity 1, and grey 215 with alpha 128 at 0.5.
    const grey = 255 - Math.floor(0.8 * cover * opacity);
    bytes.set([grey, grey, grey, Math.round(255 * opacity)]);
    colors[cover] = word[0]!;
  }
}

/** Cover at each height and column; the first and the last row are free of clouds. */
function buildCloudGrid(levels: CloudLevel[], altitudes: number[]): Float32Array[] {
  const columns = levels[0]!.covers.length;
  const readCover = (altitude: number, column: number) => {
    // Finds the nearest level at or below the altitude and the nearest at or above it; the levels
    // need no order. Covers of 0.2 at 1000 m and 0.6 at 2000 m give 0.4 at 1500 m.
    let [below, above]: (CloudLevel | undefined)[] = [];
    for (const level of levels) {
      const height = level.heights[column]!;
      if (height <= altitude && (!below || height > below.heights[column]!)) below = level;
      if (height >= altitude && (!above || height < above.heights[column]!)) above = level;
    }
    // Above the highest level there is no cloud; below the lowest, its cover reaches down to the
    // ground.
    if (!above) return 0;
    if (!below) return above.covers[column]!;
    const [bottom, top] = [below.heights[column]!, above.heights[column]!];
    // Exactly on a level both neighbours coincide, and the division below would be 0 / 0.
    if (bottom === top) return below.covers[column]!;
    return utils.lerp(below.covers[column]!, above.covers[column]!, (altitude - bottom) / (top - bottom));
  };
  const rows = altitudes.map((altitude) =>
    Float32Array.from({ length: columns }, (_, column) => readCover(altitude, column)),
  );
  return [new Float32Array(columns), ...rows, new Float32Array(columns)];
}
