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

  add(id: string, title: string): void {
    // A repetition must not yield what another creation has made.
    expect(this.favourites.has(id)).toBe(false);
    this.favourites.set(id, { fields: { title: [title] }, isGone: false });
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

    const left = new Map(state.favourites.map((favourite) => [favourite.id as string, favourite]));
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
