import { customColorsIdb } from '../foundation/collections/idbInstances';
import type { CustomColor } from '../foundation/collections/records/customColor';
import { broadcast } from '../foundation/events/broadcast';
import { getUserId, isOthers } from '../foundation/user/userState';
import { waitForIdleTime } from '../foundation/utils';

export type Rgba = [red: number, green: number, blue: number, alpha: number];

/** Stops in ascending order of their value, with colours such as `rgb(1,2,3)` or `rgba(1,2,3,0.5)`. */
export type SourceGradient = readonly (readonly [value: number, color: string])[];

/** Stops in ascending order of their value; all four channels run from 0 to 255. */
export type NumericGradient = [value: number, color: Rgba][];

export interface ColorOptions {
  /** Also the key of the user's own gradient for this scale. */
  ident: string;
  default: SourceGradient;
  /** Entries of the look-up table. */
  steps?: number;
  /** Gives every entry full alpha. */
  opaque?: boolean;
  /** Builds the table as soon as there is time, instead of on first use. */
  prepare?: boolean;
  /** The value range, when it is not that of the stops. */
  minMaxValue?: readonly [min: number, max: number];
  /** The colours stand for categories, so neighbours must not be blended. */
  qualitative?: boolean;
}

const noDataColor: Rgba = [128, 128, 128, 255];

const clampByte = (value: number) => Math.max(0, Math.min(255, value));

function parseColor(text: string): Rgba {
  const channels = /rgba?\(([^)]*)\)/.exec(text)?.[1]?.split(',').map(Number);
  if (!channels) throw new Error(`Invalid color format: ${text}`);
  const [red = NaN, green = NaN, blue = NaN, alpha] = channels;
  return [red, green, blue, alpha === undefined ? 255 : Math.min(255, Math.round(255 * alpha))];
}

/** A colour by brightness and hue. */
interface SplitColor {
  luma: number;
  blueness: number;
  redness: number;
  /** How far it is from grey. */
  strength: number;
  alpha: number;
}

function splitColor([red, green, blue, alpha]: Rgba): SplitColor {
  const luma = (0.299 * red + 0.587 * green + 0.114 * blue) / 255;
  const blueness = (blue / 255 - luma) * 0.565;
  const redness = (red / 255 - luma) * 0.713;
  return { luma, blueness, redness, strength: Math.hypot(blueness, redness), alpha: alpha / 255 };
}

/** Mixes by brightness and hue, so that the way between two strong colours does not lead through grey. */
function mixColors(a: SplitColor, b: SplitColor, share: number): Rgba {
  const mix = (start: number, end: number) => start * (1 - share) + end * share;

  const luma = mix(a.luma, b.luma);
  let blueness = mix(a.blueness, b.blueness);
  let redness = mix(a.redness, b.redness);

  if (a.strength > 0.05 && b.strength > 0.05) {
    const strength = Math.hypot(blueness, redness);
    const gain = strength > 0.01 ? mix(a.strength, b.strength) / strength : 1;
    blueness *= gain;
    redness *= gain;
  }

  return [
    clampByte(256 * (luma + 1.403 * redness)),
    clampByte(256 * (luma - 0.344 * blueness - 0.714 * redness)),
    clampByte(256 * (luma + 1.77 * blueness)),
    clampByte(256 * mix(a.alpha, b.alpha)),
  ];
}

/** A gradient sampled evenly over a value range, so that a value's colour is read by index. */
export class PrecomputedGradient {
  private readonly _maxIndex: number;
  private readonly _step: number;
  readonly min: number;
  readonly max: number;
  readonly steps: number;
  /** Red, green, blue and alpha of each of the `steps` entries. */
  readonly precomputedColors: Uint8Array<ArrayBuffer>;

  constructor(
    gradient: NumericGradient,
    steps: number,
    min: number,
    max: number,
    opaque = true,
    premultiply = false,
  ) {
    this.min = min;
    this.max = max;
    this.steps = steps;
    // A gradient of one stop has no range.
    this._step = (max - min) / steps || 1;
    this._maxIndex = steps * 4 - 4;
    this.precomputedColors = this.sample(gradient, opaque, premultiply);
  }

