import { format, map as mapModule, rhMessage, store } from '@kovraCore';
import { glyphs } from '../../shared/ui/glyph/index';
import { getWebcamImageUrl, getWebcamsLastUpdated } from '../../shared/webcams/webcam-images/index';
import { TiledPoi } from '../TiledPoi';
import type { PoiTile } from '../TiledPoiLayer';
import WebcamPopup, { type WebcamDetail } from '../popups/WebcamPopup.svelte';

interface WebcamTile extends PoiTile {
  /** Time of the newest picture, in ms. */
  lastUpdatedOn: number[];
}

interface Picture {
  address: string;
  /** In ms. */
  updated: number;
}

const refreshMs = 30_000;
const ageMs = 1000;

/** Webcams, as their newest pictures or as glyphs. */
class WebcamsPoi extends TiledPoi<WebcamTile, WebcamDetail> {
  override columns = ['lastUpdatedOn'] as const;
  override pluginIdent = 'webcams-detail' as const;
  override popup = WebcamPopup;
  /** By webcam; a tile that comes back into view has its pictures at once. */
  private readonly pictures = new Map<string, Picture>();
  /** Webcams whose newest picture could not be had. */
  private readonly missing = new Set<string>();
  private timers: ReturnType<typeof setInterval>[] = [];

  override get tileUrl(): string {
    return `/webcams/v2.0/pois/${store.get('camsPreviews') ? 'meteo/' : ''}tiles/{z}/{x}/{y}`;
  }

  override get avoidsNames(): boolean {
    return !store.get('camsPreviews');
  }

  override activate(): void {
    super.activate();
    this.timers = [
      setInterval(() => void this.refreshPictures(), refreshMs),
      setInterval(() => this.getThumbnails().forEach(writeAge), ageMs),
    ];
    this.events.addStoreListener('camsPreviews', () => this.redraw(true));
    this.events.addEngineListener(mapModule.map, 'moveend', () => void this.refreshPictures());
  }

  override deactivate(): void {
    this.timers.forEach(clearInterval);
    super.deactivate();
    this.pictures.clear();
    this.missing.clear();
    rhMessage.clear();
  }

  override updateElement(marker: HTMLElement, tile: WebcamTile, row: number): void {
    const updated = tile.lastUpdatedOn[row]!;
    marker.dataset.lastUpdatedOn = String(updated);
    if (!store.get('camsPreviews')) {
      marker.classList.add('iconfont', `cam-is-${format.obsoleteClass(updated / 1000)}`);
      marker.textContent = glyphs.webcam;
      return;
    }
    marker.classList.add('webcams-thumbnail');
    const image = new Image();
    image.className = 'cam-map-thumbnail';
    image.alt = '';
    image.onerror = () => void this.missing.add(marker.dataset.id!);
    marker.replaceChildren(image, document.createElement('span'));
    writeAge(marker);
    void this.showPicture(marker);
  }

  /** With previews the marker itself is the picture, and grows under the mouse. */
  protected override async onmouseover(marker: HTMLElement): Promise<void> {
    if (!store.get('camsPreviews')) await super.onmouseover(marker);
  }

  protected override async loadDetail(id: string, marker: HTMLElement): Promise<WebcamDetail> {
    const { data } = await getWebcamImageUrl({ webcamId: id, size: 'preview' });
    return { address: data, updated: Number(marker.dataset.lastUpdatedOn) };
  }

  private getThumbnails(): HTMLElement[] {
    return [...(this.layer.container?.querySelectorAll<HTMLElement>('.webcams-thumbnail') ?? [])];
  }

  private async showPicture(marker: HTMLElement): Promise<void> {
    const id = marker.dataset.id!;
    const updated = Number(marker.dataset.lastUpdatedOn);
    const known = this.pictures.get(id);
    const image = marker.querySelector('img')!;
    this.missing.delete(id);
    if (known) {
      image.src = known.address;
      marker.dataset.lastUpdatedOn = String(Math.max(known.updated, updated));
      writeAge(marker);
      if (known.updated >= updated) return;
    }
    try {
      const { data } = await getWebcamImageUrl({ webcamId: id, size: 'thumbnail' });
      image.src = data;
      if (this.isActive) this.pictures.set(id, { address: data, updated });
    } catch {
      // Its place stays, and the next refresh tries again.
      this.missing.add(id);
    }
  }

  /** Asks once for all webcams in view which of them have newer pictures. */
  private async refreshPictures(): Promise<void> {
    const thumbnails = new Map(this.getThumbnails().map((marker) => [marker.dataset.id!, marker]));
    if (!thumbnails.size) return;
    try {
      const { data } = await getWebcamsLastUpdated([...thumbnails.keys()]);
      for (const [i, id] of data.webcamId.entries()) {
        const marker = thumbnails.get(String(id));
        const updated = data.lastUpdatedOn[i]!;
        if (!marker?.isConnected) continue;
        const known = Number(marker.dataset.lastUpdatedOn);
        if (updated <= known && !this.missing.has(String(id))) continue;
        marker.dataset.lastUpdatedOn = String(Math.max(updated, known));
        writeAge(marker);
        await this.showPicture(marker);
      }
    } catch {
      // The pictures on the map stay until the next refresh.
    }
  }
}

function writeAge(marker: HTMLElement): void {
  const ts = Number(marker.dataset.lastUpdatedOn);
  const label = marker.querySelector('span')!;
  const text = format.howLongAgo(ts);
  if (label.textContent === text) return;
  label.textContent = text;
  label.className = `fresh-title fresh-title--${format.obsoleteClass(ts / 1000)}`;
}

export const cams = new WebcamsPoi('cams');
