/*
 * Draws contour lines and marks lows and highs of a model's field. `drawIsolines` samples the
 * field on a grid over the whole world map, with NaN outside the model's area. For each multiple
 * of the spacing, `traceLines` links the grid edges that the value crosses into lines and has
 * `smoothLine` soften them; `findCentres` searches the same grid. Positions stay in rows and
 * columns until the end, when they become latitude and longitude. Columns wrap around the globe,
 * rows do not.
 */
import { createAir, forEachTilePoint } from '../atmosphere/air';
import { findLevels, getDataFile, type Channels, type Point } from '../data-tiles/dataFiles';
import { createGround } from '../ground';
import { toLatitude } from '../mercator';
import { getHasteMs, getModel, isInArea } from '../models';
import { getMoment } from '../moment';
import { patternNames } from '../atmosphere/patterns';

interface Isoline {
  /** North, east, south, west. */
  bbox: [number, number, number, number];
  /** Latitude and longitude in turn; longitudes run on beyond 180 where a line crosses the date line. */
  points: number[];
  value: number;
}

interface Centres {
  value: number[];
  points: number[];
}

export interface Isolines {
  isoline: Isoline[];
  low: Centres;
  high: Centres;
}

/** Points around the world and from its north to its south edge. */
const columns = 256;
/**
 * One more than the columns: the north and south edges are separate rows, whereas the east edge is
 * column 0 again.
 */
const rows = 257;

/**
 * Also takes columns past the last one: 128 gives 0°, 256 gives 180° and 300 gives 241.875°.
 */
const toLongitude = (column: number) => (column / columns) * 360 - 180;
const round = (value: number) => Math.round(value * 1000) / 1000;

/** A place on the grid; columns run on where a line crosses the date line. */
type Place = [row: number, column: number];

/**
 * Measured in steps of the grid.
 */
const leastDistance = 0.5;
const smoothingPasses = 2;

/** Drops places that nearly coincide, where a line would have corners, and rounds off what the grid leaves of them. */
function smoothLine(line: Place[]): Place[] {
  const last = line.length - 1;
  const way = line[last]![1] - line[0]![1];
  // Whole turns round the world between the two ends: 0 for a ring, 256 for a line that runs from
  // column 3 to 259. Both count as closed, if they end in the row where they began.
  const turn = Math.round(way / columns) * columns;
  const isClosed = line[last]![0] === line[0]![0] && Math.abs(way - turn) < 1e-6;
  let kept = line[0]!;
  // Both ends survive whatever their distance. A place between them must lie over half a step from
  // the last one kept and from the end.
  let places = line.filter((place, i) => {
    const isKept =
      i === 0 ||
      i === last ||
      (Math.hypot(place[0] - kept[0], place[1] - kept[1]) > leastDistance &&
        Math.hypot(place[0] - line[last]![0], place[1] - line[last]![1]) > leastDistance);
    if (isKept) kept = place;
    return isKept;
  });
  for (let pass = 0; pass < smoothingPasses; pass++) {
    const end = places.length - 1;
    const getNeighbour = (i: number): Place | undefined => {
      if (i >= 0 && i <= end) return places[i];
      // In a closed line the last place repeats the first, so the neighbour across the seam is the
      // second or the last but one, moved by the turn. First and last are thus smoothed alike and
      // still meet.
      const [row, column] = places[i < 0 ? end - 1 : 1]!;
      return isClosed ? [row, column + (i < 0 ? -turn : turn)] : undefined;
    };
    // `places` is replaced only after the whole pass, so every neighbour read here is from the
    // pass before.
    places = places.map((place, i) => {
      const before = getNeighbour(i - 1);
      const after = getNeighbour(i + 1);
      // Ends of an open line stay put, so it still reaches the edge of the map or data.
      if (!before || !after) return place;
      // Weights of 1, 2 and 1: rows 10, 11 and 10 turn the middle one into 10.5.
      return [(before[0] + 2 * place[0] + after[0]) / 4, (before[1] + 2 * place[1] + after[1]) / 4];
    });
  }
  return places;
}

/**
 * Lines of one value through a field that goes round the world. Each line runs through edges of the grid; an edge
 * between two points of a row has the number of its first point, one between two rows lies `rows * columns` higher.
 */
