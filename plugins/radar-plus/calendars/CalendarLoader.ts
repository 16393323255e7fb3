import { createPauses, errors, EventManager, StandIn, type products } from '@kovraCore';
import { get, type Writable } from 'svelte/store';
import { LatestLoad } from '../../shared/state/latest-load/index';
import type { CalendarState } from '../player/loadProgress';
import { archiveOn, archiveTimestamp } from '../player/stores';
import type { FrameCalendar } from './FrameCalendar';

export interface CalendarSource<Calendar extends FrameCalendar> {
  /** Names it in reports. */
  tag: string;
  /** Its `calendar` is the published one, too. */
  product: (typeof products)['radar' | 'satellite'];
  published: { get(): Calendar | null; set(calendar: Calendar | null): void };
  state: Writable<CalendarState>;
  loadLive(former: Calendar | null): Promise<Calendar>;
  loadArchive(): Promise<Calendar>;
}

/** Keeps the calendar of the chosen mode current from its creation until it is closed. */
export class CalendarLoader<Calendar extends FrameCalendar> {
  private readonly events = new EventManager();
  private readonly newest = new LatestLoad<Calendar>();
  private readonly life = new AbortController();
  private pause = createPauses(this.life.signal);
  private isLoading = false;
  private isPausing = false;
  /** The present, or a day of the archive: the frames of one must not pass for those of another. */
  private wanted = '';
  private wantedAt = performance.now();
  /** When the user has chosen what the published calendar is of, by `performance.now()`. */
  askedAt = performance.now();
  private readonly standIn = new StandIn(() => {
    if (!this.standIn.mayShow()) this.publish(null);
  });

  constructor(private readonly source: CalendarSource<Calendar>) {
    const change = () => {
      source.state.set('loading');
      void this.load();
    };
    this.events.addStoreListener('archiveOn', change);
    this.events.addStoreListener('archiveTimestamp', () => archiveOn.get() && change());
    change();
  }

  /** A load that is under way is not overtaken: that of a hanging server would never get to fail. */
  async refresh(): Promise<void> {
    if (!this.isLoading) await this.load();
  }

  /** What fails leaves the published calendar as it is. */
  private async load(): Promise<void> {
    const { tag, published, state, loadLive, loadArchive } = this.source;
    this.isLoading = true;
    const wanted = archiveOn.get() ? `day ${archiveTimestamp.get()}` : 'present';
    const keep = wanted === this.wanted;
    if (!keep) this.wantedAt = performance.now();
    this.wanted = wanted;
    this.standIn.want(wanted);
    const load = async (signal: AbortSignal) => {
      try {
        return await (archiveOn.get() ? loadArchive() : loadLive(published.get()));
      } catch (error) {
        if (!signal.aborted && get(state) !== 'failed')
          errors.logError(tag, 'Unable to load the list of frames', error);
        throw error;
      }
    };
    if (!(await this.newest.run(load, { keep }))) return;
    const { value: calendar, isOutdated } = this.newest;
    const status = isOutdated ? 'failed' : this.newest.status;
    if (calendar) {
      if (calendar.hash !== published.get()?.hash) this.publish(calendar);
      this.standIn.show(wanted);
    }
    state.set(status);
    this.isLoading = false;
    if (status === 'failed') void this.askAgain();
    else this.pause = createPauses(this.life.signal);
  }

  private async askAgain(): Promise<void> {
    if (this.isPausing) return;
    this.isPausing = true;
    await this.pause();
    this.isPausing = false;
    if (!this.life.signal.aborted) await this.refresh();
  }

  close(): void {
    this.life.abort();
    this.newest.cancel();
    this.events.removeListeners();
    this.standIn.release();
    this.publish(null);
    this.source.state.set('loading');
  }

  private publish(calendar: Calendar | null): void {
    const { product, published } = this.source;
    product.calendar = calendar ?? undefined;
    this.askedAt = this.wantedAt;
    published.set(calendar);
  }
}
