/** A tile of the Mercator map; row 0 is in the north. */
export interface TileCoords {
  z: number;
  x: number;
  y: number;
}

/** West, north, east and south edge, in widths of the world. East is below west where they run across 180°. */
export type Bounds = [x0: number, y0: number, x1: number, y1: number];

export const getTileKey = ({ z, x, y }: TileCoords): string => `${z}/${x}/${y}`;

export const getTileBounds = ({ z, x, y }: TileCoords): Bounds =>
  [x, y, x + 1, y + 1].map((edge) => edge / 2 ** z) as Bounds;

/** The tile itself and those that hold it, up to the whole world. */
export const getAncestry = ({ z, x, y }: TileCoords): TileCoords[] =>
  Array.from({ length: z + 1 }, (_, up) => ({ z: z - up, x: x >> up, y: y >> up }));

/** The smallest bounds that hold these tiles, which are of one zoom. */
export function getCoveredBounds(tiles: readonly TileCoords[]): Bounds {
  if (!tiles.length) return [0, 0, 1, 1];
  const count = 2 ** tiles[0]!.z;
  const rows = tiles.map(({ y }) => y);
  const columns = [...new Set(tiles.map(({ x }) => x))].sort((a, b) => a - b);
  // They begin after the widest gap around the Earth.
  const gaps = columns.map((column, index) => (column - columns.at(index - 1)! + count - 1) % count);
  const first = gaps.indexOf(Math.max(...gaps));
  const edges = [columns[first]!, Math.min(...rows), columns.at(first - 1)! + 1, Math.max(...rows) + 1];
  return edges.map((edge) => edge / count) as Bounds;
}

/** All tiles of a zoom, row by row from the north-west. */
export const listWorldTiles = (z: number): TileCoords[] =>
  Array.from({ length: 4 ** z }, (_, index) => ({ z, x: index % 2 ** z, y: index >> z }));
