/** Keeps the newest pictures, and lets requests for one that is being drawn wait for it instead of drawing it again. */
export function createTileStore(mostBytes: number) {
  const tiles = new Map<string, Promise<Buffer>>();
  const sizes = new Map<string, number>();
  let bytes = 0;

  function drop(key: string) {
    tiles.delete(key);
    bytes -= sizes.get(key) ?? 0;
    sizes.delete(key);
  }

  return function getTile(key: string, draw: () => Promise<Buffer>): Promise<Buffer> {
    const known = tiles.get(key);
    if (known) {
      tiles.delete(key);
      tiles.set(key, known);
      return known;
    }
    const tile = draw();
    tiles.set(key, tile);
    tile.then(
      ({ length }) => {
        sizes.set(key, length);
        bytes += length;
        for (const oldest of tiles.keys()) {
          if (bytes <= mostBytes) break;
          drop(oldest);
        }
      },
      () => drop(key),
    );
    return tile;
  };
}
