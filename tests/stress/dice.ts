import { createHash } from 'node:crypto';

/** Chance that repeats itself. What one name yields does not depend on what was asked under another. */
export class Dice {
  private throws = 0;

  constructor(private readonly name: string) {}

  for(name: string | number): Dice {
    return new Dice(`${this.name}/${name}`);
  }

  /** From 0 up to 1. */
  next(): number {
    return createHash('md5').update(`${this.name}#${this.throws++}`).digest().readUInt32BE() / 2 ** 32;
  }

  pick<Item>(items: readonly Item[]): Item {
    return items[Math.floor(this.next() * items.length)]!;
  }

  /** One of the names, each as often as its share of 1 tells. */
  pickByShare<Name extends string>(shares: Record<Name, number>): Name {
    let rest = this.next();
    const names = Object.keys(shares) as Name[];
    return names.find((name) => (rest -= shares[name]) < 0) ?? names.at(-1)!;
  }

  /** Whether each name comes up when these steps begin with `pickByShare`. */
  bringsAll(shares: Record<string, number>, steps: number): boolean {
    const picked = Array.from({ length: steps }, (_, index) => this.for(index + 1).pickByShare(shares));
    return new Set(picked).size === Object.keys(shares).length;
  }

  /** One item more or less leaves the order of the others as it is. */
  shuffle<Item>(items: readonly Item[], getName: (item: Item) => string): Item[] {
    return items
      .map((item) => ({ item, rank: this.for(getName(item)).next() }))
      .sort((a, b) => a.rank - b.rank)
      .map(({ item }) => item);
  }
}
