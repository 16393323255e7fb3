/*
 * Paints the cloud pictures of one tile. The weather is sampled on a coarse grid and spread over
 * each row of pixels, where two grains, fine cells and broad sheets, break it into clouds. Four
 * layers of cloud then raise the height that the infrared camera sees and hide the ground from the
 * eye. Pixels without data are 0 in both bands, which leave as one grey PNG.
 */
import { checkerboardCellPx } from '../../plugins/radar-plus/satellite/checkerboard';
import { cloudCeiling } from '../world/atmosphere/aviation';
import { smoothStep } from '../world/curves';
import { encodePng } from '../world/data-tiles/encodePng';
import { toLatitude } from '../world/mercator';
import { cellOctaves, createGrainReader, fitOctaves, type Octaves } from './grain';
import { readPixelRow, readWeatherGrid, tilePx, type Tile } from './tileGrid';

/** Brightness temperatures in K at the bytes 255 and 0 of the infrared band. */
export const coldestKelvin = 182.75;
export const warmestKelvin = 321.75;
/** Satellites above the equator see no further. */
export const farthestLat = 78;

const kelvinPerMetre = 0.0064;
/**
 * Must match the offsets 0 to 8 written for a grid point and read back for a pixel.
 */
const stride = 9;
const sheetOctaves: Octaves = [
  [190, 0.9],
  // The broadest cells of rain have their tops.
  [cellOctaves[0]![0], 0.7],
  [cellOctaves[1]![0], 0.5],
];

/** What an infrared camera and the eye see of the world from above: the visible band over the infrared one. */
export function drawClouds(ts: number, tile: Tile, gaps: [west: number, east: number][]): Promise<Buffer> {
  const grid = readWeatherGrid(ts, tile, stride, (out, at, moisture, air, ground) => {
    out[at] = moisture.temperature;
    out[at + 1] = Math.max(moisture.lowClouds, moisture.fog);
    out[at + 2] = moisture.middleClouds;
    out[at + 3] = moisture.highClouds;
    out[at + 4] = moisture.showers;
    out[at + 5] = cloudCeiling(air);
    out[at + 6] = air.sun;
    out[at + 7] = 0.035 + ground.land * (0.05 + 0.12 * ground.dry);
    out[at + 8] = ground.elevation;
  });
  const readGrainRow = createGrainReader(ts, tile);
  const octaves = { cells: fitOctaves(cellOctaves.slice(2, 4), tile.z), sheets: sheetOctaves };
  const weather = new Float64Array(tilePx * stride);
  const cells = new Float64Array(tilePx);
  const sheets = new Float64Array(tilePx);
  const bytes = new Uint8Array(2 * tilePx ** 2);
  const toByte = (share: number, least: number) => Math.min(Math.max(Math.round(255 * share), least), 254);

  for (let row = 0; row < tilePx; row++) {
    // Skipped rows keep the zeros of the new array, the same as gaps.
    if (Math.abs(toLatitude((tile.y + row / tilePx) / 2 ** tile.z)) > farthestLat) continue;
    readPixelRow(grid, row, weather);
    readGrainRow(row, octaves.cells, cells);
    readGrainRow(row, octaves.sheets, sheets);
    for (let column = 0, at = 0; column < tilePx; column++, at += stride) {
      const cell = cells[column]!;
      const sheet = sheets[column]!;
      const surface = weather[at]!;
      // Where both grains are 0, the curve's argument is 0 at a share of 0.2 and 1 at 0.87, so
      // thin cover breaks up first.
      const low = smoothStep(1.5 * weather[at + 1]! * (1 + 0.75 * cell + 0.3 * sheet) - 0.3);
      const middle = smoothStep(1.25 * weather[at + 2]! * (0.9 + 0.15 * cell + 0.45 * sheet) - 0.2);
      const high = smoothStep(weather[at + 3]! * (0.8 + 0.04 * cell + 0.35 * sheet) - 0.05);
      const tower = smoothStep(Math.sqrt(weather[at + 4]!) * (0.42 + 0.62 * sheet + 0.05 * cell) - 0.1);
      const ceiling = weather[at + 5]!;

      // Each layer hides as much of those below it as it is dense.
      let top = low * (900 + 1500 * weather[at + 1]! + 400 * cell);
      const ground = weather[at + 8]!;
      // Cloud heights count from the sea but `top` from the ground. A layer pulls `top` towards
      // its own height by its density and never down: from 2400 m, density 0.5 at 5100 m over the
      // sea gives 3750 m, which is 24 K colder than the surface.
      top += middle * Math.max(3400 + 1700 * weather[at + 2]! + 250 * cell - ground - top, 0);
      top += 0.72 * high * Math.max(ceiling * (0.78 + 0.1 * sheet + 0.01 * cell) - ground - top, 0);
      top += tower * Math.max(ceiling * (0.93 + 0.06 * sheet + 0.025 * cell) - ground - top, 0);
      const kelvin = surface - kelvinPerMetre * top;

      const clear =
        (1 - (0.3 + 0.1 * cell) * low) *
        (1 - (0.26 + 0.14 * sheet) * middle) *
        (1 - 0.16 * high) *
        (1 - 0.6 * tower);
      // Under a full tower alone `clear` is 0.4, so water of 0.035 brightens to 0.95 - 0.915 * 0.4
      // = 0.584.
      const albedo = 0.95 - (0.95 - weather[at + 7]!) * clear;
      const sun = weather[at + 6]!;
      const daylight = smoothStep((sun + 0.03) / 0.22) * (0.75 + 0.25 * sun);

      const visible = toByte(albedo * daylight, 0);
      // The limits 1 and 254 keep infrared off the 0 of missing data, even when inverted. 266 K
      // gives 102, or 153 inverted.
      const infrared = toByte((warmestKelvin - kelvin) / (warmestKelvin - coldestKelvin), 1);
      const isFirstColour =
        (((row / checkerboardCellPx) | 0) + ((column / checkerboardCellPx) | 0)) % 2 === 0;
      // The two bands are inverted on opposite colours of the checkerboard.
      bytes[row * tilePx + column] = isFirstColour ? 255 - visible : visible;
      bytes[(row + tilePx) * tilePx + column] = isFirstColour ? infrared : 255 - infrared;
    }
  }
  const toColumn = (lon: number) =>
    Math.min(Math.max(Math.round(((lon / 360 + 0.5) * 2 ** tile.z - tile.x) * tilePx), 0), tilePx);
  for (const [west, east] of gaps) {
    // Columns are clamped to the tile, so a gap beside it clears nothing. The loop runs through
    // the rows of both bands.
    for (let at = 0; at < bytes.length; at += tilePx) bytes.fill(0, at + toColumn(west), at + toColumn(east));
  }
  return encodePng(bytes, tilePx, 2 * tilePx, 1);
}