function traceLines(field: Float32Array, value: number): number[][] {
  // Row 2, column 5 has 517 for its edge to the east and 65,792 + 517 = 66,309 for its edge to the
  // south.
  const upright = rows * columns;
  const neighbours = new Map<number, number[]>();
  // Links are stored both ways, so a line can be followed from either end. An edge borders at most
  // two cells and therefore has at most two links.
  const join = (a: number, b: number) => {
    for (const [from, to] of [
      [a, b],
      [b, a],
    ] as const) {
      const known = neighbours.get(from);
      if (known) known.push(to);
      else neighbours.set(from, [to]);
    }
  };
  for (let row = 0; row < rows - 1; row++) {
    for (let column = 0; column < columns; column++) {
      const east = (column + 1) % columns;
      const top = row * columns;
      const [a, b] = [field[top + column]!, field[top + east]!];
      const [c, d] = [field[top + columns + east]!, field[top + columns + column]!];
      // One NaN corner makes the sum NaN. Such cells are skipped, and lines end at the border of
      // the data.
      if (Number.isNaN(a + b + c + d)) continue;
      // Bits run clockwise from the north-west corner: 8, 4, 2, 1. Opposite patterns such as 7 and
      // 8 share a line, as it parts the same corners. With all four on one side nothing crosses.
      const corners = (a > value ? 8 : 0) | (b > value ? 4 : 0) | (c > value ? 2 : 0) | (d > value ? 1 : 0);
      if (corners === 0 || corners === 15) continue;
      const north = top + column;
      const south = north + columns;
      const west = upright + north;
      const right = upright + top + east;
      // Decides the two patterns with high corners on one diagonal. If the mean lies above the
      // value, the high corners are connected and the lines cut off the low ones; otherwise the
      // reverse.
      const middle = (a + b + c + d) / 4 > value;
      switch (corners) {
        case 1:
        case 14:
          join(west, south);
          break;
        case 2:
        case 13:
          join(south, right);
          break;
        case 3:
        case 12:
          join(west, right);
          break;
        case 4:
        case 11:
          join(north, right);
          break;
        case 6:
        case 9:
          join(north, south);
          break;
        case 7:
        case 8:
          join(west, north);
          break;
        case 5:
          if (middle) {
            join(west, north);
            join(south, right);
          } else {
            join(west, south);
            join(north, right);
          }
          break;
        case 10:
          if (middle) {
            join(west, south);
            join(north, right);
          } else {
            join(west, north);
            join(south, right);
          }
          break;
      }
    }
  }

  const locate = (edge: number): [row: number, column: number] => {
    const first = edge % upright;
    const row = Math.floor(first / columns);
    const column = first % columns;
    const isUpright = edge >= upright;
    const from = field[first]!;
    const to = field[isUpright ? first + columns : row * columns + ((column + 1) % columns)]!;
    // Linear interpolation along the edge: a value of 100,000 between 99,900 and 100,300 lies at
    // 0.25 of the way.
    const share = (value - from) / (to - from || 1);
    return isUpright ? [row + share, column] : [row, column + share];
  };

  const lines: number[][] = [];
  const follow = (start: number) => {
    const line: Place[] = [];
    const add = (edge: number) => {
      const [row, column] = locate(edge);
      const previous = line.at(-1)?.[1] ?? column;
      // Moves the column by whole turns until it is nearest to the previous one. After 255.6 a
      // column of 0.2 becomes 256.2, so the line does not jump back across the map.
      line.push([row, column + Math.round((previous - column) / columns) * columns]);
    };
    for (let edge: number | undefined = start; edge !== undefined;) {
      add(edge);
      const next: number | undefined = neighbours.get(edge)?.pop();
      if (next === undefined) break;
      const back = neighbours.get(next)!;
      // `pop` removed the link forwards, this removes the same link backwards. Without it the walk
      // could turn round. A ring ends on its starting edge, whose links are used up by then.
      back.splice(back.indexOf(edge), 1);
      edge = next;
    }
    // Drops scraps of up to four places. The smallest ring, around one grid point, has five, as
    // its first is repeated.
    if (line.length <= 4) return;
    const places = smoothLine(line);
    lines.push(
      places.flatMap(([row, column]) => [toLatitude(row / (rows - 1)), toLongitude(column)].map(round)),
    );
  };
  // Lines that end at the edge of the map or of the data first, then the closed ones.
  for (const [edge, joined] of neighbours) if (joined.length === 1) follow(edge);
  // `follow` empties the lists as it goes, so lines already drawn are passed over. Starting with
  // this loop would cut open lines in two wherever it met them midway.
  for (const [edge, joined] of neighbours) if (joined.length) follow(edge);
  return lines;
}

