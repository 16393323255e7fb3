/** A tile of level z; `x` outside 0 to 2^z − 1 names the same tile in another copy of the world. */
export interface TileCoords {
  x: number;
  y: number;
  z: number;
}

export interface KeyedTileCoords extends TileCoords {
  key: string;
}

/** Edges included. */
export interface TileRectangle {
  min: { x: number; y: number };
  max: { x: number; y: number };
}

/** Slots: north-west, north-east, south-west, south-east. */
export type TileChildren<Node> = [Node | null, Node | null, Node | null, Node | null];

export function getChildCoords({ x, y, z }: TileCoords, slot: number): TileCoords {
  return { x: 2 * x + (slot % 2), y: 2 * y + (slot >> 1), z: z + 1 };
}

/** The slot below its ancestor of the given level in which a canonical tile lies. */
export function getSlotBelow(level: number, { x, y, z }: TileCoords): number {
  const shift = z - level - 1;
  return ((x >> shift) & 1) + 2 * ((y >> shift) & 1);
}

export function getCoordsKey({ x, y, z }: TileCoords): string {
  return `${x}_${y}_${z}`;
}

export function parseCoordsKey(key: string): KeyedTileCoords {
  const [x, y, z] = key.split('_').map(Number) as [number, number, number];
  return { x, y, z, key };
}

/** Whether one of two tiles holds the other. */
export function tilesOverlap(a: TileCoords, b: TileCoords): boolean {
  const [coarse, fine] = a.z < b.z ? [a, b] : [b, a];
  const shift = fine.z - coarse.z;
  return fine.x >> shift === coarse.x && fine.y >> shift === coarse.y;
}

/** The same tile in the one canonical world. */
export function wrappedCoords({ x, y, z }: TileCoords): TileCoords {
  const columns = 2 ** z;
  return { x: ((x % columns) + columns) % columns, y, z };
}

export function getWorldCopy({ x, z }: TileCoords): number {
  return Math.floor(x / 2 ** z);
}

export function withKey(coords: TileCoords): KeyedTileCoords {
  const { x, y, z } = coords;
  return { x, y, z, key: getCoordsKey(coords) };
}

/** The canonical tile moved into a copy of the world. */
export function moveToWorldCopy({ x, y, z }: TileCoords, copy: number): KeyedTileCoords {
  return withKey({ x: x + 2 ** z * copy, y, z });
}

/** Coarser tiles first, so that finer ones are drawn over them; then by row and column. */
export function compareTileCoords(a: TileCoords, b: TileCoords): number {
  return a.z - b.z || a.y - b.y || a.x - b.x;
}
