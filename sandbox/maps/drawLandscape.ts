/*
 * Draws opaque map tiles, either as a coloured map or from a photograph of the Earth. Both ways
 * start with `paintGround`, which reads heights on a coarse grid, asks a callback for the colour
 * of each step and shades it by the slope. The other layers go on top in a fixed order, in which
 * water covers whatever towns, contours and rivers have left on it. Heights, texture and towns are
 * placed by their position in the whole world, so that neighbouring tiles fit together. The
 * photograph is decoded once and kept for later tiles.
 */
import { createCanvas, loadImage, type SKRSContext2D } from '@napi-rs/canvas';
import { contours } from 'd3-contour';
import { findCells, traceLand, traceLines, type PlacedCells, type TileView } from './drawLines';
import { findCitiesIn, type City } from './cities';
import { translateCity } from './places';
import { findTileArea, projectPlace } from './projection';
import { readHeight } from './relief';

/** Maps that stand by themselves, without weather under them. */
export type LandscapeStyle = 'outdoor' | 'winter' | 'photo';

type Colour = [number, number, number];

/**
 * The heights in `ground` have to rise from stop to stop, since `pickColour` takes the first one
 * above the given height.
 */
interface Palette {
  /** Ground by height in metres. */
  ground: [number, Colour][];
  water: string;
  shore: string;
  /**
   * Must be six hex digits, because `paintTowns` appends two more for the alpha.
   */
  built: string;
  line: string;
  text: string;
  halo: string;
  /** How dark slopes turned from the light become. */
  shade: number;
}

const palettes: Record<'outdoor' | 'winter', Palette> = {
  outdoor: {
    ground: [
      [0, [226, 235, 209]],
      [300, [235, 238, 212]],
      [900, [240, 233, 207]],
      [1800, [234, 221, 197]],
      [3000, [235, 229, 221]],
      [4500, [250, 250, 250]],
    ],
    water: '#a9cfe6',
    shore: '#6fa6c6',
    built: '#d9cfc4',
    line: '#a8896a',
    text: '#2c3138',
    halo: '#ffffff',
    shade: 1,
  },
  winter: {
    ground: [
      [0, [225, 233, 232]],
      [600, [234, 240, 242]],
      [1500, [246, 249, 252]],
      [4500, [255, 255, 255]],
    ],
    water: '#9fc3dc',
    shore: '#6c9dbf',
    built: '#ccd2da',
    line: '#8fa6bd',
    text: '#223247',
    halo: '#ffffff',
    shade: 1.25,
  },
};

const earthMetres = 40_075_017;

/**
 * Blends the two stops around a height, and keeps the first or last colour beyond them. At 600 m
 * the outdoor palette is halfway between the stops at 300 and 900, which gives [237.5, 235.5,
 * 209.5].
 */
function pickColour(stops: [number, Colour][], height: number): Colour {
  const above = stops.findIndex(([limit]) => height < limit);
  if (above < 0) return stops.at(-1)![1];
  if (above === 0) return stops[0]![1];
  const [from, low] = stops[above - 1]!;
  const [to, high] = stops[above]!;
  const share = (height - from) / (to - from);
  return low.map((value, i) => value + (high[i]! - value) * share) as Colour;
}

/** Heights on a grid over the tile, with one more row and column on each side. */
function readHeights({ z, x, y }: TileView, steps: number): Float32Array {
  const heights = new Float32Array((steps + 2) ** 2);
  // One step as a share of the world's width. Column 0 lies half a step outside the tile and
  // column 1 half a step inside, so the samples sit in the middle of the steps, and each step
  // drawn has neighbours on all sides for its slope.
  const scale = 1 / steps / 2 ** z;
  for (let row = 0; row < steps + 2; row++) {
    for (let column = 0; column < steps + 2; column++) {
      heights[row * (steps + 2) + column] = readHeight(
        x / 2 ** z + (column - 0.5) * scale,
        y / 2 ** z + (row - 0.5) * scale,
      );
    }
  }
  return heights;
}