  private sample(gradient: NumericGradient, opaque: boolean, premultiply: boolean): Uint8Array<ArrayBuffer> {
    const colors = new Uint8Array(this.steps * 4);
    const spacing = (this.max - this.min) / (this.steps - 1);
    const stops = gradient.map(([value, color]) => [value, splitColor(color)] as const);
    let upper = Math.min(1, stops.length - 1);
    for (let entry = 0; entry < this.steps; entry++) {
      const value = this.min + spacing * entry;
      while (value > stops[upper]![0] && upper < stops.length - 1) upper++;
      const [fromValue, from] = stops[Math.max(0, upper - 1)]!;
      const [toValue, to] = stops[upper]!;
      const color = mixColors(from, to, (value - fromValue) / (toValue - fromValue || 1));
      const strength = premultiply ? color[3] / 255 : 1;
      for (let channel = 0; channel < 3; channel++) {
        colors[entry * 4 + channel] = Math.round(clampByte(color[channel]! * strength));
      }
      colors[entry * 4 + 3] = opaque ? 255 : Math.round(color[3]);
    }
    return colors;
  }

  RGBA(value: number | undefined): Rgba {
    if (isNaN(value as number)) return [...noDataColor];
    const entry = Math.trunc(((value as number) - this.min) / this._step) * 4;
    const index = Math.max(0, Math.min(this._maxIndex, entry));
    const colors = this.precomputedColors;
    return [colors[index]!, colors[index + 1]!, colors[index + 2]!, colors[index + 3]!];
  }

  color(value: number | undefined): string {
    const [red, green, blue] = this.RGBA(value);
    return `rgb(${red},${green},${blue})`;
  }

  /** The colour darkened by `amount` per channel; a negative amount lightens it. */
  colorDark(value: number | undefined, amount: number): string {
    const [red, green, blue] = this.RGBA(value);
    return `rgb(${clampByte(red - amount)},${clampByte(green - amount)},${clampByte(blue - amount)})`;
  }
}

/** The colour scale of a quantity. The user may replace its gradient by one of their own. */
export class Color {
  private readonly _opaque: boolean;
  private readonly _initialColorGradient: SourceGradient;
  private readonly _minMaxValue: readonly [min: number, max: number] | undefined;
  private _defaultColorGradient: NumericGradient | undefined;
  /** `undefined` until the first look-up has finished, `null` when there is none. */
  private _customColorGradient: NumericGradient | null | undefined;
  private _precomputedGradient: PrecomputedGradient | null = null;
  /** Who has chosen its gradient and saved it nowhere yet; 0 for somebody signed out. */
  private _unsavedBy: number | undefined;
  readonly ident: string;
  readonly qualitative: boolean | undefined;
  readonly steps: number;

  constructor(options: ColorOptions) {
    this.ident = options.ident;
    this.steps = options.steps ?? 256;
    this.qualitative = options.qualitative;
    this._opaque = options.opaque ?? true;
    this._initialColorGradient = options.default;
    this._minMaxValue = options.minMaxValue;
    if (options.prepare) void waitForIdleTime().then(() => this.getColor());
    if (waitingForLookup) waitingForLookup.push(this);
    else void this.lookUp();
  }

  get min(): number {
    return this._minMaxValue ? this._minMaxValue[0] : this.getColorGradient()[0]![0];
  }

  get max(): number {
    return this._minMaxValue ? this._minMaxValue[1] : this.getColorGradient().at(-1)![0];
  }

  get customColorsLoaded(): boolean {
    return this._customColorGradient !== undefined;
  }

  get defaultColorGradient(): NumericGradient {
    return (this._defaultColorGradient ??= this._initialColorGradient.map(([value, color]) => [
      value,
      parseColor(color),
    ]));
  }

  getColorGradient(): NumericGradient {
    return this._customColorGradient ?? this.defaultColorGradient;
  }

  /** The table of the gradient in use. It is a new object after each change of the gradient. */
  getColor(): PrecomputedGradient {
    return (this._precomputedGradient ??= new PrecomputedGradient(
      this.getColorGradient(),
      this.steps,
      this.min,
      this.max,
      this._opaque,
    ));
  }

