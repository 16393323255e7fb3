import { expect } from 'vitest';

export interface AccountState {
  settings: Record<string, unknown>;
  pinned: string[];
  favourites: Record<string, unknown>[];
}

interface Favourite {
  /** Values that each field may have: a change that failed may have arrived all the same. */
  fields: Record<string, unknown[]>;
  isGone: boolean | 'maybe';
}

/** Each point of a saved route counts for itself. */
function readPoints(route: unknown): Record<string, unknown> {
  const [, coords] = String(route).split('/');
  return { ...coords?.split(';') };
}

/** What one user has done, and so what their account and devices must show in the end. */
export class ExpectedAccount {
  private readonly settings = new Map<string, unknown>();
  private readonly pins = new Map<string, boolean | 'maybe'>();
  private readonly favourites = new Map<string, Favourite>();

  set(key: string, value: unknown): void {
    this.settings.set(key, value);
  }

  pin(layer: string, isPinned: boolean | 'maybe'): void {
    this.pins.set(layer, isPinned);
  }

  listFavourites(): string[] {
    return [...this.favourites].filter(([, { isGone }]) => isGone === false).map(([id]) => id);
  }

  listRoutes(): string[] {
    return this.listFavourites().filter((id) => '0' in this.favourites.get(id)!.fields);
  }

  add(id: string, { title, route }: { title: string; route?: string }): void {
    // A repetition must not yield what another creation has made.
    expect(this.favourites.has(id)).toBe(false);
    const fields = Object.entries({ title, ...readPoints(route) }).map(([name, value]) => [name, [value]]);
    this.favourites.set(id, { fields: Object.fromEntries(fields), isGone: false });
  }

  /** Moves a point from where its device has shown it. Of two that move it without knowing of each other either may win. */
  move(id: string, index: number, place: string, shown: string): void {
    const { fields } = this.favourites.get(id)!;
    const places = fields[index]!;
    fields[index] = [...(places.length === 1 && places[0] === shown ? [] : places), place];
  }

  change(id: string, field: string, value: unknown, isDone: boolean): void {
    const { fields } = this.favourites.get(id)!;
    fields[field] = [...(isDone ? [] : (fields[field] ?? [undefined])), value];
  }

  remove(id: string, isDone: boolean): void {
    this.favourites.get(id)!.isGone = isDone || 'maybe';
  }

  compare(state: AccountState): void {
    expect(state.settings).toMatchObject(Object.fromEntries(this.settings));
    const isCertain = (layer: string) => this.pins.get(layer) !== 'maybe';
    const pinned = [...this.pins].filter(([, isPinned]) => isPinned === true).map(([layer]) => layer);
    expect(state.pinned.filter(isCertain).toSorted()).toEqual(pinned.toSorted());

    const left = new Map(
      state.favourites.map((favourite) => [
        favourite.id as string,
        { ...favourite, ...readPoints(favourite.route) },
      ]),
    );
    for (const [id, { fields, isGone }] of this.favourites) {
      const found = left.get(id);
      left.delete(id);
      if (isGone === 'maybe' && !found) continue;
      expect([id, Boolean(found)]).toEqual([id, isGone !== true]);
      for (const [field, values] of Object.entries(fields)) if (found) expect(values).toContain(found[field]);
    }
    expect([...left.values()]).toEqual([]);
  }
}
