import { accumulateRows, accumulations } from '../products/accumulations';
import { createAir, forEachTilePoint, type RowRange } from '../atmosphere/air';
import { codeRange, findLevels, getDataFile, type Channels, type Point } from './dataFiles';
import { encodeDataTile, fitRange, gridSize, toByte, type ChannelRange, type DataGrid } from './dataTile';
import { createGround, readGrounds, unpackGround, type PackedGrounds } from '../ground';
import { getTerrain, sampleRasterRow } from '../terrain';
import { toLatitude } from '../mercator';
import { getHasteMs, getModel, isInArea, type Model } from '../models';
import { getMoment } from '../moment';
import { patternNames } from '../atmosphere/patterns';

export interface TileRequest {
  directory: string;
  /** Reference time of the model run. */
  refTs: number;
  ts: number;
  file: string;
  /** A level such as `850h`, or a range such as `850h-300h`. */
  level: string;
  /** Length of the accumulation from `ts` on; 0 for instant values. */
  accumulatedHours: number;
  /** The channel that marks points without data. */
  marks: 'alpha' | 'blue';
  z: number;
  x: number;
  y: number;
}

const grounds = new Map<string, PackedGrounds>();
const keptGrounds = 12;
const edge = Float64Array.from({ length: gridSize }, (_, i) => i / (gridSize - 1));

type TilePlace = Pick<TileRequest, 'z' | 'x' | 'y'>;
const readLongitudes = ({ z, x }: TilePlace) => edge.map((share) => ((x + share) / 2 ** z) * 360 - 180);
const readLatitudes = ({ z, y }: TilePlace) => edge.map((share) => toLatitude((y + share) / 2 ** z));

/** The ground under each point of a tile; it never changes, so recent ones are kept. */
function getGrounds(tile: TilePlace): PackedGrounds {
  const key = `${tile.z}/${tile.x}/${tile.y}`;
  let values = grounds.get(key);
  if (values) grounds.delete(key);
  else values = readGrounds(readLatitudes(tile), readLongitudes(tile));
  grounds.set(key, values);
  if (grounds.size > keptGrounds) grounds.delete(grounds.keys().next().value!);
  return values;
}

/**
 * Points of some rows with nothing but land, or nothing but sea, around them. The masks of land and sea hide the rest of
 * what lies on the other side; values run on a little, so that none is missing at the coast.
 */
function findFarPoints(tile: TilePlace, [first, end]: RowRange, from: 'sea' | 'land'): Uint8Array {
  const { land } = getTerrain();
  const longitudes = readLongitudes(tile);
  const reach = Math.max(0.2, 360 / 2 ** tile.z / (gridSize - 1));
  const far = new Uint8Array((end - first) * gridSize).fill(1);
  const shares = new Float64Array(gridSize);
  for (const [row, lat] of readLatitudes(tile).slice(first, end).entries()) {
    for (const north of [-reach, 0, reach]) {
      for (const east of [-reach, 0, reach]) {
        sampleRasterRow(land, lat + north, longitudes, east, shares);
        for (let i = 0; i < gridSize; i++)
          if (from === 'sea' ? shares[i]! < 254 : shares[i]! > 1) far[row * gridSize + i] = 0;
      }
    }
  }
  return far;
}

const unused: ChannelRange = [0, 1];

/** Points of a tile outside a model's area. */
function findOutside(model: Model, { z, x, y }: TilePlace): Uint8Array | undefined {
  if (!model.area) return undefined;
  const outside = new Uint8Array(gridSize * gridSize);
  for (let i = 0; i < outside.length; i++) {
    const north = (y + Math.floor(i / gridSize) / (gridSize - 1)) / 2 ** z;
    const lon = ((x + (i % gridSize) / (gridSize - 1)) / 2 ** z) * 360 - 180;
    if (!isInArea(model, toLatitude(north), lon)) outside[i] = 1;
  }
  return outside;
}

/** The values of a tile's channels, and the points that have none. Threads can fill it together. */
export interface TileFields {
  values: [Float32Array, Float32Array, Float32Array];
  empty: Uint8Array;
}

