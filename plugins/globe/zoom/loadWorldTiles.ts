import type { TileCoords } from './tileCoords';

/** Enough to be quick, and few enough that the weather's requests get in between. */
const atOnce = 12;

/** Loads all tiles of a zoom, and gives the results row by row. It begins no more of them once it is aborted. */
export async function loadWorldTiles<Result>(
  z: number,
  signal: AbortSignal,
  load: (tile: TileCoords) => Promise<Result>,
): Promise<Result[]> {
  const results: Result[] = [];
  let next = 0;
  const work = async () => {
    while (next < 4 ** z && !signal.aborted) {
      const index = next++;
      results[index] = await load({ z, x: index % 2 ** z, y: index >> z });
    }
  };
  await Promise.all(Array.from({ length: atOnce }, work));
  return results;
}
