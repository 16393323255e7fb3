import { encodeDataTile, gridSize, toByte, type DataGrid } from './dataTile';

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

const dayMs = 86_400_000;

/** Draws a data tile, or nothing when there is no such field. */
export function drawDataTile({ file, ts, z, x, y }: TileRequest): Promise<Buffer> | undefined {
  const wind = file === 'wind';
  if (!wind && file !== 'temp') return undefined;
  const ranges: DataGrid['ranges'] = wind
    ? [
        [-40, 40],
        [-40, 40],
        [0, 1],
      ]
    : [
        [220, 320],
        [0, 1],
        [0, 1],
      ];
  const bytes = new Uint8Array(gridSize * gridSize * 3);
  const day = ts / dayMs;
  for (let row = 0; row < gridSize; row++) {
    const mercator = Math.PI * (1 - (2 * (y + row / 256)) / 2 ** z);
    const lat = Math.atan(Math.sinh(mercator));
    for (let column = 0; column < gridSize; column++) {
      const lon = 2 * Math.PI * ((x + column / 256) / 2 ** z - 0.5);
      const wave = Math.sin(5 * lon - day * 0.9 + 2 * Math.sin(3 * lat)) * Math.cos(lat);
      const i = (row * gridSize + column) * 3;
      if (wind) {
        const east = -8 * Math.cos(3 * lat) + 14 * Math.sin(2 * Math.abs(lat)) ** 2 * (1 + wave);
        bytes[i] = toByte(east, ranges[0]);
        bytes[i + 1] = toByte(
          15 * Math.cos(5 * lon - day * 0.9 + 2 * Math.sin(3 * lat)) * Math.sin(2 * lat),
          ranges[1],
        );
      } else bytes[i] = toByte(302 - 45 * Math.sin(lat) ** 2 + 6 * wave, ranges[0]);
    }
  }
  return encodeDataTile({ bytes, transparent: false, ranges });
}
