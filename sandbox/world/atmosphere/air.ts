import {
  fillRegion,
  findGridSize,
  finestSize,
  getAirGrid,
  nodeFieldCount,
  originsAt,
  writeCurveWeights,
  type AirRegion,
} from './airGrid';
import { flowFieldCount, readCyclones } from './flow';
import { toLatitude, toMercatorY } from '../mercator';
import type { Moment } from '../moment';
import { addNoise } from '../noise';
import { fillPattern, patternNames, type PatternName } from './patterns';

const radians = Math.PI / 180;
const earthKm = 40_030;

/** The large-scale state of the air above a place. One object is filled again and again, for speed. */
export const createAir = () => ({
  lat: 0,
  lon: 0,
  sinLat: 0,
  cosLat: 0,
  /** hPa at sea level, and its rise per km towards east and north. */
  pressure: 0,
  pressureEast: 0,
  pressureNorth: 0,
  /** Wind of the jet streams at 250 hPa, m/s, and how much lower the heights lie behind them, m. */
  jetEast: 0,
  jetNorth: 0,
  drop: 0,
  /** 1 in a grown low, -1 in a high. */
  spin: 0,
  /** How much warmer the air is than usual on this latitude, in K, and its rise per km. */
  warmth: 0,
  warmthEast: 0,
  warmthNorth: 0,
  /** Where the air was one to two days ago, as a unit vector. */
  originX: 1,
  originY: 0,
  originZ: 0,
  /** Patterns carried by the air, mostly from -1 to 1. */
  bands: 0,
  veils: 0,
  streaks: 0,
  cells: 0,
  specks: 0,
  /** A pattern that stays in place and changes within weeks: eddies of the sea, patches on the ground. */
  eddies: 0,
  /** From -1 before sunrise to 1 in the early afternoon, as air near the ground warms and cools. */
  day: 0,
  /** Sine of the sun's height above the horizon; negative at night. */
  sun: 0,
  cyclone: { east: 0, north: 0, pressure: 0, near: 0, spiral: 0 },
});

export type Air = ReturnType<typeof createAir>;

function fillAir(air: Air, fields: Float32Array | Float64Array, at: number) {
  air.pressure = fields[at]!;
  air.pressureEast = fields[at + 1]!;
  air.pressureNorth = fields[at + 2]!;
  air.jetEast = fields[at + 3]!;
  air.jetNorth = fields[at + 4]!;
  air.drop = fields[at + 5]!;
  air.spin = fields[at + 6]!;
  air.warmth = fields[at + 7]!;
  air.originX = fields[at + 11]!;
  air.originY = fields[at + 12]!;
  air.originZ = fields[at + 13]!;
}

const rowWeights = new Float64Array(8);
const columnWeights = new Float64Array(8);
const fields = new Float64Array(nodeFieldCount);
const patternValue = new Float64Array(1);

/** Warmth of the day and cosine of the sun's hour angle at a longitude. */
function readHour({ hour, sunLead }: Moment, lon: number): [day: number, turn: number] {
  const afterNoon = ((hour + sunLead - 12) * 15 + lon) * radians;
  const sinceWarmest = afterNoon - 2.6 * 15 * radians;
  return [Math.cos(sinceWarmest) * 0.85 + Math.cos(2 * sinceWarmest) * 0.15, Math.cos(afterNoon)];
}

/** Reads the air above one place, just as the tiles from zoom 3 on show it. */
export function readAir(moment: Moment, lat: number, lon: number, air: Air) {
  const grid = getAirGrid(moment.sky.ts, finestSize);
  air.lat = lat;
  air.lon = lon;
  air.sinLat = Math.sin(lat * radians);
  air.cosLat = Math.cos(lat * radians);
  const y = toMercatorY(lat) * finestSize;
  const x = ((lon + 180) / 360) * finestSize;
  const row = Math.floor(y);
  const column = Math.floor(x);
  writeCurveWeights(y - row, rowWeights, 0);
  writeCurveWeights(x - column, columnWeights, 0);
  fields.fill(0);
  let warmthEast = 0;
  let warmthSouth = 0;
  const { nodes } = fillRegion(grid, row - 1, column - 1, 5, 5);
  for (let i = 0; i < 16; i++) {
    const down = i >> 2;
    const right = i & 3;
    const at = (down * 5 + right) * nodeFieldCount;
    const weight = rowWeights[down]! * columnWeights[right]!;
    for (let field = 0; field < nodeFieldCount; field++) fields[field]! += weight * nodes[at + field]!;
    warmthEast += rowWeights[down]! * columnWeights[right + 4]! * nodes[at + flowFieldCount]!;
    warmthSouth += rowWeights[down + 4]! * columnWeights[right]! * nodes[at + flowFieldCount]!;
  }
  fillAir(air, fields, 0);
  const perKm = finestSize / earthKm / air.cosLat;
  air.warmthEast = warmthEast * perKm;
  air.warmthNorth = -warmthSouth * perKm;
  for (const name of patternNames) {
    fillPattern(name, moment.release, moment.days, fields.subarray(originsAt), patternValue);
    air[name] = patternValue[0]!;
  }
  fillEddies(
    moment.days,
    Float64Array.of(air.cosLat * Math.cos(lon * radians), air.cosLat * Math.sin(lon * radians), air.sinLat),
    patternValue,
  );
  air.eddies = patternValue[0]!;
  const [day, turn] = readHour(moment, lon);
  air.day = day;
  air.sun = air.sinLat * moment.sinDeclination + air.cosLat * moment.cosDeclination * turn;
  readCyclones(grid.sky, lat, lon, air.cyclone);
}

