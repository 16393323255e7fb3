import { getChildCoords, tilesOverlap } from '@tessera';
import type { TileCoords } from '../weather/TilePreprocessor';

/** The parts of a tile that none of the known ones covers, as tiles. */
export function findGaps(tile: TileCoords, known: readonly TileCoords[]): TileCoords[] {
  const beside = known.filter((other) => tilesOverlap(tile, other));
  if (!beside.length) return [tile];
  if (beside.some(({ z }) => z <= tile.z)) return [];
  return [0, 1, 2, 3].flatMap((slot) => findGaps(getChildCoords(tile, slot), beside));
}
