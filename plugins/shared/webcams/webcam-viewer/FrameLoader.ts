import { http, semaphore } from '@kovraCore';
import { SvelteMap } from 'svelte/reactivity';
import { NewestRun } from '../../state/latest-load/index';

export type FrameState = 'loaded' | 'failed';

const mostDownloads = 10;
/** The frame that shows, and two on each side. */
const mostDecoded = 5;

/** Downloads each picture of a timelapse once and keeps the last few decoded, until it is released. */
export class FrameLoader {
  readonly states = new SvelteMap<string, FrameState>();
  readonly #downloads = new Map<string, Promise<Blob>>();
  /** The one used last comes last. Each is a promise until it is ready. */
  readonly #decoded = new Map<string, ImageBitmap | Promise<ImageBitmap>>();
  readonly #slots = new semaphore.Semaphore(mostDownloads);
  /** Only the release ends a download: whoever has joined one can count on it. */
  readonly #life = new AbortController();
  readonly #prefetches = new NewestRun();

  /** Ready to be drawn, without a promise if it is so already; it may be closed as soon as others are asked for. */
  getPicture(url: string): ImageBitmap | Promise<ImageBitmap> {
    const picture = this.#decoded.get(url) ?? this.#decode(url);
    this.#decoded.delete(url);
    this.#decoded.set(url, picture);
    if (this.#decoded.size > mostDecoded) this.#dropDecoded(this.#decoded.keys().next().value!);
    return picture;
  }

  /** Never rejects; `states` tells how it went. */
  async prefetch(url: string): Promise<void> {
    await this.#download(url).catch(() => {});
  }

  /** Downloads all, a few at a time. The order is asked for at each step, since the user may jump meanwhile. */
  async prefetchAll(listInOrder: () => string[]): Promise<void> {
    const signal = this.#prefetches.start();
    const tried = new Set<string>();
    for (;;) {
      await this.#slots.enter();
      const url =
        !signal.aborted && listInOrder().find((url) => !tried.has(url) && !this.#downloads.has(url));
      if (!url) return this.#slots.exit();
      tried.add(url);
      void this.prefetch(url).then(() => this.#slots.exit());
    }
  }

  release(): void {
    this.#prefetches.cancel();
    this.#life.abort();
    this.#downloads.clear();
    for (const url of this.#decoded.keys()) this.#dropDecoded(url);
  }

  #download(url: string): Promise<Blob> {
    let download = this.#downloads.get(url);
    if (!download) {
      const options = { binary: true, cache: false, customHeaders: { Accept: '*/*' } };
      const { signal: abortSignal } = this.#life;
      download = http.get<ArrayBuffer>(url, { ...options, abortSignal }).then(({ data }) => new Blob([data]));
      this.#downloads.set(url, download);
      download.then(
        () => this.states.set(url, 'loaded'),
        () => this.#markFailed(url),
      );
    }
    return download;
  }

  #decode(url: string): Promise<ImageBitmap> {
    const decoding = this.#download(url).then((blob) => createImageBitmap(blob));
    decoding.then(
      (picture) => this.#decoded.get(url) === decoding && this.#decoded.set(url, picture),
      () => this.#markFailed(url),
    );
    return decoding;
  }

  /** Forgets the attempt, so that the next demand tries again. */
  #markFailed(url: string) {
    this.#downloads.delete(url);
    this.#decoded.delete(url);
    this.states.set(url, 'failed');
  }

  #dropDecoded(url: string) {
    Promise.resolve(this.#decoded.get(url)).then(
      (picture) => picture?.close(),
      () => {},
    );
    this.#decoded.delete(url);
  }
}