/** Writes the pattern of a row of places, given as unit vectors. */
function fillEddies(days: number, places: Float64Array, out: Float64Array) {
  out.fill(0);
  addNoise(places, 0, 3, 26, days * 0.03, 0.8, out);
  addNoise(places, 0, 3, 73, days * 0.07, 0.45, out);
}

/** Recent parts of the air's grids: other files of a tile need the same one. */
const regions = new Map<string, AirRegion>();
const keptRegions = 12;

/** Points over a part of the world's grid of `size` nodes, from the north-west corner on. */
export interface Window {
  size: number;
  left: number;
  top: number;
  columns: number;
  rows: number;
  /** How many nodes lie between two points. */
  nodesPerPoint: number;
  /** The same window will be needed again. */
  isKept?: boolean;
}

function getRegion(ts: number, window: Window): AirRegion {
  const { size, left, top, nodesPerPoint, isKept } = window;
  const key = `${ts}/${size}/${left}/${top}/${nodesPerPoint}/${window.rows}`;
  let region = regions.get(key);
  if (region) regions.delete(key);
  else {
    const firstRow = Math.floor(top) - 1;
    const firstColumn = Math.floor(left) - 1;
    const rows = Math.floor(top + nodesPerPoint * (window.rows - 1)) + 4 - firstRow;
    const columns = Math.floor(left + nodesPerPoint * (window.columns - 1)) + 4 - firstColumn;
    region = fillRegion(getAirGrid(ts, size), firstRow, firstColumn, rows, columns);
  }
  if (!isKept) return region;
  regions.set(key, region);
  if (regions.size > keptRegions) regions.delete(regions.keys().next().value!);
  return region;
}

/** Rows of a data tile's points, from the northern edge on. */
export type RowRange = readonly [first: number, end: number];

/** Visits points of a data tile from the north-west on, with the air above each; indices start at the first row. */
export function forEachTilePoint(
  moment: Moment,
  tile: { z: number; x: number; y: number },
  /** Points along an edge; the last one lies on the edge of the next tile. */
  points: number,
  [firstRow, endRow]: RowRange,
  needed: readonly (PatternName | 'eddies')[],
  visit: (air: Air, index: number) => void,
) {
  const size = findGridSize(tile.z);
  const nodes = size / 2 ** tile.z;
  const nodesPerPoint = nodes / (points - 1);
  const window = {
    size,
    left: tile.x * nodes,
    top: tile.y * nodes + firstRow * nodesPerPoint,
    columns: points,
    rows: endRow - firstRow,
    nodesPerPoint,
    isKept: true,
  };
  forEachPoint(moment, window, needed, visit);
}

