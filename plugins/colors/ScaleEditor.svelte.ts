import {
  broadcast,
  colors,
  metrics,
  overlays,
  reloadSavedColors,
  store,
  trans,
  utils,
  valueCompareGradients,
  type Color,
  type ColorIdent,
  type Metric,
  type NumericGradient,
  type Rgba,
} from '@kovraCore';
import * as v from 'valibot';
import { gradientShape } from '../shared/map/gradient-shape/index';
import { findOverlayOf, isOffered } from './scales';

/** A stop of the scale, which keeps its id when it changes its value, colour or place. */
export interface Stop {
  id: number;
  /** In the unit of the data. */
  value: number;
  color: Rgba;
}

export interface UnsavedScale {
  scale: string;
  gradient: NumericGradient;
  /** When the page was loaded, which has the scale for as long as it is open. */
  madeIn: number;
}

/** While a colour is dragged, the map is painted anew at most this often. */
const repaintMs = 500;
const newStopColor: Rgba = [128, 128, 128, 255];

let lastStopId = 0;

const toStops = (gradient: NumericGradient): Stop[] =>
  gradient.map(([value, color]) => ({ id: ++lastStopId, value, color }));

export const toCssColor = ([red, green, blue, alpha]: Rgba): string =>
  `rgba(${red},${green},${blue},${alpha / 255})`;

/** The gradient of one colour scale while it is edited. The map shows each change; only `save` stores it. */
export class ScaleEditor {
  scale = $state.raw<Color>(colors.wind);
  stops = $state.raw<Stop[]>([]);
  readonly gradient: NumericGradient = $derived(this.stops.map(({ value, color }) => [value, [...color]]));
  readonly metric: Metric = $derived(findOverlayOf(this.scale)?.overlayMetric ?? metrics.fallback);

  private restTimer: ReturnType<typeof setTimeout> | undefined;
  /** The stops hold a colour that the map does not show yet. */
  private isAhead = false;

  constructor() {
    this.select(overlays[store.get('overlay')].overlayColor);
  }

  /** Takes the map to the scale's overlay. */
  select(wanted: Color): void {
    this.flush();
    const scale = findOverlayOf(wanted) ? wanted : colors.wind;
    this.scale = scale;
    this.stops = toStops(scale.getColorGradient());
    const { ident } = findOverlayOf(scale)!;
    // A refused change is reported by the store.
    if (store.get('overlay') !== ident) Promise.resolve(store.set('overlay', ident)).catch(() => {});
    if (!scale.customColorsLoaded) scale.reloadCustomColor().then(() => this.followScale(), utils.emptyFun);
  }

  followOverlay(): void {
    const { overlayColor } = overlays[store.get('overlay')];
    if (overlayColor !== this.scale && isOffered(overlayColor)) this.select(overlayColor);
  }

  /** The user's own gradient may arrive from the account after the editor has opened. */
  followScale(): void {
    const gradient = this.scale.getColorGradient();
    if (!this.isAhead && !valueCompareGradients(gradient, this.gradient)) this.stops = toStops(gradient);
  }

  setValue(id: number, value: number): void {
    this.apply(this.change(id, { value }).sort((first, second) => first.value - second.value));
  }

  setColor(id: number, color: Rgba): void {
    this.stops = this.change(id, { color });
    this.isAhead = true;
    if (this.restTimer === undefined) this.paintAndRest();
  }

  addStop(): void {
    this.apply([...this.stops, ...toStops([[this.stops.at(-1)!.value + 1, newStopColor]])]);
  }

  removeStop(id: number): void {
    if (this.stops.length > 1) this.apply(this.stops.filter((stop) => stop.id !== id));
  }

  /** Yields what is wrong with a text that is no gradient. */
  import(text: string): string | undefined {
    try {
      const { success, output } = v.safeParse(gradientShape, JSON.parse(text));
      if (!success) return trans.t.COLORS_INVALID_GRADIENT;
      this.apply(toStops(output));
      return undefined;
    } catch (error) {
      return utils.getErrorMessage(error);
    }
  }

  describeUnsaved(): UnsavedScale | undefined {
    const { scale, gradient } = this;
    return scale.isUnsaved ? { scale: scale.ident, gradient, madeIn: performance.timeOrigin } : undefined;
  }

  /** Goes on with what the user had not saved when the page was loaded again. */
  async takeUp({ scale: ident, gradient, madeIn }: UnsavedScale): Promise<void> {
    if (madeIn === performance.timeOrigin) return;
    const scale = colors[ident as ColorIdent];
    this.select(scale);
    // What is saved would take its place.
    if (!scale.customColorsLoaded) await scale.reloadCustomColor().catch(utils.emptyFun);
    if (this.scale === scale) this.apply(toStops(gradient));
  }

  async save(): Promise<void> {
    this.flush();
    await this.scale.setCustomColor(this.gradient);
  }

  async loadDefault(): Promise<void> {
    this.flush();
    await this.scale.removeCustomColor();
    await reloadSavedColors();
    this.followScale();
    this.repaint();
  }

  /** Gives the map the colour that still waits. */
  flush(): void {
    clearTimeout(this.restTimer);
    this.restTimer = undefined;
    if (this.isAhead) this.apply(this.stops);
  }

  private change(id: number, fields: Partial<Stop>): Stop[] {
    return this.stops.map((stop) => (stop.id === id ? { ...stop, ...fields } : stop));
  }

  private paintAndRest(): void {
    const hasNews = this.isAhead;
    this.flush();
    if (hasNews) this.restTimer = setTimeout(() => this.paintAndRest(), repaintMs);
  }

  private apply(stops: Stop[]): void {
    this.stops = stops;
    this.isAhead = false;
    void this.scale.setCustomColor(this.gradient, false);
    this.repaint();
  }

  private repaint(): void {
    broadcast.emit('redrawLayers');
    // Legends and labels have the colours too.
    broadcast.emit('metricChanged');
  }
}