/** Brightness of the ground in light from the north-west, 1 where it is level. */
function readShade(
  heights: Float32Array,
  at: number,
  width: number,
  metresPerStep: number,
  strength: number,
): number {
  // The two neighbours are two steps apart, hence the half.
  const east = (heights[at + 1]! - heights[at - 1]!) / 2 / metresPerStep;
  const south = (heights[at + width]! - heights[at - width]!) / 2 / metresPerStep;
  const slope = (east + south) * strength;
  // The limits keep even a cliff between 0.58 and 1.42 times its colour.
  return 1 + Math.max(Math.min(slope, 1), -1) * -0.42;
}

function paintGround(
  context: SKRSContext2D,
  view: TileView,
  colourAt: (height: number, share: [number, number]) => Colour,
  shade: number,
  pixelsPerStep = 4,
) {
  // `view.size` has to be a multiple of `pixelsPerStep`, since this number sizes the grid and the
  // small canvas. A tile of 256 pixels with 4 per step has 64 steps and a grid 66 wide.
  const steps = view.size / pixelsPerStep;
  const width = steps + 2;
  const heights = readHeights(view, steps);
  const latitude = Math.atan(Math.sinh(Math.PI * (1 - (2 * (view.y + 0.5)) / 2 ** view.z)));
  // Mercator stretches land away from the equator, so the cosine brings the step back to true
  // metres, taken at the middle of the tile. At zoom 8 and row 89 a step of 64 is about 1650 m,
  // and slopes are then drawn about three times as steep.
  const metresPerStep = ((earthMetres / 2 ** view.z) * Math.cos(latitude)) / steps;
  // Slopes look flatter the more land a step covers, so they are drawn steeper from afar.
  const strength = shade * Math.min(Math.max((metresPerStep / 300) ** 0.65, 2.2), 24);
  const ground = createCanvas(steps, steps);
  const groundContext = ground.getContext('2d');
  const image = groundContext.createImageData(steps, steps);
  for (let row = 0; row < steps; row++) {
    for (let column = 0; column < steps; column++) {
      // Skips the extra row and column around the grid.
      const at = (row + 1) * width + column + 1;
      const colour = colourAt(heights[at]!, [column / steps, row / steps]);
      const light = readShade(heights, at, width, metresPerStep, strength);
      const pixel = (row * steps + column) * 4;
      for (let i = 0; i < 3; i++) image.data[pixel + i] = Math.min(colour[i]! * light, 255);
      image.data[pixel + 3] = 255;
    }
  }
  groundContext.putImageData(image, 0, 0);
  context.imageSmoothingQuality = 'high';
  context.drawImage(ground, 0, 0, view.size, view.size);
  // `paintContours` uses the same grid, so its lines agree with the shading and no height is read
  // twice.
  return { heights, steps };
}

/** Water is all that the land leaves over. */
function paintWater(context: SKRSContext2D, cells: PlacedCells, colour: string) {
  // The rectangle and the land are one path. Under the even-odd rule a point on land is inside
  // both and stays free, while one on water is inside the rectangle only and gets filled.
  context.beginPath();
  context.rect(0, 0, cells.size, cells.size);
  traceLand(context, cells);
  context.fillStyle = colour;
  context.fill('evenodd');
}

const lastGridZoom = 5;

/** Meridians and parallels every ten degrees over the water, so that the open sea does not look like a missing map. */
function paintSeaGrid(context: SKRSContext2D, view: TileView, cells: PlacedCells, colour: string) {
  // The clip and the alpha have to end with this function, or the shores and borders drawn later
  // would be faint and missing on land.
  context.save();
  context.beginPath();
  context.rect(0, 0, cells.size, cells.size);
  traceLand(context, cells);
  context.clip('evenodd');
  context.fillStyle = colour;
  context.globalAlpha = 0.6;
  const width = view.size / 128;
  // Stops short of 180, which is the same meridian as -180. The poles get no parallel, as Mercator
  // puts them infinitely far away.
  for (let degrees = -180; degrees < 180; degrees += 10) {
    context.fillRect(placeInTile({ lat: 0, lon: degrees }, view)[0], 0, width, view.size);
    if (Math.abs(degrees) < 90)
      context.fillRect(0, placeInTile({ lat: degrees, lon: 0 }, view)[1], view.size, width);
  }
  context.restore();
}

const contourZoom = 10;

