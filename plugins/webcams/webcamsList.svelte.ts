import { map, store } from '@kovraCore';
import { PagedList } from '../shared/state/paged-list/index';
import { getWebcamsList, type WebcamRecord } from '../shared/webcams/webcam-client/index';

const radiusKm = 250;
const firstPageSize = 25;
const pageSize = 20;

function describeCentre(): string {
  const { lat, lng } = map.map.getCenter();
  return `${lat},${lng}`;
}

/** The webcams around the map's centre. */
class WebcamsList {
  /** A category's id; empty for all. */
  filter = $state('');
  readonly pages = new PagedList<WebcamRecord>((page, signal) => this.#fetchPage(page, signal));
  #centre = '';
  #total = 0;

  /** The list before stays until the new one is there. Yields whether it is. */
  async reload(): Promise<boolean> {
    this.#centre = describeCentre();
    const isThere = await this.pages.reload();
    // The webcams of another place would pass for the missing ones.
    if (this.pages.status === 'failed') this.pages.items = [];
    return isThere;
  }

  /** A zoom or a new size of the map changes nothing of the list. */
  get isOfOtherPlace(): boolean {
    return this.#centre !== describeCentre();
  }

  async #fetchPage(page: number, signal: AbortSignal): Promise<WebcamRecord[]> {
    const offset = page && firstPageSize + (page - 1) * pageSize;
    if (page && offset > this.#total) return [];
    const qs = {
      nearby: this.#centre,
      radius: radiusKm,
      order: 'popularity',
      category: encodeURIComponent(this.filter) || undefined,
      imageSize: 'preview',
      lang: store.get('usedLang'),
      limit: page ? pageSize : firstPageSize,
      offset,
    };
    const { cams, total } = await getWebcamsList('/webcams/v2.0/list', { qs });
    if (!signal.aborted) this.#total = total || (page && this.#total);
    return cams;
  }
}

/** Outlives the pane: back from a webcam, the user finds the list and its category again. */
export const webcamsList = new WebcamsList();
