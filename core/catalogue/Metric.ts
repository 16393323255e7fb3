import { broadcast } from '../foundation/events/broadcast';
import { thousands } from '../foundation/texts/format';
import { store } from '../foundation/settings/store';
import type { Legend } from './legends';

export interface MetricUnit {
  /** From the data unit into this one; within `backConv` from this unit into the data unit. */
  conversion: (value: number) => number;
  /** Decimal places; negative ones round to tens or hundreds. */
  precision: number;
  /** Shown instead of the unit's own name. */
  label?: string;
  /** Shown for a missing value. */
  na?: string;
}

export type MetricUnits = Record<string, MetricUnit>;

/** Other metric's ident: unit of this metric to the unit that the other one then takes. */
export type MetricCohesion = Record<string, Record<string, string>>;

export interface MetricOptions {
  ident: string;
  /** Units in the order in which settings offer them. */
  conv?: MetricUnits;
  backConv?: MetricUnits;
  /** The default unit, then that of users of imperial units where it differs. */
  defaults?: readonly [unit: string, imperialUnit?: string, ...rest: string[]];
  cohesion?: MetricCohesion;
  /** Text between number and unit. */
  separator?: string;
  /** Widgets and watches show the quantity too. */
  nativeSync?: boolean;
  legend?: Legend;
}

export const rtrnSelf = (value: number): number => value;

/** A quantity with its units and the one that the user has chosen, kept under the store key `metric_<ident>`. */
export abstract class Metric {
  declare readonly ident: string;
  declare readonly key: `metric_${string}`;
  declare cohesion: MetricCohesion | undefined;
  declare conv: MetricUnits;
  declare backConv: MetricUnits | undefined;
  declare separator: string;
  declare defaults: readonly [unit: string, imperialUnit?: string, ...rest: string[]];
  declare nativeSync: boolean;
  declare legend: Legend | undefined;
  /** The unit in use. */
  declare metric: string;
  /** Values must be shown through `convertValue`: the bare number says nothing. */
  useConvertValue?: boolean;

  constructor(options: MetricOptions) {
    this.initProperties();
    Object.assign(this, options, { key: this.createKey(options.ident) });
    store.insert(this.key, {
      def: this.getDefault(),
      allowed: this.listMetrics(),
      save: true,
      sync: true,
      nativeSync: this.nativeSync,
    });
    this.metric = store.get(this.key);
    store.on(this.key, this.onMetricChanged, this);
    store.once('defaultUnits', this.setDefault, this);
  }

  /** The value in the unit in use, rounded; see the kinds of metrics. */
  abstract convertNumber(value: number, precision?: number | null, unit?: string, back?: boolean): number;

  /** Defaults that the options may replace. */
  initProperties(): void {
    this.separator = '';
    this.nativeSync = false;
  }

  createKey(ident: string): `metric_${string}` {
    return `metric_${ident}`;
  }

  /** The value with its unit, such as `1,013 hPa`, or in words; empty without a value. */
  convertValue(
    value: number | null | undefined,
    separator?: string,
    suffix?: string,
    precision?: number,
  ): string {
    return value == null || Number.isNaN(value) ? '' : this.describe(value, separator, suffix, precision);
  }

  protected describe(value: number, separator?: string, suffix?: string, precision?: number): string {
    const number = this.convertNumber(value, precision);
    const text = number >= 1000 ? thousands(number) : String(number);
    const unit = this.conv[this.metric]?.label || this.metric;
    return text + (separator || this.separator) + unit + (suffix ?? '');
  }

  na(): string {
    return this.conv[this.metric]?.na || '-';
  }

  listMetrics(): string[] {
    return Object.keys(this.conv);
  }

  howManyMetrics(): number {
    return this.listMetrics().length;
  }

  /** Related quantities follow into the same system of units unless `noCohesion` is set. */
  setMetric(unit: string, noCohesion = false): void {
    store.set(this.key, unit);
    if (noCohesion) return;
    for (const [ident, units] of Object.entries(this.cohesion ?? {})) {
      const related = units[unit];
      if (related) store.set(this.createKey(ident), related);
    }
  }

  cycleMetric(): void {
    if (this.legend?.isDiscrete) return;
    const units = this.legend?.description ?? this.listMetrics();
    this.setMetric(units[(units.indexOf(this.metric) + 1) % units.length]!);
  }

  getDefault(): string {
    const [unit, imperialUnit] = this.defaults;
    return (store.get('defaultUnits') === 'imperial' && imperialUnit) || unit;
  }

  /** A unit that the user has chosen stays. */
  setDefault(): void {
    store.setDefault(this.key, this.getDefault());
    this.metric = store.get(this.key);
  }

  onMetricChanged(unit: string): void {
    this.metric = unit;
    broadcast.emit('metricChanged', this.ident, unit);
  }
}
