import { errors, EventManager, interpolator, overlays, picker, store, utils, type LatLon } from '@kovraCore';
import { Lateness, ValueWriter } from '../shared/map/picker-companion-row/index';

type Sampler = NonNullable<Awaited<ReturnType<typeof interpolator.getLatLonInterpolator>>>;

const restMs = 150;
const followMs = 300;
const sampleNothing: Sampler = async () => null;

/** What the flag tells of the weather where it stands. */
export class FlagReading {
  overlay = $state.raw(overlays[store.get('overlay')]);
  private written = $state('');
  private hasAnswer = $state(true);
  /** Where the flag has come to rest; nothing while it is dragged. */
  place = $state.raw<LatLon | null>(null);

  /** None while the map gets ready to draw another overlay. */
  private sampler: Sampler | null = null;
  private latestRead = 0;
  private latestAnswer = 0;
  private readonly writer = new ValueWriter();
  private readonly lateness = new Lateness();
  /** Whether the shown value belongs to another place or time. */
  readonly isDimmed = $derived(this.lateness.isLate);
  /** Markup of the overlay's own. */
  readonly html = $derived(this.lateness.isOver ? '' : this.written);
  /** False where the overlay has no data. */
  readonly hasValues = $derived(this.hasAnswer || this.lateness.isOver);
  /** Grows whenever the map has other data to read. */
  private dataCount = 0;
  private isDragged = false;
  private isZooming = false;
  private isEnded = false;
  private readonly events = new EventManager();

  constructor(private readonly getPlace: () => LatLon) {}

  /** Reads on until the function that it returns is called. */
  start(): () => void {
    const { events } = this;
    events.addMapListener('zoomstart', () => (this.isZooming = true));
    events.addMapListener('zoomend', () => {
      this.isZooming = false;
      this.refreshSoon();
    });
    events.addBroadcastListener('redrawFinished', ({ overlay }) => {
      // The last tiles of the former overlay may come after the choice of the next one.
      if (overlay === store.get('overlay')) void this.renewSampler(this.refreshSoon);
    });
    events.addBroadcastListener('metricChanged', () => this.refreshSoon());
    events.addBroadcastListener('tileLayerParamsChanged', () => {
      this.dataCount++;
      void this.refresh();
    });
    // A film changes them sooner than they are read: what is being read still counts.
    events.addEventedListener(picker.emitter, 'dataChanged', () => {
      this.dataCount++;
      this.refreshOften();
    });
    events.addStoreListener('overlay', () => this.forget());
    events.addStoreListener('product', () => this.forget());
    void this.renewSampler(() => this.refresh());
    return () => {
      this.isEnded = true;
      this.lateness.reset();
      this.writer.forget();
      events.removeListeners();
    };
  }

  /** After the last of several moves. */
  readonly refreshSoon = utils.debounce(() => this.refresh(), restMs);
  private readonly refreshOften = utils.throttle(() => this.refresh(), followMs);

  /** From now on the flag follows the mouse. */
  startDrag(): void {
    this.isDragged = true;
    this.place = null;
  }

  followDrag(): void {
    this.refreshOften();
  }

  endDrag(): void {
    this.isDragged = false;
    this.refreshSoon();
  }

  /** What the former sampler still answers no longer counts. */
  private takeSampler(sampler: Sampler | null): void {
    this.sampler = sampler;
    this.latestAnswer = ++this.latestRead;
  }

  /** What stands there belongs to another overlay or model than the next drawing. */
  private forget(): void {
    this.takeSampler(null);
    this.overlay = overlays[store.get('overlay')];
    this.written = '';
    this.hasAnswer = true;
    this.writer.forget();
    this.lateness.reset();
  }

  private async renewSampler(refresh: () => void): Promise<void> {
    this.takeSampler((await interpolator.getLatLonInterpolator()) ?? sampleNothing);
    refresh();
  }

  private async refresh(): Promise<void> {
    const { sampler } = this;
    if (this.isEnded || this.isZooming || !sampler) return;
    const place = this.getPlace();
    const hasMoved = this.place?.lat !== place.lat || this.place.lon !== place.lon;
    if (!this.isDragged && hasMoved) this.place = place;
    store.set('pickerLocation', place);

    const number = ++this.latestRead;
    const key = `${place.lat} ${place.lon} ${this.dataCount}`;
    this.lateness.begin(key);
    const values = await this.sample(sampler, place);
    // Without an answer the map has gone on, which starts another read.
    if (this.isEnded || number < this.latestAnswer || values === undefined) return;
    this.latestAnswer = number;
    this.lateness.end(key);
    this.overlay = overlays[store.get('overlay')];
    this.hasAnswer = values !== null;
    if (!values) return;
    await this.writer.write(
      values,
      (params) => sampler(place, null, params),
      (html) => (this.written = html),
      () => number === this.latestAnswer,
    );
  }

  private async sample(sampler: Sampler, place: LatLon): ReturnType<Sampler> {
    try {
      return await sampler(place);
    } catch (error) {
      errors.logError('picker', 'Failed to read the weather at a place', error);
      return null;
    }
  }
}
