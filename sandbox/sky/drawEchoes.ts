import { encodePng } from '../world/data-tiles/encodePng';
import { cellOctaves, createGrainReader, fitOctaves, getVariance } from './grain';
import type { RadarSite } from './radarSites';
import { readPixelRow, readWeatherGrid, tilePx, type Tile } from './tileGrid';

/** What the blue channel says of a pixel; the lower, the better. */
const states = { current: 0, old: 128, missing: 255 };
const typeCodes = { snow: 24, rain: 128, hail: 224 };
/** Echoes of old data are sent stronger by so many steps. */
const oldDataSteps = 12;
const leastRain = 0.1;
const leastHailDbz = 50;
const weatherStride = 4;

/** Reflectivity of rain in mm/h, after Marshall and Palmer. */
export const toDbz = (rain: number): number => 10 * Math.log10(200) + 16 * Math.log10(rain);

const showerSteps = 32;

/** Steady rain is only mottled by the grain; showers gather in its peaks and leave the rest dry. */
const gather = (grain: number, showerShare: number) =>
  Math.max(Math.exp((1.25 + 1.75 * showerShare) * grain) - 1.15 * showerShare, 0);

/** The means of `gather` over a grain of this variance, from no showers to nothing else. */
function listMeans(variance: number): number[] {
  const deviations = Array.from({ length: 71 }, (_, i) => i / 10 - 3.5);
  const getWeight = (deviation: number) => Math.exp(-(deviation ** 2) / 2) / Math.sqrt(200 * Math.PI);
  return Array.from({ length: showerSteps + 1 }, (_, step) =>
    deviations.reduce(
      (sum, one) => sum + getWeight(one) * gather(one * Math.sqrt(variance), step / showerSteps),
      0,
    ),
  );
}

/** The best state that any radar gives to each pixel of a row. */
function fillStates({ z, x, y }: Tile, row: number, sites: RadarSite[], isRevised: boolean, out: Uint8Array) {
  const worldPx = tilePx * 2 ** z;
  out.fill(states.missing);
  for (const site of sites) {
    if (site.trouble === 'silent' || (site.trouble === 'late' && !isRevised)) continue;
    // A little further than the map shows, so that no rim of missing data is left.
    const square = (site.radius * worldPx + 1.5) ** 2 - (site.y * worldPx - y * tilePx - row - 0.5) ** 2;
    if (square <= 0) continue;
    const middle = site.x * worldPx - x * tilePx;
    const state = site.trouble === 'old' ? states.old : states.current;
    const end = Math.min(middle + Math.sqrt(square), tilePx);
    for (let i = Math.max(Math.floor(middle - Math.sqrt(square)), 0); i < end; i++) {
      if (state < out[i]!) out[i] = state;
    }
  }
}

/**
 * What radars see of the world's rain: the pictures of reflectivity and of the type of precipitation. The grain gathers
 * the rain into cells and leaves its mean as it is.
 */
export async function drawEchoes(ts: number, tile: Tile, sites: RadarSite[], isRevised: boolean) {
  const echoes = new Uint8Array(tilePx * tilePx * 3);
  const types = new Uint8Array(tilePx * tilePx).fill(typeCodes.rain);
  const grid =
    sites.length > 0 &&
    readWeatherGrid(ts, tile, weatherStride, (out, at, { rain, showers, snow, lightning }) => {
      out[at] = rain;
      out[at + 1] = showers;
      out[at + 2] = snow;
      out[at + 3] = lightning;
    });
  const readGrainRow = createGrainReader(ts, tile);
  const octaves = fitOctaves(cellOctaves, tile.z);
  const means = listMeans(getVariance(octaves));
  const weather = new Float64Array(tilePx * weatherStride);
  const grain = new Float64Array(tilePx);
  const rowStates = new Uint8Array(tilePx);

  for (let row = 0; row < tilePx; row++) {
    fillStates(tile, row, sites, isRevised, rowStates);
    if (grid) readPixelRow(grid, row, weather);
    let hasGrain = false;
    for (let column = 0, pixel = row * tilePx; column < tilePx; column++, pixel++) {
      const at = column * weatherStride;
      const state = rowStates[column]!;
      echoes[pixel * 3 + 2] = state;
      if (weather[at + 2]! > 0.45) types[pixel] = typeCodes.snow;
      const mean = weather[at]!;
      if (state === states.missing || mean < 0.02) continue;
      if (!hasGrain) readGrainRow(row, octaves, grain);
      hasGrain = true;
      const step = Math.round((showerSteps * weather[at + 1]!) / mean);
      const rain = (mean * gather(grain[column]!, step / showerSteps)) / means[step]!;
      if (rain < leastRain) continue;
      const dbz = Math.min(toDbz(rain), 68);
      echoes[pixel * 3 + 1] = Math.round(2 * dbz) + (state === states.old ? oldDataSteps : 0);
      if (dbz > leastHailDbz && weather[at + 3]! > 0.4) types[pixel] = typeCodes.hail;
    }
  }
  const [reflectivity, ptype] = await Promise.all([
    encodePng(echoes, tilePx, tilePx, 3),
    encodePng(types, tilePx, tilePx, 1),
  ]);
  return { reflectivity, ptype };
}
