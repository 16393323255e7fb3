export type Side = 'left' | 'right';

const gapMs = 3_600_000;

/**
 * The new order keys, by position, that put the tile at `from` beside the one at `target`. That is one key, unless
 * there is no number left between the neighbours: then all are numbered anew.
 */
export function reorderTiles(keys: number[], from: number, target: number, side: Side): Map<number, number> {
  const slot = side === 'left' ? target : target + 1;
  if (slot === from || slot === from + 1) return new Map();
  const [before, after] = [keys[slot - 1], keys[slot]];
  const key =
    before === undefined ? after! - gapMs : after === undefined ? before + gapMs : (before + after) / 2;
  // A key of 0 would unpin the tile.
  if (key !== before && key !== after && key !== 0) return new Map([[from, key]]);

  const order = [...keys.keys()].filter((position) => position !== from);
  order.splice(slot > from ? slot - 1 : slot, 0, from);
  return new Map(order.map((position, rank) => [position, Math.abs(keys[0]!) + rank * gapMs]));
}
