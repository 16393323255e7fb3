/** A list that grows page by page. Of overlapping loads only the newest counts; a failed one leaves the list as it was. */
export class PagedList<Item extends { id: string | number }> {
  items = $state.raw<Item[]>([]);
  status = $state<'idle' | 'loading' | 'failed'>('idle');
  /** The last page was empty. */
  isExhausted = $state(false);
  readonly #fetchPage: (page: number) => Promise<Item[]>;
  #nextPage = 0;
  #loads = 0;

  constructor(fetchPage: (page: number) => Promise<Item[]>) {
    this.#fetchPage = fetchPage;
  }

  /** Loads the next page, or again the one that failed. Yields whether it came. */
  async loadMore(): Promise<boolean> {
    const [load, page] = [++this.#loads, this.#nextPage];
    this.status = 'loading';
    const found = await this.#fetchPage(page).catch(() => undefined);
    if (load !== this.#loads) return false;
    this.status = found ? 'idle' : 'failed';
    if (!found) return false;
    const kept = page ? this.items : [];
    // What was added meanwhile pushes known items onto the next page.
    this.items = [...kept, ...found.filter(({ id }) => !kept.some((item) => item.id === id))];
    this.isExhausted = !found.length;
    this.#nextPage = page + 1;
    return true;
  }

  /** Starts again at the first page. */
  reload(): Promise<boolean> {
    this.#nextPage = 0;
    return this.loadMore();
  }
}