  color(value: number | undefined): string {
    return this.getColor().color(value);
  }

  colorDark(value: number | undefined, amount: number): string {
    return this.getColor().colorDark(value, amount);
  }

  RGBA(value: number | undefined): Rgba {
    return this.getColor().RGBA(value);
  }

  hasCustomColor(): boolean {
    return !!this._customColorGradient;
  }

  /** Whether the user has chosen its gradient, and has saved it nowhere yet. What a former one has left so does not count. */
  get isUnsaved(): boolean {
    return this._unsavedBy !== undefined && !isOthers(this._unsavedBy);
  }

  /** Reads the user's own gradient again, which another device may have changed; yields whether it was another one. */
  async reloadCustomColor(): Promise<boolean> {
    return this.takeSaved(await customColorsIdb.get(this.ident));
  }

  /** Shows the gradient from now on; without `store` for this run only. */
  async setCustomColor(gradient: NumericGradient, store = true): Promise<void> {
    this.useCustomColor(gradient, true);
    if (!store) return;
    await customColorsIdb.put(this.ident, { id: this.ident, gradient });
    this.useCustomColor(gradient);
  }

  /**
   * The user's own gradient that an applied palette stands in for takes its place, else the default. What another device
   * has put in the palette's place stays. As the account is loaded for it, other scales may have changed, too.
   */
  async removeCustomColor(): Promise<void> {
    const known = await customColorsIdb.get(this.ident);
    await customColorsIdb.loadFromCloud();
    const saved = await customColorsIdb.get(this.ident);
    const wasPalette = known?.own !== undefined;
    if (wasPalette && !valueCompareGradients(saved?.gradient, known.gradient)) {
      this.takeSaved(saved);
      return;
    }
    const own = saved?.own ?? null;
    await (own
      ? customColorsIdb.put(this.ident, { id: this.ident, gradient: own })
      : customColorsIdb.remove(this.ident));
    this.useCustomColor(own);
  }

  /** The first look-up. */
  async lookUp(allSaved = customColorsIdb.getAll()): Promise<void> {
    try {
      this.takeFrom(await allSaved);
    } catch {
      // The database reports a failure itself; the scale then keeps its own gradient.
    }
  }

  /** Shows its gradient of all that are saved, or the default; yields whether it was another one. */
  takeFrom(allSaved: readonly CustomColor[]): boolean {
    return this.takeSaved(allSaved.find(({ id }) => id === this.ident));
  }

  private takeSaved(record: CustomColor | null | undefined): boolean {
    const gradient = record?.gradient ?? null;
    const isSame = valueCompareGradients(gradient, this._customColorGradient ?? null);
    this._customColorGradient = gradient;
    this._unsavedBy = undefined;
    if (!isSame) this._precomputedGradient = null;
    return !isSame;
  }

  private useCustomColor(gradient: NumericGradient | null, isUnsaved = false): void {
    this._customColorGradient = gradient;
    this._unsavedBy = isUnsaved ? getUserId() : undefined;
    this._precomputedGradient = null;
  }
}

/** Scales made before the start, which must not touch the database yet. */
let waitingForLookup: Color[] | undefined = [];

/** Looks up the user's own gradients. The map does not wait for them, so it may have to take them over. */
export function init(): void {
  const waiting = waitingForLookup ?? [];
  waitingForLookup = undefined;
  // One question for all of them: each would cost the first picture a moment.
  const allSaved = customColorsIdb.getAll();
  void Promise.all(waiting.map((color) => color.lookUp(allSaved))).then(() => {
    if (!waiting.some((color) => color.hasCustomColor())) return;
    broadcast.emit('redrawLayers');
    broadcast.emit('metricChanged');
  });
}

/** One stop per line, as users copy it from one device to another. */
export function getGradientJsonImportable(gradient: NumericGradient): string {
  return `[${gradient.map((stop) => JSON.stringify(stop)).join(',\n')}]`;
}

export function valueCompareGradients(a: unknown, b: unknown): boolean {
  return JSON.stringify(a) === JSON.stringify(b);
}