function paintContours(
  context: SKRSContext2D,
  { heights, steps }: { heights: Float32Array; steps: number },
  view: TileView,
  palette: Palette,
) {
  const width = steps + 2;
  // Every fifth line is a main one: each 1000 m up to zoom 11, each 500 m at 12 and 13, and each
  // 250 m from 14 on.
  const gap = view.z < 12 ? 200 : view.z < 14 ? 100 : 50;
  let [lowest, highest] = [Infinity, -Infinity];
  for (const height of heights) {
    lowest = Math.min(lowest, height);
    highest = Math.max(highest, height);
  }
  const levels: number[] = [];
  // Starts at the first multiple of the gap, so that levels are the same in neighbouring tiles:
  // with 430 m as the lowest point and a gap of 200 it is 600. Sea level and below get no line.
  for (let level = Math.ceil(lowest / gap) * gap; level <= highest; level += gap)
    if (level > 0) levels.push(level);
  const scale = view.size / steps;
  // d3-contour puts the sample of column 1 at x = 1.5. Taking 1 off below moves it to half a step,
  // just where `readHeights` took it.
  const trace = contours().size([width, width]).thresholds(levels)(heights as unknown as number[]);
  for (const { value, coordinates } of trace) {
    context.beginPath();
    for (const ring of coordinates.flat()) {
      ring.forEach(([x, y], i) => {
        // Where a line meets the edge of the grid it runs along it, outside the picture.
        if (i) context.lineTo((x! - 1) * scale, (y! - 1) * scale);
        else context.moveTo((x! - 1) * scale, (y! - 1) * scale);
      });
    }
    const isMain = value % (gap * 5) === 0;
    context.lineWidth = ((isMain ? 1 : 0.6) * view.size) / 256;
    context.globalAlpha = isMain ? 0.55 : 0.35;
    context.strokeStyle = palette.line;
    context.stroke();
  }
  // Otherwise the rivers and water drawn next would be as faint as the last contour.
  context.globalAlpha = 1;
}

function placeInTile({ lat, lon }: Pick<City, 'lat' | 'lon'>, { z, x, y, size }: TileView): [number, number] {
  // The result is in pixels from the tile's upper left corner, and is negative or beyond `size`
  // for places outside the tile.
  const [worldX, worldY] = projectPlace(lat, lon);
  return [(worldX * 2 ** z - x) * size, (worldY * 2 ** z - y) * size];
}

const greatestPopulation = 40_000_000;

/** Half the width of the ground that a town covers, in tiles. */
const findTownRadius = (population: number, lat: number, zoom: number): number =>
  ((300 * (population / 1000) ** 0.5) / Math.cos((lat * Math.PI) / 180) / earthMetres) * 2 ** zoom;

/** The ground that a town covers, as a round patch. It may reach in from several tiles away. */
function paintTowns(context: SKRSContext2D, view: TileView, palette: Palette) {
  const { north, south } = findTileArea(view);
  // The widest patch there can be, reckoned at the tile's latitude farthest from the equator,
  // where Mercator stretches it most. Forty million people give a radius of 60 km, about six tiles
  // at zoom 12 on the equator. A city above that number could be cut off at a tile border.
  const reach = findTownRadius(greatestPopulation, Math.max(Math.abs(north), Math.abs(south)), view.z);
  for (const city of findCitiesIn(findTileArea(view, reach))) {
    const [x, y] = placeInTile(city, view);
    const radius = findTownRadius(city.population, city.lat, view.z) * view.size;
    const isFar = [x, y].some((at) => at < -radius || at > view.size + radius);
    // Patches under 3.2 pixels in a tile of 256 are left out. The radius doesn't depend on the
    // tile, so neighbours of the same size agree on which towns are too small.
    if (isFar || radius < view.size / 80) continue;
    const patch = context.createRadialGradient(x, y, radius * 0.5, x, y, radius);
    patch.addColorStop(0, palette.built);
    patch.addColorStop(1, `${palette.built}00`);
    context.fillStyle = patch;
    context.fillRect(x - radius, y - radius, radius * 2, radius * 2);
  }
}

