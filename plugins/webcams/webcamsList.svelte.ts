import { map, store } from '@kovraCore';
import { getWebcamsList, type WebcamRecord } from '../shared/webcams/webcam-client/index';

const radiusKm = 250;
const firstPageSize = 25;
const pageSize = 20;

function describeCentre(): string {
  const { lat, lng } = map.map.getCenter();
  return `${lat},${lng}`;
}

/** The webcams around the map's centre, page by page. */
class WebcamsList {
  /** A category's id; empty for all. */
  filter = $state('');
  cams = $state.raw<WebcamRecord[]>([]);
  status = $state<'loading' | 'loaded' | 'failed'>('loading');
  /** The webcams are still those of the former place or category. */
  isOutdated = $state(false);
  /** What all pages of the list are asked with; a reload makes a new one, and so drops the pages of the old. */
  #query: Record<string, string | number | undefined> = {};
  #nextOffset = 0;
  #total = 0;

  /** The list before stays until the new one is there. Yields whether it is. */
  reload(): Promise<boolean> {
    this.#query = {
      nearby: describeCentre(),
      radius: radiusKm,
      order: 'popularity',
      category: encodeURIComponent(this.filter) || undefined,
      imageSize: 'preview',
      lang: store.get('usedLang'),
    };
    this.#nextOffset = 0;
    this.isOutdated = this.cams.length > 0;
    return this.loadPage();
  }

  /** A zoom or a new size of the map changes nothing of the list. */
  get isOfOtherPlace(): boolean {
    return this.#query.nearby !== describeCentre();
  }

  add(): void {
    if (this.status === 'loaded' && this.#nextOffset <= this.#total) void this.loadPage();
  }

  /** The next page, or again the one that failed. */
  async loadPage(): Promise<boolean> {
    const [query, offset] = [this.#query, this.#nextOffset];
    const limit = offset ? pageSize : firstPageSize;
    this.status = 'loading';
    const page = await getWebcamsList('/webcams/v2.0/list', { qs: { ...query, limit, offset } }).catch(
      () => null,
    );
    if (query !== this.#query) return false;

    const kept = offset ? this.cams : [];
    const added = page?.cams.filter(({ id }) => !kept.some((cam) => cam.id === id)) ?? [];
    this.cams = [...kept, ...added];
    this.status = page ? 'loaded' : 'failed';
    this.isOutdated = false;
    if (!page) return false;
    this.#total = page.total || (offset ? this.#total : 0);
    this.#nextOffset += limit;
    return true;
  }
}

/** Outlives the pane: back from a webcam, the user finds the list and its category again. */
export const webcamsList = new WebcamsList();
