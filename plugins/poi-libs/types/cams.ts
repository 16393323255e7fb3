import { format, map as mapModule, picker, rhMessage, store } from '@kovraCore';
import { glyphs } from '../../shared/ui/glyph/index';
import { getWebcamImageUrl, getWebcamsLastUpdated } from '../../shared/webcams/webcam-images/index';
import { TiledPoi } from '../base/TiledPoi';
import type { PoiTile } from '../markers/TiledPoiLayer';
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
/** Of one request: servers refuse long addresses. */
const mostWebcams = 150;
const ageMs = 1000;

/** Webcams, as their newest pictures or as glyphs. */
class WebcamsPoi extends TiledPoi<WebcamTile, WebcamDetail> {
  override columns = ['lastUpdatedOn'] as const;
  override pluginIdent = 'webcams-detail' as const;
  override popup = WebcamPopup;
  /** By webcam; a tile that comes back into view has its pictures at once. */
  private readonly pictures = new Map<string, Picture>();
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
    // Only now it is known which of them have room.
    this.events.addEventedListener(picker.emitter, 'poisChanged', () => {
      for (const marker of this.getThumbnails()) void this.showPicture(marker);
    });
  }

  override deactivate(): void {
    this.timers.forEach(clearInterval);
    super.deactivate();
    this.pictures.clear();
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
    delete marker.dataset.wantedOn;
    delete marker.dataset.shownOn;
    const known = this.pictures.get(marker.dataset.id!);
    if (known) {
      marker.dataset.shownOn = String(known.updated);
      marker.dataset.lastUpdatedOn = String(Math.max(known.updated, updated));
    }
    marker.replaceChildren(createImage(marker, known), document.createElement('span'));
    writeAge(marker);
  }

  /** With previews the marker itself is the picture, and grows under the mouse. */
  protected override async onmouseover(marker: HTMLElement): Promise<void> {
    if (!store.get('camsPreviews')) await super.onmouseover(marker);
  }

  protected override async loadDetail(id: string, marker: HTMLElement): Promise<WebcamDetail> {
    const { data } = await getWebcamImageUrl({ webcamId: id, size: 'preview' });
    return { address: data, updated: Number(marker.dataset.lastUpdatedOn) };
  }

  /** Those that no other one covers. */
  private getThumbnails(): HTMLElement[] {
    const { container } = this.layer;
    return [...(container?.querySelectorAll<HTMLElement>('.webcams-thumbnail:not(.covered)') ?? [])];
  }

  /** Loads the newest picture, unless the marker has it or is about to. */
  private async showPicture(marker: HTMLElement): Promise<void> {
    const { id, lastUpdatedOn, wantedOn } = marker.dataset;
    if (wantedOn === lastUpdatedOn) return;
    marker.dataset.wantedOn = lastUpdatedOn;
    try {
      const { data: address } = await getWebcamImageUrl({ webcamId: id!, size: 'thumbnail' });
      if (marker.dataset.wantedOn === lastUpdatedOn)
        this.replacePicture(marker, { address, updated: Number(lastUpdatedOn) });
    } catch {
      // What is there stays, and the next refresh tries again.
      delete marker.dataset.wantedOn;
    }
  }

  /** The former picture stays, under its own age, until the new one has loaded. */
  private replacePicture(marker: HTMLElement, picture: Picture): void {
    const image = createImage(marker, picture);
    image.onload = () => {
      // A newer one may have been quicker.
      if (Number(marker.dataset.shownOn ?? 0) > picture.updated) return;
      marker.querySelector('img')!.replaceWith(image);
      marker.dataset.shownOn = String(picture.updated);
      writeAge(marker);
      if (this.isActive) this.pictures.set(marker.dataset.id!, picture);
    };
  }

  /** Finds out which of the shown webcams have newer pictures. */
  private async refreshPictures(): Promise<void> {
    const thumbnails = new Map(this.getThumbnails().map((marker) => [marker.dataset.id!, marker]));
    const ids = [...thumbnails.keys()];
    try {
      for (let from = 0; from < ids.length; from += mostWebcams) {
        const { data } = await getWebcamsLastUpdated(ids.slice(from, from + mostWebcams));
        for (const [i, id] of data.webcamId.entries()) {
          const marker = thumbnails.get(String(id));
          if (!marker?.isConnected) continue;
          const updated = Math.max(data.lastUpdatedOn[i]!, Number(marker.dataset.lastUpdatedOn));
          marker.dataset.lastUpdatedOn = String(updated);
          await this.showPicture(marker);
        }
      }
    } catch {
      // The pictures on the map stay until the next refresh.
    }
  }
}

/** Without a picture it only keeps the place of one. */
function createImage(marker: HTMLElement, picture?: Picture): HTMLImageElement {
  const image = new Image();
  image.className = 'cam-map-thumbnail';
  image.alt = '';
  if (!picture) return image;
  const wantedOn = String(picture.updated);
  marker.dataset.wantedOn = wantedOn;
  image.onerror = () => {
    if (marker.dataset.wantedOn === wantedOn) delete marker.dataset.wantedOn;
  };
  image.src = picture.address;
  return image;
}

/** That of the picture that shows; of the newest one while there is none. */
function writeAge(marker: HTMLElement): void {
  const ts = Number(marker.dataset.shownOn ?? marker.dataset.lastUpdatedOn);
  const label = marker.querySelector('span')!;
  const text = format.howLongAgo(ts);
  if (label.textContent === text) return;
  label.textContent = text;
  label.className = `fresh-title fresh-title--${format.obsoleteClass(ts / 1000)}`;
}

export const cams = new WebcamsPoi('cams');
