export interface Tile {
  x: number;
  y: number;
  z: number;
}

/** A rectangle on the square world map, whose side is 1 and whose y grows southwards; x runs on into its copies. */
export interface Area {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export interface View extends Area {
  zoomEngine: number;
}

/** Columns and rows of tiles, the last ones included; columns run on into the copies of the world. */
export interface TileBounds extends Area {
  z: number;
}

export type ZoomSpecification = { minZoom: number; maxZoom: number } | { zooms: readonly number[] };

/** The zoom at which tiles come nearest to covering `tileSize` pixels; of a list, the deepest that covers more. */
export function resolveTileZoom(zooms: ZoomSpecification, zoomEngine: number, tileSize = 512): number {
  const ideal = zoomEngine + Math.log2(512 / tileSize);
  if (!('zooms' in zooms)) return Math.round(Math.max(Math.min(ideal, zooms.maxZoom), zooms.minZoom));
  return Math.max(Math.min(...zooms.zooms), ...zooms.zooms.filter((zoom) => zoom <= ideal));
}

/** `keepBuffer` is a margin in tiles. */
export function getVisibleTileBounds(view: Area, z: number, keepBuffer = 0): TileBounds {
  const count = 2 ** z;
  const toRow = (place: number) => Math.min(Math.max(Math.floor(place), 0), count - 1);
  return {
    z,
    left: Math.floor(view.left * count - keepBuffer),
    top: toRow(view.top * count - keepBuffer),
    right: Math.floor(view.right * count + keepBuffer),
    bottom: toRow(view.bottom * count + keepBuffer),
  };
}

export const sameArea = (a: Area, b: Area): boolean =>
  a.left === b.left && a.top === b.top && a.right === b.right && a.bottom === b.bottom;

export const containsArea = (outer: Area, inner: Area): boolean =>
  inner.left >= outer.left &&
  inner.top >= outer.top &&
  inner.right <= outer.right &&
  inner.bottom <= outer.bottom;

export const sameTileBounds = (a: TileBounds | undefined, b: TileBounds | undefined): boolean =>
  a !== undefined && a.z === b?.z && sameArea(a, b);

export const getAreaOfTiles = ({ z, left, top, right, bottom }: TileBounds): Area => ({
  left: left / 2 ** z,
  top: top / 2 ** z,
  right: (right + 1) / 2 ** z,
  bottom: (bottom + 1) / 2 ** z,
});

export const getAreaOfTile = ({ z, x, y }: Tile): Area =>
  getAreaOfTiles({ z, left: x, top: y, right: x, bottom: y });

/** Whether a tile holds a point of the world map, or of one of its copies. */
export const isInTile = ({ z, x, y }: Tile, pointX: number, pointY: number): boolean =>
  Math.floor((pointX - Math.floor(pointX)) * 2 ** z) === x && Math.floor(pointY * 2 ** z) === y;

export interface Cell {
  /** The tile as the server knows it. */
  tile: Tile;
  key: string;
  /** Its place, counted from the south-west. */
  column: number;
  row: number;
}

/** The tiles of some bounds, those in the middle first. */
export function listCells({ z, left, top, right, bottom }: TileBounds): Cell[] {
  const count = 2 ** z;
  const cells: Cell[] = [];
  for (let y = top; y <= bottom; y++) {
    for (let column = 0; column <= right - left; column++) {
      const x = (((left + column) % count) + count) % count;
      cells.push({ tile: { x, y, z }, key: `${z}/${x}/${y}`, column, row: bottom - y });
    }
  }
  const getDistance = ({ column, row }: Cell) =>
    Math.hypot(2 * column - right + left, 2 * row - bottom + top);
  return cells.sort((a, b) => getDistance(a) - getDistance(b));
}

export type UvTransform = [scaleX: number, scaleY: number, offsetX: number, offsetY: number];

/**
 * From the texture coordinates of one area to those of another, in the nearest copy of the world. Both begin in the
 * south-west. Without another, all lies beside it.
 */
export function getUvTransform(from: Area, to: Area | undefined): UvTransform {
  if (!to) return [0, 0, -1, -1];
  const [width, height] = [to.right - to.left, to.bottom - to.top];
  const turns = Math.round((from.left + from.right - to.left - to.right) / 2);
  return [
    (from.right - from.left) / width,
    (from.bottom - from.top) / height,
    (from.left - turns - to.left) / width,
    (to.bottom - from.bottom) / height,
  ];
}

/** From the view to coordinates that stick to the ground and grow by 1 for about every 512 pixels. */
export function getPatternTransform(view: View): UvTransform {
  const z = Math.round(view.zoomEngine);
  const [x, y] = [Math.floor(view.left * 2 ** z), Math.floor(view.bottom * 2 ** z)];
  return getUvTransform(view, getAreaOfTile({ z, x, y }));
}

/** The copies of the world in an area, as the x at which each begins. */
export const listWorldCopies = ({ left, right }: Area): number[] =>
  Array.from({ length: Math.floor(right) - Math.floor(left) + 1 }, (_, i) => Math.floor(left) + i);