/** Places where a field is lowest (`sign` 1) or highest (-1) far around. */
function findCentres(field: Float32Array, sign: 1 | -1, leastDifference: number): Centres {
  const reach = 7;
  const centres: Centres = { value: [], points: [] };
  // Keeps clear of the north and south edges, which also keeps the window below inside the grid.
  for (let row = 24; row < rows - 24; row++) {
    for (let column = 0; column < columns; column++) {
      const value = field[row * columns + column]! * sign;
      let sum = 0;
      let isCentre = !Number.isNaN(value);
      for (let down = -reach; isCentre && down <= reach; down++) {
        for (let right = -reach; right <= reach; right++) {
          const other = field[(row + down) * columns + ((column + right + columns) % columns)]! * sign;
          // Of equal values in the window, the first in reading order wins, so a flat bottom gives
          // one centre. Comparisons with NaN fail, which rules out centres close to the border of
          // the data.
          if (!(other > value || (other === value && (down > 0 || (down === 0 && right >= 0))))) {
            isCentre = false;
            break;
          }
          sum += other;
        }
      }
      // The mean of the 15 × 15 window must differ enough. A low of 99,000 with a mean of 99,300
      // differs by 300 and passes the 220 for pressure. `sign` makes highs work the same way.
      if (!isCentre || sum / (2 * reach + 1) ** 2 - value < leastDifference) continue;
      centres.value.push(Math.round(value * sign));
      centres.points.push(round(toLatitude(row / (rows - 1))), round(toLongitude(column)));
    }
  }
  return centres;
}

/** Distance between two lines and the difference that makes a centre, by the kind of lines. */
const kinds: Record<
  string,
  { file: string; step: (level: string) => number; offset: number; centre: number }
> = {
  pressure: { file: 'pressure', step: () => 400, offset: 0, centre: 220 },
  gh: { file: 'gh', step: (level) => (parseInt(level, 10) > 650 ? 40 : 80), offset: 0, centre: 30 },
  temp: { file: 'temp', step: () => 5, offset: 273.15, centre: Infinity },
  deg0: { file: 'deg0', step: () => 500, offset: 0, centre: Infinity },
};

/** The lines of a model's field at an instant, or nothing if there is no such field. */
export function drawIsolines(
  directory: string,
  refTs: number,
  ts: number,
  kind: string,
  level: string,
): Isolines | undefined {
  const model = getModel(directory);
  // Looks at own keys alone, so that a kind such as `toString` does not find an inherited member.
  const description = Object.hasOwn(kinds, kind) ? kinds[kind] : undefined;
  const file = description && getDataFile(description.file);
  const levels = file && findLevels(file, level);
  if (!model || !levels) return undefined;
  const moment = getMoment(ts, getHasteMs(model, refTs, ts));
  const field = new Float32Array(rows * columns);
  const channels: Channels = { red: 0, green: 0, blue: 0, empty: false };
  const point: Point = { air: createAir(), ground: createGround(), moment, levels };
  forEachTilePoint(
    moment,
    { z: 0, x: 0, y: 0 },
    rows,
    [0, rows],
    file.patterns ?? patternNames,
    (air, index) => {
      // The tile is sampled with as many columns as rows; its last column repeats the first and is
      // left out.
      const column = index % rows;
      if (column === columns) return;
      point.air = air;
      // Lines follow the large scale; valleys and coasts would tear them apart.
      Object.assign(point.ground, { land: 0.5, coast: 0.5, continent: 0.4, elevation: 0, dry: 0.2 });
      file.read(point, channels);
      field[Math.floor(index / rows) * columns + column] = isInArea(model, air.lat, air.lon)
        ? channels.red
        : NaN;
    },
  );

  const { step, offset, centre } = description;
  const spacing = step(level);
  // NaN fails both comparisons. If nothing but NaN is there, the limits stay infinite and the loop
  // below does not run.
  let [least, most] = [Infinity, -Infinity];
  for (const value of field) {
    if (value < least) least = value;
    if (value > most) most = value;
  }
  const isoline: Isoline[] = [];
  // Counting in whole steps keeps the values from drifting. For temperature with a least of 251 K,
  // `n` starts at -4, which is 253.15 K or -20 °C.
  for (let n = Math.ceil((least - offset) / spacing); n * spacing + offset < most; n++) {
    const value = n * spacing + offset;
    for (const points of traceLines(field, value)) {
      // Starts inside out, so the first point sets the box and later ones widen it.
      const bbox: Isoline['bbox'] = [-90, -Infinity, 90, Infinity];
      for (let i = 0; i < points.length; i += 2) {
        bbox[0] = Math.max(bbox[0], points[i]!);
        bbox[1] = Math.max(bbox[1], points[i + 1]!);
        bbox[2] = Math.min(bbox[2], points[i]!);
        bbox[3] = Math.min(bbox[3], points[i + 1]!);
      }
      isoline.push({ bbox, points, value });
    }
  }
  // Kinds with an infinite `centre` skip the search, and `low` and `high` are then this same
  // object.
  const none: Centres = { value: [], points: [] };
  return {
    isoline,
    low: Number.isFinite(centre) ? findCentres(field, 1, centre) : none,
    high: Number.isFinite(centre) ? findCentres(field, -1, centre) : none,
  };
}
