import { utils } from '@kovraCore';
import type { ReadonlyMat4 } from 'gl-matrix';
import { angleToPiPi } from '../control/GlobeMath';
import { getTileBounds, type TileCoords } from './tileCoords';

export const TileVisibility = { outside: 0, partly: 1, inside: 2 } as const;

type Vector = readonly [number, number, number];
type Patch = readonly [west: number, north: number, east: number, south: number];

/** The largest product of a vector with any point of a patch of the sphere, whose edges are in radians. */
function findLargestProduct([x, y, z]: Vector, [west, north, east, south]: Patch): number {
  const lonAway = Math.abs(angleToPiPi(Math.atan2(y, x) - (west + east) / 2)) - (east - west) / 2;
  const level = Math.hypot(x, y) * Math.cos(Math.max(0, lonAway));
  const best = utils.clamp(Math.atan2(z, level), south, north);
  return Math.max(...[south, best, north].map((lat) => level * Math.cos(lat) + z * Math.sin(lat)));
}

/** What a camera without perspective sees of the globe: a box, which ends at the globe's centre. */
export class ViewFrustum {
  /** Points of the globe are within a side while their product with its normal is at most its limit. */
  private readonly sides: { normal: Vector; limit: number }[];

  constructor(matMVP: ReadonlyMat4) {
    const getSide = (row: number, sign: number) => ({
      normal: [sign * matMVP[row]!, sign * matMVP[row + 4]!, sign * matMVP[row + 8]!] as const,
      limit: 1 - sign * matMVP[row + 12]!,
    });
    this.sides = [getSide(0, 1), getSide(0, -1), getSide(1, 1), getSide(1, -1), getSide(2, 1)];
  }

  /** Minds the whole of the tile, not only its corners. */
  isTileInside(tile: TileCoords): (typeof TileVisibility)[keyof typeof TileVisibility] {
    const [x0, y0, x1, y1] = getTileBounds(tile);
    const { unitXToLonRad, unitYToLatRad } = utils;
    const patch: Patch = [unitXToLonRad(x0), unitYToLatRad(y0), unitXToLonRad(x1), unitYToLatRad(y1)];
    let isWhole = true;
    for (const { normal, limit } of this.sides) {
      const least = -findLargestProduct([-normal[0], -normal[1], -normal[2]], patch);
      if (least > limit) return TileVisibility.outside;
      isWhole &&= findLargestProduct(normal, patch) <= limit;
    }
    return isWhole ? TileVisibility.inside : TileVisibility.partly;
  }

  /** The tiles in view, each as fine as `getZoom` wants it at the tile's edge nearest to the equator. */
  findTiles(getZoom: (y: number) => number): TileCoords[] {
    const visit = (tile: TileCoords, isInside: boolean): TileCoords[] => {
      const visibility = isInside ? TileVisibility.inside : this.isTileInside(tile);
      if (visibility === TileVisibility.outside) return [];
      const { z, x, y } = tile;
      if (Math.floor(getZoom(utils.clamp(0.5, y / 2 ** z, (y + 1) / 2 ** z))) <= z) return [tile];
      return [0, 1, 2, 3].flatMap((child) =>
        visit(
          { z: z + 1, x: 2 * x + (child & 1), y: 2 * y + (child >> 1) },
          visibility === TileVisibility.inside,
        ),
      );
    };
    return visit({ z: 0, x: 0, y: 0 }, false);
  }
}
