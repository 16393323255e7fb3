import { errors, EventManager, type products } from '@kovraCore';
import type { Writable } from 'svelte/store';
import type { CalendarState } from '../player/loadProgress';
import { archiveOn } from '../player/stores';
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
  private lastLoad = 0;
  private isLoading = false;
  private hasFailed = false;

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
    const load = ++this.lastLoad;
    this.isLoading = true;
    try {
      const calendar = await (archiveOn.get() ? loadArchive() : loadLive(published.get()));
      if (load !== this.lastLoad) return;
      if (calendar.hash !== published.get()?.hash) this.publish(calendar);
      this.hasFailed = false;
      state.set('loaded');
    } catch (error) {
      if (load !== this.lastLoad) return;
      if (!this.hasFailed) errors.logError(tag, 'Unable to load the list of frames', error);
      this.hasFailed = true;
      state.set('failed');
    }
    this.isLoading = false;
  }

  close(): void {
    this.lastLoad++;
    this.events.removeListeners();
    this.publish(null);
    this.source.state.set('loading');
  }

  private publish(calendar: Calendar | null): void {
    const { product, published } = this.source;
    product.calendar = calendar ?? undefined;
    published.set(calendar);
  }
}
