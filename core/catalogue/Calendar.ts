import type { ProductIdent } from '../foundation/page/rootScope';
import { clamp, findNearestIndex, getPathFromTs, tsDay, tsHour } from '../foundation/utils';

/** What a server tells of a product's latest model run. */
export interface Minifest {
  /** Reference time of the run, an ISO date-time in UTC. */
  ref: string;
  /** Forecast steps in hours after `ref`. */
  dst: [step: number, firstHour: number, lastHour: number][];
  /** When the data were last updated, an ISO date-time. */
  update?: string;
  v?: string;
  info?: string;
}

const weekdays = ['SUN', 'MON', 'TUE', 'WED', 'THU', 'FRI', 'SAT'] as const;

type Weekday = (typeof weekdays)[number];

export interface CalendarDay {
  /** Text keys of the weekday's name in three lengths. */
  displayShort: `${Weekday}3`;
  display: `${Weekday}2`;
  displayLong: Weekday;
  /** Day of the month. */
  day: number;
  middayTs: number;
  start: number;
  end: number;
  hasForecast: boolean;
}

export interface CalendarOptions {
  productIdent: ProductIdent;
  minifest: Minifest;
  minimumHours: number;
}

/** The forecast steps of one model run, in UTC, and the local days over which they spread. */
export class Calendar {
  static readonly weekdays = weekdays;

  /** Local midnight of the date's day, today's without a date. */
  static getMidnight(date?: Date | number | string | null): Date {
    const midnight = date ? new Date(date) : new Date();
    midnight.setHours(0, 0, 0, 0);
    return midnight;
  }

  readonly productIdent: ProductIdent;
  readonly calendarHours: number;
  readonly midnight: Date;
  readonly start: number;
  readonly endOfCal: number;
  readonly end: number;
  readonly days: CalendarDay[] = [];
  readonly timestamps: number[] = [];
  readonly refTimeTs: number;

  constructor({ productIdent, minifest, minimumHours }: CalendarOptions) {
    this.productIdent = productIdent;
    this.midnight = Calendar.getMidnight();
    this.start = this.midnight.getTime();
    this.refTimeTs = Date.parse(minifest?.ref);
    const lastHour = Array.isArray(minifest?.dst) ? minifest.dst.at(-1)?.[2] : undefined;
    if (lastHour !== undefined && !Number.isNaN(this.refTimeTs)) this.createTimestamps(lastHour, minifest);
    const lastStep = this.timestamps.at(-1);
    if (lastStep === undefined) throw new Error(`Invalid minifest for ${productIdent}`);

    this.calendarHours = Math.trunc(Math.max((lastStep - this.start) / tsHour, minimumHours));
    this.endOfCal = this.start + this.calendarHours * tsHour;
    this.end = Math.min(lastStep, this.endOfCal);
    this.createDays();
  }

  boundTs(ts: number): number {
    return clamp(ts, this.start, this.end);
  }

  /** The folder of each step's data on the servers. */
  get paths(): string[] {
    return this.timestamps.map((ts) => getPathFromTs(ts));
  }

  /** The step whose weather stands for a time: the nearest one. Whoever names the hour of that weather names this step. */
  getStep(ts: number): number {
    return this.timestamps[findNearestIndex(this.timestamps, ts, true)!]!;
  }

  /** The data path of the time's step. */
  ts2path(ts: number): string {
    return getPathFromTs(this.getStep(ts));
  }

  createTimestamps(lastHour: number, { dst }: Minifest): void {
    for (const [step, first, last] of dst) {
      // Counting by such a step would never end.
      if (!(step > 0)) continue;
      for (let hour = first; hour <= last && hour <= lastHour; hour += step) {
        this.timestamps.push(this.refTimeTs + hour * tsHour);
      }
    }
    // The search for the nearest step relies on it.
    this.timestamps.sort((a, b) => a - b);
  }

  createDays(): void {
    for (let start = this.start; start < this.endOfCal; start += tsDay) {
      const middayTs = start + tsDay / 2;
      const midday = new Date(middayTs);
      const weekday = weekdays[midday.getDay()]!;
      this.days.push({
        displayShort: `${weekday}3`,
        display: `${weekday}2`,
        displayLong: weekday,
        day: midday.getDate(),
        middayTs,
        start,
        end: start + tsDay,
        hasForecast: start <= this.end,
      });
    }
  }

  add(date: Date, count: number, unit?: 'days' | 'hours'): Date {
    return new Date(date.getTime() + count * (unit === 'days' ? tsDay : tsHour));
  }
}
