import { errors, EventManager, interpolator, map, picker, store } from '@kovraCore';
import { Lateness, ValueWriter } from '../shared/map/picker-companion-row/index';

type Sampler = NonNullable<Awaited<ReturnType<typeof interpolator.getXYInterpolator>>>;

const brightenMs = 50;

/** The weather under the dot as a text that follows the moving map. */
export class PickerValue {
  private written = $state<string | null>(null);
  private hasAnswer = $state(true);
  private isZooming = $state(false);
  private readonly lateness = new Lateness();
  /** Whether the shown value belongs to another place. */
  readonly isDimmed = $derived(this.isZooming || this.lateness.isLate);
  /** Markup of the overlay's own; nothing while there is nothing to show yet. */
  readonly html = $derived(this.lateness.isOver ? null : this.written);
  /** False where the overlay has no data. */
  readonly hasValues = $derived(this.hasAnswer || this.lateness.isOver);
  /** Grows whenever the map has other data to read. */
  private dataCount = 0;

  private sampler: Sampler | null = null;
  /** Until the next drawing the map answers with the values of another overlay or model. */
  private isOutdated = false;
  private dot = { x: 0, y: 0 };
  /** Reads are numbered. Moving starts one at each frame, so not only the newest counts, but each in its turn. */
  private latestRead = 0;
  private latestAnswer = 0;
  private readonly writer = new ValueWriter();
  private windRowController = new AbortController();
  private zoomTimer: ReturnType<typeof setTimeout> | undefined;

  /** Follows map and settings until the function that it returns is called. */
  start(): () => void {
    const events = new EventManager();
    const read = () => void this.read();
    const renew = () => void this.renew();
    events.addMapListener('move', read);
    events.addMapListener('moveend', renew);
    events.addMapListener('zoomstart', () => {
      clearTimeout(this.zoomTimer);
      this.isZooming = true;
    });
    events.addMapListener('zoomend', () => {
      this.zoomTimer = setTimeout(() => {
        this.isZooming = false;
        read();
      }, brightenMs);
    });
    events.addBroadcastListener('redrawFinished', ({ overlay, product }) => {
      // The last tiles of the former picture may come after the choice of the next one.
      const isOfChoice = overlay === store.get('overlay') && product === store.get('product');
      if (this.isOutdated && !isOfChoice) return;
      this.isOutdated = false;
      renew();
    });
    events.addBroadcastListener('metricChanged', read);
    const readNewData = () => {
      this.dataCount++;
      read();
    };
    events.addBroadcastListener('tileLayerParamsChanged', readNewData);
    events.addEventedListener(picker.emitter, 'dataChanged', readNewData);
    events.addStoreListener('numDirection', read);
    const outdate = () => {
      this.isOutdated = true;
      this.forget();
    };
    events.addStoreListener('overlay', outdate);
    events.addStoreListener('product', outdate);
    renew();
    return () => {
      events.removeListeners();
      this.forget();
      clearTimeout(this.zoomTimer);
    };
  }

  /** What is being read belongs to another overlay or model than the next drawing. */
  private forget(): void {
    this.sampler = null;
    this.latestAnswer = this.latestRead;
    this.written = null;
    this.hasAnswer = true;
    this.writer.forget();
    this.windRowController.abort();
    this.lateness.reset();
  }

  private async renew(): Promise<void> {
    this.dot = picker.pickerDot.getDotPosition();
    const sampler = (await interpolator.getXYInterpolator()) ?? (async () => null);
    if (this.isOutdated) return;
    this.sampler = sampler;
    await this.read();
  }

  private async read(): Promise<void> {
    const { sampler, dot } = this;
    if (!sampler) return;
    const number = ++this.latestRead;
    const facade = map.map;
    const { x, y } = facade.project(facade.containerPointToLatLng(dot));
    const key = `${x} ${y} ${this.dataCount}`;
    this.lateness.begin(key);
    const values = await this.sample(sampler, x, y);
    // Without an answer the map has gone on, which starts another read.
    if (number <= this.latestAnswer || values === undefined) return;
    this.latestAnswer = number;
    this.lateness.end(key);
    if (values) {
      this.hasAnswer = true;
      this.windRowController.abort();
      const controller = (this.windRowController = new AbortController());
      await this.writer.write(
        values,
        (params) => sampler(x, y, controller, params),
        (html) => (this.written = html),
        () => number === this.latestAnswer,
      );
    } else if (!this.isZooming) {
      this.written = null;
      this.hasAnswer = false;
    }
  }

  private async sample(...[sampler, x, y]: [Sampler, number, number]): ReturnType<Sampler> {
    try {
      return await sampler(x, y);
    } catch (error) {
      errors.logError('picker-mobile', 'Failed getValuesAndRender', error);
      return null;
    }
  }
}
