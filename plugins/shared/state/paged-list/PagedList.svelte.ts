import { type DataKind, lifetimes, whenDue } from '@kovraCore';
import { NewestRun, type Retryable } from '../latest-load/index';

/** Whoever has scrolled into a list reads it. */
function isRead(list: Element | undefined): boolean {
  const top = list?.closest('.plugin__content')?.getBoundingClientRect().top ?? 0;
  return list !== undefined && list.getBoundingClientRect().top < top - 1;
}

/** A list that grows page by page. Of overlapping loads only the newest counts; a failed one leaves the list as it was. */
export class PagedList<Item extends { id: string | number }> implements Retryable {
  items = $state.raw<Item[]>([]);
  /** One that has failed stays so while it is tried again. */
  status = $state<'idle' | 'loading' | 'failed'>('idle');
  isAsking = $state(false);
  /** The last page brought nothing new. */
  isExhausted = $state(false);
  readonly #fetchPage: (page: number, signal: AbortSignal) => Promise<Item[]>;
  readonly #loads = new NewestRun();
  #nextPage = $state(0);
  #askedAt = 0;
  /** Since the last renewal nothing new has come in, and nothing has changed its place. */
  #isHeld = false;

  constructor(fetchPage: (page: number, signal: AbortSignal) => Promise<Item[]>) {
    this.#fetchPage = fetchPage;
  }

  /** What is shown makes way as soon as the new first page is there. */
  get isOutdated(): boolean {
    return this.status !== 'idle' && !this.#nextPage && this.items.length > 0;
  }

  /**
   * Loads the next page, if there may be one. Yields whether it came. One that failed waits for `retry`: the failure's
   * message moves the end of the list, where a scroll would ask again without end.
   */
  async loadMore(): Promise<boolean> {
    return this.status === 'idle' && !this.isExhausted && this.#load('loading');
  }

  /** Loads the page that failed. Yields whether it came. */
  readonly retry = async (): Promise<boolean> =>
    this.status === 'failed' && !this.isAsking && this.#load('failed');

  /** Starts again at the first page. */
  reload(): Promise<boolean> {
    this.#nextPage = 0;
    this.isExhausted = false;
    return this.#load('loading');
  }

  /**
   * Loads the pages that show once more whenever they have grown old. They stay until all of them are there, and while
   * somebody reads the list, each item keeps its place. Yields what ends it.
   */
  keepFresh(kind: DataKind, getList: () => Element | undefined): () => void {
    return whenDue(
      () => Date.now() - this.#askedAt >= lifetimes[kind] || (this.#isHeld && !isRead(getList())),
      () => {
        if (this.status === 'idle' && !this.isAsking && this.#nextPage) void this.#renew(getList);
      },
    );
  }

  async #renew(getList: () => Element | undefined): Promise<void> {
    const signal = this.#loads.start();
    const askedAt = Date.now();
    this.isAsking = true;
    const pages = Array.from({ length: this.#nextPage }, (_, page) => this.#fetchPage(page, signal));
    const found = await Promise.all(pages).catch(() => undefined);
    if (signal.aborted) return;
    this.isAsking = false;
    if (!found) return;
    this.#askedAt = askedAt;
    const items = found.flat();
    this.#isHeld = isRead(getList());
    if (this.#isHeld) {
      this.items = this.items.map((item) => items.find(({ id }) => id === item.id) ?? item);
      return;
    }
    this.items = items.filter(({ id }, index) => items.findIndex((item) => item.id === id) === index);
    this.isExhausted = !found.at(-1)!.length;
  }

  async #load(status: 'loading' | 'failed'): Promise<boolean> {
    const signal = this.#loads.start();
    this.status = status;
    this.isAsking = true;
    if (!this.#nextPage) {
      this.#askedAt = Date.now();
      this.#isHeld = false;
    }
    const found = await this.#fetchPage(this.#nextPage, signal).catch(() => undefined);
    if (signal.aborted) return false;
    this.isAsking = false;
    this.status = found ? 'idle' : 'failed';
    if (!found) return false;
    const kept = this.#nextPage ? this.items : [];
    // What was added meanwhile pushes known items onto the next page.
    const added = found.filter(({ id }) => !kept.some((item) => item.id === id));
    this.items = [...kept, ...added];
    this.isExhausted = !added.length;
    this.#nextPage++;
    return true;
  }
}