const pointCount = gridSize * gridSize;
const createField = () => new Float32Array(new SharedArrayBuffer(pointCount * 4));
export const createTileFields = (): TileFields => ({
  values: [createField(), createField(), createField()],
  empty: new Uint8Array(new SharedArrayBuffer(pointCount)),
});

/** Works out some rows of a tile; there may be no such file or level. */
export function readTileRows(
  { directory, refTs, ts, file: name, level, accumulatedHours: hours, ...tile }: TileRequest,
  { values, empty }: TileFields,
  rows: RowRange,
): void {
  const model = getModel(directory);
  if (model && hours > 0) {
    const accumulation = accumulations.get(name);
    if (accumulation) accumulateRows(accumulation, { model, refTs, ts, hours }, tile, rows, values[0]);
    return;
  }
  const file = getDataFile(name);
  const levels = file && findLevels(file, level);
  if (!model || !levels) return;
  const grounds = getGrounds(tile);
  const ground = createGround();
  const moment = getMoment(ts, getHasteMs(model, refTs, ts));
  const channels: Channels = { red: 0, green: 0, blue: 0, empty: false };
  const point: Point = { air: createAir(), ground, moment, levels };
  const far = file.only && findFarPoints(tile, rows, file.only);
  const start = rows[0] * gridSize;
  forEachTilePoint(moment, tile, gridSize, rows, file.patterns ?? patternNames, (air, i) => {
    const index = start + i;
    unpackGround(grounds, index, ground);
    if (far?.[i]) {
      empty[index] = 1;
      return;
    }
    point.air = air;
    channels.empty = false;
    file.read(point, channels);
    values[0][index] = channels.red;
    values[1][index] = channels.green;
    values[2][index] = channels.blue;
    if (channels.empty) empty[index] = 1;
  });
}

/** Draws a data tile, or nothing when there is no such field. `readFields` are those that others have worked out. */
export function drawDataTile(request: TileRequest, readFields?: TileFields): Promise<Buffer> | undefined {
  const { directory, file: name, level, accumulatedHours, marks, ...tile } = request;
  const model = getModel(directory);
  if (!model) return undefined;
  const outside = findOutside(model, tile);
  const size = pointCount;
  const fields = readFields ?? createTileFields();
  const { values, empty } = fields;
  const file = accumulatedHours > 0 ? accumulations.get(name) : getDataFile(name);
  const levels = file && findLevels(file, level);
  if (!levels) return undefined;
  const declared = [file.red, file.green ?? unused, file.blue ?? unused];
  if (!readFields) readTileRows(request, fields, [0, gridSize]);

  const bytes = new Uint8Array(size * 4).fill(255);
  let empties = 0;
  for (let i = 0; i < size; i++) {
    if (outside?.[i]) empty[i] = 1;
    empties += empty[i]!;
  }
  const ranges = declared.map((range, channel): ChannelRange => {
    const field = values[channel]!;
    if (range === unused) {
      for (let i = 0; i < size; i++) bytes[i * 4 + channel] = 0;
      return unused;
    }
    let least = Infinity;
    let most = -Infinity;
    for (let i = 0; i < size; i++) {
      if (empty[i]) continue;
      const value = field[i]!;
      if (value < least) least = value;
      if (value > most) most = value;
    }
    const fitted =
      range === codeRange ? range : fitRange(range, Math.max(least, range[0]), Math.min(most, range[1]));
    for (let i = 0; i < size; i++) bytes[i * 4 + channel] = toByte(field[i]!, fitted);
    return fitted;
  }) as DataGrid['ranges'];
  if (empties) {
    const marked = marks === 'alpha' ? [0, 0, 0, 0] : [0, 0, 255, 255];
    for (let i = 0; i < size; i++) if (empty[i]) bytes.set(marked, i * 4);
  }
  return encodeDataTile({ bytes, transparent: marks === 'alpha' && empties > 0, ranges });
}