/** Visits the points of a window row after row. */
export function forEachPoint(
  moment: Moment,
  window: Window,
  /** The patterns that `visit` reads; the others stay 0. */
  needed: readonly (PatternName | 'eddies')[],
  visit: (air: Air, index: number) => void,
) {
  const { size, left, top, columns: points, rows, nodesPerPoint } = window;
  const { sky } = moment;
  const { nodes: region, firstRow, firstColumn, columns } = getRegion(sky.ts, window);
  const fieldCount = nodeFieldCount;
  const below = columns * fieldCount;

  // Each row of points is joined from four rows of nodes; one more field is the slope of `warmth` towards south.
  const stride = fieldCount + 1;
  const weights = new Float64Array(points * 8);
  const starts = new Int32Array(points);
  const longitudes = new Float64Array(points);
  const days = new Float64Array(points);
  const turns = new Float64Array(points);
  for (let i = 0; i < points; i++) {
    const x = left + i * nodesPerPoint;
    starts[i] = (Math.floor(x) - 1 - firstColumn) * stride;
    writeCurveWeights(x - Math.floor(x), weights, i * 8);
    const lon = (x / size) * 360 - 180;
    longitudes[i] = lon >= 180 ? lon - 360 : lon;
    const [day, turn] = readHour(moment, lon);
    days[i] = day;
    turns[i] = turn;
  }

  const air = createAir();
  const joined = new Float64Array(columns * stride);
  const line = new Float64Array(points * stride);
  const origins = new Float64Array(points * 8);
  const withEddies = needed.includes('eddies');
  const places = new Float64Array(points * 3);
  const eddies = new Float64Array(points);
  const patternRows = Object.fromEntries(
    patternNames.map((name) => [name, new Float64Array(points)]),
  ) as Record<PatternName, Float64Array>;
  const { cyclones } = sky.systems;
  for (let row = 0; row < rows; row++) {
    const y = top + row * nodesPerPoint;
    writeCurveWeights(y - Math.floor(y), rowWeights, 0);
    const [a, b, c, d, da, db, dc, dd] = rowWeights as unknown as number[];
    const start = (Math.floor(y) - 1 - firstRow) * below;
    for (let column = 0; column < columns; column++) {
      const from = start + column * fieldCount;
      const to = column * stride;
      for (let field = 0; field < fieldCount; field++) {
        const i = from + field;
        joined[to + field] =
          region[i]! * a! +
          region[i + below]! * b! +
          region[i + 2 * below]! * c! +
          region[i + 3 * below]! * d!;
      }
      const i = from + flowFieldCount;
      joined[to + fieldCount] =
        region[i]! * da! +
        region[i + below]! * db! +
        region[i + 2 * below]! * dc! +
        region[i + 3 * below]! * dd!;
    }

    const lat = toLatitude(y / size);
    air.lat = lat;
    air.sinLat = Math.sin(lat * radians);
    air.cosLat = Math.cos(lat * radians);
    const perKm = size / earthKm / air.cosLat;
    const stormy = cyclones.some((cyclone) => Math.abs(cyclone.lat - lat) < cyclone.reach);
    for (let column = 0; column < points; column++) {
      const from = starts[column]!;
      const w = column * 8;
      const wa = weights[w]!;
      const wb = weights[w + 1]!;
      const wc = weights[w + 2]!;
      const wd = weights[w + 3]!;
      for (let field = 0; field < stride; field++) {
        const i = from + field;
        line[column * stride + field] =
          joined[i]! * wa +
          joined[i + stride]! * wb +
          joined[i + 2 * stride]! * wc +
          joined[i + 3 * stride]! * wd;
      }
      for (let i = 0; i < 8; i++) origins[column * 8 + i] = line[column * stride + originsAt + i]!;
    }
    if (withEddies) {
      for (let column = 0; column < points; column++) {
        places[column * 3] = air.cosLat * Math.cos(longitudes[column]! * radians);
        places[column * 3 + 1] = air.cosLat * Math.sin(longitudes[column]! * radians);
        places[column * 3 + 2] = air.sinLat;
      }
      fillEddies(moment.days, places, eddies);
    }
    for (const name of needed) {
      if (name !== 'eddies') fillPattern(name, moment.release, moment.days, origins, patternRows[name]);
    }
    for (let column = 0; column < points; column++) {
      fillAir(air, line, column * stride);
      const i = starts[column]! + flowFieldCount;
      const w = column * 8 + 4;
      air.warmthEast =
        (joined[i]! * weights[w]! +
          joined[i + stride]! * weights[w + 1]! +
          joined[i + 2 * stride]! * weights[w + 2]! +
          joined[i + 3 * stride]! * weights[w + 3]!) *
        perKm;
      air.warmthNorth = -line[column * stride + fieldCount]! * perKm;
      air.lon = longitudes[column]!;
      air.bands = patternRows.bands[column]!;
      air.veils = patternRows.veils[column]!;
      air.streaks = patternRows.streaks[column]!;
      air.cells = patternRows.cells[column]!;
      air.specks = patternRows.specks[column]!;
      air.eddies = eddies[column]!;
      air.day = days[column]!;
      air.sun = air.sinLat * moment.sinDeclination + air.cosLat * moment.cosDeclination * turns[column]!;
      if (stormy) readCyclones(sky, lat, air.lon, air.cyclone);
      visit(air, row * points + column);
    }
    if (stormy) Object.assign(air.cyclone, { east: 0, north: 0, pressure: 0, near: 0, spiral: 0 });
  }
}
