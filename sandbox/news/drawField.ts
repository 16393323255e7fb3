/*
 * Paints one quantity of the weather as a coloured map with isobars, either as a JPEG or as a
 * short video. drawFrame sets up the view, and drawView has fillTile colour the pixels of its
 * tiles. The video repeats this for successive hours and passes the encoded frames to encodeWebm
 * in order of time.
 */
import { readPixelRow, readWeatherGrid, tilePx, type Tile } from '../sky/tileGrid';
import { lengthOf } from '../world/curves';
import { getLevel } from '../world/levels';
import { getMoment } from '../world/moment';
import { hourMs } from '../world/atmosphere/systems';
import { readWind } from '../world/atmosphere/winds';
import { drawView, paint, type Ramp } from './drawView';
import { encodeWebm } from './encodeWebm';

// prettier-ignore
const ramps = {
  wind: [[0, 70, 88, 170], [3, 62, 134, 168], [6, 66, 160, 120], [9, 150, 170, 64], [13, 205, 130, 58], [18, 176, 62, 92], [28, 128, 70, 170]],
  pressure: [[975, 96, 52, 150], [995, 44, 92, 176], [1006, 52, 160, 176], [1014, 168, 186, 168], [1026, 196, 132, 72]],
  rain: [[0, 84, 98, 120], [0.3, 66, 116, 176], [1.5, 52, 164, 170], [4, 120, 190, 84], [8, 226, 196, 62], [16, 208, 76, 92]],
  temperature: [[263, 130, 170, 220], [278, 70, 150, 110], [290, 190, 180, 56], [299, 232, 140, 40], [307, 206, 70, 36], [316, 110, 24, 40]],
} satisfies Record<string, Ramp>;

export type Field = keyof typeof ramps;

export interface FieldOrder {
  field: Field;
  lat: number;
  lon: number;
  ts: number;
  width: number;
}

const isobarHpa = 3;
/**
 * Both ends are the same colour, so the value given to paint doesn't matter and only the opacity
 * varies.
 */
const white: Ramp = [
  [0, 255, 255, 255],
  [1, 255, 255, 255],
];
const videoFrameCount = 10;

function fillTile(field: Field, ts: number, tile: Tile, pixels: Uint8ClampedArray) {
  // One wind object serves all grid points: readWind overwrites it, so its length has to be taken
  // before the next point.
  const [moment, surface, wind] = [getMoment(ts), getLevel('surface')!, { east: 0, north: 0 }];
  // Each grid point holds two numbers: the field to colour, then the pressure counted in isobar
  // steps, so that whole numbers are isobars. 1012 hPa becomes 337.33, between the lines for 1011
  // and 1014.
  const grid = readWeatherGrid(ts, tile, 2, (out, at, { rain, temperature }, air, ground) => {
    readWind(air, ground, moment, surface, wind);
    const pressure = air.pressure + air.cyclone.pressure;
    out[at] = { wind: lengthOf(wind.east, wind.north), pressure, rain, temperature }[field];
    out[at + 1] = pressure / isobarHpa;
  });
  const [values, beside] = [new Float64Array(2 * tilePx), new Float64Array(2 * tilePx)];
  for (let row = 0; row < tilePx; row++) {
    readPixelRow(grid, row, values);
    // The top row has no row above it and takes the one below; only the size of the slope counts,
    // not its direction.
    readPixelRow(grid, row ? row - 1 : 1, beside);
    for (let column = 0, pixel = row * tilePx; column < tilePx; column++, pixel++) {
      paint(pixels, pixel, ramps[field], values[2 * column]!);
      const level = values[2 * column + 1]!;
      // Odd places hold the levels: 2 * column - 1 is the pixel to the left, and 3 is column 1,
      // which stands in for it at the left edge.
      const slope = lengthOf(level - values[column ? 2 * column - 1 : 3]!, level - beside[2 * column + 1]!);
      // Steps to the nearest isobar divided by steps per pixel give pixels, which keeps lines
      // equally thin on steep and gentle slopes. A level of 337.02 with a slope of 0.04 is 0.5 px
      // away and gets an opacity of 0.225. On flat ground the division gives Infinity or NaN, and
      // the test below fails for both.
      const isobarPx = Math.abs(level - Math.round(level)) / slope;
      if (isobarPx < 1) paint(pixels, pixel, white, 0, 0.45 * (1 - isobarPx));
    }
  }
}

/**
 * Doubling after rounding keeps the height even: a width of 660 gives 400, with tiles of 264.
 */
function drawFrame({ field, lat, lon, ts, width }: FieldOrder) {
  const view = {
    lat,
    lon,
    zoom: 5,
    width,
    height: 2 * Math.round(width / 3.3),
    tileSize: Math.round(width / 2.5),
  };
  return drawView(view, (tile, pixels) => fillTile(field, ts, tile, pixels));
}

/** A field of the weather around a place, with isobars. */
export const drawFieldPicture = async (order: FieldOrder): Promise<Buffer> =>
  (await drawFrame(order)).encode('jpeg', 85);

/** The same hour by hour, around its time. */
export async function drawFieldVideo(order: FieldOrder): Promise<Buffer> {
  const frames: Buffer[] = [];
  for (let i = 0; i < videoFrameCount; i++) {
    // The offsets run from -5 to +4 hours, so the ordered time is the sixth frame.
    const frame = await drawFrame({ ...order, ts: order.ts + (i - videoFrameCount / 2) * hourMs });
    frames.push(await frame.encode('webp', 75));
  }
  return encodeWebm(frames, 300);
}
