import { whenOld } from '@kovraCore';
import { LatestLoad, type Retryable } from '../../state/latest-load/index';
import {
  getWebcamArchive,
  getWebcamDetail,
  timespans,
  type Timespan,
  type WebcamArchiveFrame,
  type WebcamDetail,
  type WebcamRecord,
} from '../webcam-client/index';

/** A webcam that comes sooner replaces the one before without a placeholder between. */
const placeholderDelayMs = 300;

export type Frame = Omit<WebcamArchiveFrame, 'timestamp'> & { timestamp?: number };

function listTimespans({ timelapseType, availableArchiveTypes = [] }: WebcamRecord): Timespan[] {
  const offered = timelapseType === 'current' ? [] : timelapseType === 'day' ? (['day'] as const) : timespans;
  return offered.filter((timespan) => availableArchiveTypes.includes(timespan));
}

/** What a viewer shows. Each pane has its own, so that one that is closing can't disturb one that opens. */
export class WebcamViewerState implements Retryable {
  cam = $state.raw<WebcamDetail>();
  /** The placeholder shows. */
  loading = $state(true);
  isAsking = $state(false);
  /** What was known beforehand of the webcam that was asked for last. */
  camBeingLoaded = $state.raw<WebcamRecord>();
  timespan = $state<Timespan>('day');
  screenIdx = $state(0);
  readonly archive = new LatestLoad<Frame[]>();

  /** Empty for a webcam without a timelapse. */
  readonly timespans = $derived(this.cam ? listTimespans(this.cam) : []);
  /** The archive and then the current picture. */
  readonly screens: Frame[] = $derived.by(() => {
    const url = this.cam?.images.current;
    return [...(this.archive.value ?? []), ...(url ? [{ url, timestamp: this.cam!.lastUpdate }] : [])];
  });

  #loads = 0;
  #askedAt = 0;
  #ask: (() => Promise<WebcamDetail | undefined>) | undefined;
  #placeholderTimer: ReturnType<typeof setTimeout> | undefined;

  /** Yields the webcam, unless it can't be had or another was asked for meanwhile. */
  async load(id: number, size = 'preview', availableInfo?: WebcamRecord): Promise<WebcamDetail | undefined> {
    this.#dropLoad();
    this.camBeingLoaded = availableInfo;
    this.#placeholderTimer = setTimeout(() => (this.loading = true), placeholderDelayMs);
    this.#ask = () => getWebcamDetail(id, size);
    return this.#take(this.#ask);
  }

  /** Asks once more for a webcam that could not be had. */
  readonly retry = async (): Promise<WebcamDetail | undefined> =>
    this.#ask && !this.cam && !this.isAsking ? this.#take(this.#ask) : undefined;

  /** Follows the newest picture while that shows; whoever looks at earlier ones is left in peace. Yields what ends it. */
  keepFresh(): () => void {
    return whenOld(
      'webcam',
      () => this.#askedAt,
      () => {
        if (this.cam && this.#isAtNewest && !this.isAsking) void this.#renew();
      },
    );
  }

  get #isAtNewest(): boolean {
    return this.screenIdx >= this.screens.length - 1;
  }

  async #renew(): Promise<void> {
    const load = this.#loads;
    this.isAsking = true;
    const cam = await this.#ask!();
    if (load !== this.#loads) return;
    this.isAsking = false;
    // One that can't be had keeps its picture, whose age is written beside it.
    if (!cam || !this.#isAtNewest) return;
    this.#askedAt = Date.now();
    this.cam = cam;
    const { screenIdx } = this;
    await this.archive.retry();
    if (load === this.#loads && this.screenIdx === screenIdx) this.goTo(Infinity);
  }

  async #take(ask: () => Promise<WebcamDetail | undefined>): Promise<WebcamDetail | undefined> {
    const load = this.#loads;
    this.isAsking = true;
    this.#askedAt = Date.now();
    const cam = await ask();
    if (load !== this.#loads) return undefined;
    clearTimeout(this.#placeholderTimer);
    this.isAsking = false;
    this.cam = cam;
    this.loading = false;
    if (cam) this.showTimespan(this.timespans[0] ?? 'day');
    return cam;
  }

  /** The frames before are gone at once: they must not stand under another label. */
  showTimespan(timespan: Timespan): void {
    const { cam } = this;
    this.timespan = timespan;
    this.screenIdx = 0;
    void this.archive.run(async () =>
      cam && this.timespans.includes(timespan) ? getWebcamArchive(cam.id, cam.imageSize, timespan) : [],
    );
  }

  goTo(index: number): void {
    this.screenIdx = Math.max(Math.min(index, this.screens.length - 1), 0);
  }

  /** Back to the placeholder; what is under way is dropped. */
  readonly reset = (): void => {
    this.#dropLoad();
    this.archive.cancel();
    this.cam = this.camBeingLoaded = this.#ask = undefined;
    this.loading = true;
  };

  #dropLoad(): void {
    clearTimeout(this.#placeholderTimer);
    this.#loads++;
    this.isAsking = false;
  }
}
