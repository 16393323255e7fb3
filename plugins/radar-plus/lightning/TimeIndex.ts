/** Times that differ by less may mean the same strike. */
export const sameTimeMs = 150;

const toSlot = (ts: number) => Math.floor(ts / sameTimeMs);

/** Finds what has nearly the same time without looking at all the rest. */
export class TimeIndex<Item> {
  private readonly slots = new Map<number, Item[]>();

  add(ts: number, item: Item): void {
    const slot = this.slots.get(toSlot(ts));
    if (slot) slot.push(item);
    else this.slots.set(toSlot(ts), [item]);
  }

  /** Asks about each item that may be less than `sameTimeMs` away, and about a few more. */
  hasNear(ts: number, isMeant: (item: Item) => boolean): boolean {
    return [-1, 0, 1].some((step) => this.slots.get(toSlot(ts) + step)?.some(isMeant));
  }
}