function writeNames(
  context: SKRSContext2D,
  view: TileView,
  cities: City[],
  palette: Palette,
  language: string,
) {
  const unit = view.size / 256;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.lineJoin = 'round';
  for (const city of cities) {
    const [x, y] = placeInTile(city, view);
    const isGreat = city.population > 100_000 || city.isCapital;
    context.font = `${isGreat ? 600 : 500} ${(isGreat ? 13 : city.population > 10_000 ? 11.5 : 10.5) * unit}px "Noto Sans", "DejaVu Sans", sans-serif`;
    const name = translateCity(city.name, language);
    // The halo goes first, as it would otherwise cover the letters.
    context.strokeStyle = palette.halo;
    context.lineWidth = 3 * unit;
    context.globalAlpha = 0.85;
    context.strokeText(name, x, y);
    context.globalAlpha = 1;
    context.fillStyle = palette.text;
    context.fillText(name, x, y);
  }
}

function strokeLayer(
  context: SKRSContext2D,
  cells: PlacedCells,
  layer: Parameters<typeof traceLines>[2],
  colour: string,
  width: number,
  mostRank?: number,
) {
  context.beginPath();
  traceLines(context, cells, layer, mostRank);
  context.strokeStyle = colour;
  context.lineWidth = (width * cells.size) / 256;
  context.stroke();
}

/** From here on the map's own place names end and the picture has to bring them. */
const namesZoom = 12;
const noRoomZoom = 13;

function drawMap(style: 'outdoor' | 'winter', view: TileView, language: string) {
  const palette = palettes[style];
  const canvas = createCanvas(view.size, view.size);
  const context = canvas.getContext('2d');
  context.lineJoin = context.lineCap = 'round';
  const cells = findCells(view);
  const ground = paintGround(context, view, (height) => pickColour(palette.ground, height), palette.shade);
  if (view.z >= 7) paintTowns(context, view, palette);
  if (view.z >= contourZoom) paintContours(context, ground, view, palette);
  // Rivers come before the water, which hides their ends where they run into lakes and the sea.
  strokeLayer(context, cells, 'rivers', palette.shore, view.z < 9 ? 0.7 : 1.3, Math.max(view.z - 5, 0));
  paintWater(context, cells, palette.water);
  if (view.z <= lastGridZoom) paintSeaGrid(context, view, cells, palette.shore);
  strokeLayer(context, cells, 'lakes', palette.shore, 0.8, view.z);
  strokeLayer(context, cells, 'shores', palette.shore, 0.9);
  strokeLayer(context, cells, 'states', 'rgba(120,90,120,0.4)', 0.7, view.z);
  strokeLayer(context, cells, 'countries', 'rgba(120,70,120,0.22)', 4);
  strokeLayer(context, cells, 'countries', 'rgba(110,60,110,0.75)', 1);
  if (view.z >= namesZoom) {
    // The margin of 0.6 tiles brings in towns next door whose names reach into this tile; each
    // tile draws its own part of such a name. Towns without a label zoom are named from zoom 13
    // on. The greatest come last, so their names lie on top where some overlap.
    const named = findCitiesIn(findTileArea(view, 0.6))
      .filter(({ labelZoom }) => labelZoom || view.z >= noRoomZoom)
      .sort((first, second) => first.population - second.population);
    writeNames(context, view, named, palette, language);
  }
  return canvas.encode('webp', 86);
}

/**
 * Holds the promise, not the picture, so that tiles asked for at the same time share one decoding.
 */
let photo: Promise<{ data: Uint8ClampedArray; width: number; height: number }> | undefined;

/** The whole Earth, from 180° west and the north pole on, in equal steps of degrees. */
export const loadPhoto = () =>
  (photo ??= loadImage(new URL('./blue-marble.jpg', import.meta.url)).then((image) => {
    const canvas = createCanvas(image.width, image.height);
    const context = canvas.getContext('2d');
    context.drawImage(image, 0, 0);
    return context.getImageData(0, 0, image.width, image.height);
  }));

/**
 * A number from 0 up to 1 that looks random but is the same for the same column and row, so a
 * place gets the same grain in every tile.
 */
function readChance(column: number, row: number): number {
  const value = Math.sin(column * 127.1 + row * 311.7) * 43_758.5453;
  return value - Math.floor(value);
}

