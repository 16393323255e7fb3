/*
 * Turns a request for a tile into an encoded image with three bytes per point. The file's reader
 * runs once for each point, with the air that `forEachTilePoint` hands over and the ground
 * unpacked from a cache shared by all requests; its values become bytes by the same ranges that go
 * to the encoder.
 */
import { forEachTilePoint } from './air';
import { dataFiles, type Channels } from './dataFiles';
import { encodeDataTile, gridSize, toByte, type ChannelRange, type DataGrid } from './dataTile';
import { readGround, type Ground } from './ground';
import { getLevel } from './levels';
import { getMoment } from './moment';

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
  z: number;
  x: number;
  y: number;
}

/**
 * The order is the layout of the packed values: `fillGround` reads them by fixed offsets, so a
 * change here needs one there too.
 */
const groundFields = [
  'elevation',
  'land',
  'coast',
  'continent',
  'dry',
  'seaAnomaly',
  'slopeEast',
  'slopeNorth',
  'coastEast',
  'coastNorth',
] as const satisfies (keyof Ground)[];
const grounds = new Map<string, Float32Array>();
const keptGrounds = 40;

/** The ground under each point of a tile; it never changes, so recent ones are kept. */
function getGrounds(tile: { z: number; x: number; y: number }): Float32Array {
  const key = `${tile.z}/${tile.x}/${tile.y}`;
  let values = grounds.get(key);
  // A map keeps the order of insertion, so taking a hit out and setting it again below makes it
  // the newest; the first key is then the one unused for longest.
  if (values) grounds.delete(key);
  else {
    values = new Float32Array(gridSize * gridSize * groundFields.length);
    for (let i = 0; i < gridSize * gridSize; i++) {
      // Dividing by `gridSize - 1` puts the outer points right on the tile's edges, so
      // neighbouring tiles share them.
      const x = (tile.x + (i % gridSize) / (gridSize - 1)) / 2 ** tile.z;
      const y = (tile.y + Math.floor(i / gridSize) / (gridSize - 1)) / 2 ** tile.z;
      const lat = (Math.atan(Math.sinh(Math.PI * (1 - 2 * y))) * 180) / Math.PI;
      const lon = x * 360 - 180;
      // The last column of tile 0/0/0 has x = 1, which gives 180 and is read as -180.
      const ground = readGround(lat, lon >= 180 ? lon - 360 : lon);
      groundFields.forEach((field, n) => (values![i * groundFields.length + n] = ground[field]));
    }
  }
  grounds.set(key, values);
  if (grounds.size > keptGrounds) grounds.delete(grounds.keys().next().value!);
  return values;
}

function fillGround(ground: Ground, values: Float32Array, at: number) {
  ground.elevation = values[at]!;
  ground.land = values[at + 1]!;
  ground.coast = values[at + 2]!;
  ground.continent = values[at + 3]!;
  ground.dry = values[at + 4]!;
  ground.seaAnomaly = values[at + 5]!;
  ground.slopeEast = values[at + 6]!;
  ground.slopeNorth = values[at + 7]!;
  ground.coastEast = values[at + 8]!;
  ground.coastNorth = values[at + 9]!;
}

const unit: ChannelRange = [0, 1];

/** Draws a data tile, or nothing when there is no such field. */
export function drawDataTile({ file, level, ts, z, x, y }: TileRequest): Promise<Buffer> | undefined {
  // `hasOwn` keeps a name such as `toString` from finding what objects inherit.
  const dataFile = Object.hasOwn(dataFiles, file) ? dataFiles[file] : undefined;
  const levelData = getLevel(level);
  if (!dataFile || !levelData) return undefined;
  const ranges: DataGrid['ranges'] = [
    dataFile.ranges[0],
    dataFile.ranges[1] ?? unit,
    dataFile.ranges[2] ?? unit,
  ];
  const [red, green, blue] = ranges;
  const moment = getMoment(ts);
  const values = getGrounds({ z, x, y });
  const ground = readGround(0, 0);
  const bytes = new Uint8Array(gridSize * gridSize * 3);
  // One object serves all points, so channels that a reader doesn't write stay 0.
  const channels: Channels = { red: 0, green: 0, blue: 0, empty: false };
  forEachTilePoint(ts, { z, x, y }, gridSize, (air, index) => {
    // The index has to count points row by row from the north-west, as `getGrounds` packs them.
    fillGround(ground, values, index * groundFields.length);
    dataFile.read(air, ground, moment, levelData, channels);
    const at = index * 3;
    bytes[at] = toByte(channels.red, red);
    bytes[at + 1] = toByte(channels.green, green);
    bytes[at + 2] = toByte(channels.blue, blue);
  });
  return encodeDataTile({ bytes, transparent: false, ranges });
}