const fieldsAround = 70_000;
/**
 * Cells around the Earth and their weight. At the equator they run from about 4.5 km down to 36 m.
 */
const grains = [
  [9000, 0.16],
  [31_000, 0.12],
  [250_000, 0.1],
  [1_100_000, 0.08],
] as const;

/** Fields and grain that stay in their place on the ground, so that near views don't look like fog. */
function readTexture(x: number, y: number): number {
  // Blends the chances at the four corners of a cell, so the grain has no hard edges. The result
  // lies between -0.5 and 0.5.
  const soft = (cells: number) => {
    const [column, row] = [Math.floor(x * cells), Math.floor(y * cells)];
    const [tx, ty] = [x * cells - column, y * cells - row];
    const upper = readChance(column, row) * (1 - tx) + readChance(column + 1, row) * tx;
    const lower = readChance(column, row + 1) * (1 - tx) + readChance(column + 1, row + 1) * tx;
    return upper * (1 - ty) + lower * ty - 0.5;
  };
  // The soft part moves a point by up to 0.8 of a field, which makes the borders of fields wander.
  // At the equator a field is about 570 m wide and 340 m high.
  const [east, south] = [x * fieldsAround + soft(31_000) * 1.6, y * fieldsAround * 1.7 + soft(24_000) * 1.6];
  const field = readChance(Math.floor(east + south * 0.3), Math.floor(south - east * 0.2)) - 0.5;
  // Fields add up to 0.11 either way and the grains up to 0.46, so the sum stays within 0.57 of
  // zero.
  return grains.reduce((sum, [cells, weight]) => sum + soft(cells) * weight * 2, field * 0.22);
}

async function drawPhoto(view: TileView) {
  const { data, width, height } = await loadPhoto();
  const canvas = createCanvas(view.size, view.size);
  const context = canvas.getContext('2d');
  const count = 2 ** view.z;
  const colourAt = (_height: number, [shareX, shareY]: [number, number]): Colour => {
    const [worldX, worldY] = [(view.x + shareX) / count, (view.y + shareY) / count];
    // Tiles are in Mercator but the photograph has equal steps of degrees, so the row has to go
    // through the latitude.
    const lat = Math.atan(Math.sinh(Math.PI * (1 - 2 * worldY)));
    const column = worldX * width - 0.5;
    // Ends at `height - 2`, since the blend also reads the row below. The halves taken off here
    // and from the column are there because a pixel's colour belongs to its middle.
    const row = Math.min(Math.max((0.5 - lat / Math.PI) * height - 0.5, 0), height - 2);
    const [left, top] = [Math.floor(column), Math.floor(row)];
    const [tx, ty] = [column - left, row - top];
    // At the western edge `left` is -1. Adding `width` before the remainder turns it into the last
    // column, so the picture closes at 180°.
    const read = (i: number, j: number, channel: number) =>
      data[((top + j) * width + ((left + i + width) % width)) * 4 + channel]!;
    const grain = view.z > 8 ? 1 + readTexture(worldX, worldY) : 1;
    return [0, 1, 2].map((channel) => {
      const upper = read(0, 0, channel) * (1 - tx) + read(1, 0, channel) * tx;
      const lower = read(0, 1, channel) * (1 - tx) + read(1, 1, channel) * tx;
      return Math.min((upper * (1 - ty) + lower * ty) * 1.35 * grain + 10, 255);
    }) as Colour;
  };
  paintGround(context, view, colourAt, view.z > 5 ? 0.8 : 0.3, 2);
  // Below zoom 5 the sea is the photograph's own. From 5 to 7 the photograph still shows through
  // the colour, and from 8 on the water covers it.
  if (view.z >= 5) paintWater(context, findCells(view), view.z >= 8 ? '#123450' : 'rgba(16,44,74,0.75)');
  return canvas.encode('jpeg', 84);
}

/**
 * `language` matters only for the names that maps bring from zoom 12 on; the photograph has none.
 */
export const drawLandscape = (style: LandscapeStyle, view: TileView, language = 'en'): Promise<Buffer> =>
  style === 'photo' ? drawPhoto(view) : drawMap(style, view, language);
