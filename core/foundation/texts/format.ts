import { store } from '../settings/store';
import { t, type TextKey } from './trans';
import { isValidNumber, pad, smoothstep, template, tsDay, tsHour, tsMinute, tsSecond } from '../utils';

export type HourFormatter = (hour: number, minute?: number) => string;

function usTime(hour: number, minute?: number): string {
  const minutes = minute == null ? '' : `:${pad(minute)}`;
  return `${hour % 12 || 12}${minutes} ${hour >= 12 ? 'PM' : 'AM'}`;
}

export function euTime(hour: number, minute?: number): string {
  return `${hour}:${pad(minute ?? 0)}`;
}

/** The formatter for the clock style that the user has now. */
export function getHoursFunction(): HourFormatter {
  return store.get('hourFormat') === '12h' ? usTime : euTime;
}

export function tsToFormattedTime(ts: number): string {
  const date = new Date(ts);
  return getHoursFunction()(date.getHours(), date.getMinutes());
}

export function hourUTC(ts: number): string {
  return `${pad(new Date(ts).getUTCHours())}:00Z`;
}

export function hourMinuteUTC(ts: number): string {
  const date = new Date(ts);
  return `${pad(date.getUTCHours())}:${pad(date.getUTCMinutes())}Z`;
}

/** An offset in hours as +05:30. */
export function utcOffsetStr(hours: number): string {
  const minutes = Math.round(Math.abs(hours) * 60);
  const sign = hours < 0 && minutes > 0 ? '-' : '+';
  return `${sign}${pad(Math.floor(minutes / 60))}:${pad(minutes % 60)}`;
}

/** Groups the digits before the decimal point by three. */
export function thousands(value: number | string | null | undefined): string {
  if (value == null) return '';
  return String(value).replace(/^-?\d+/, (whole) => whole.replace(/\B(?=(\d{3})+$)/g, ','));
}

export function m2feetFormatted(metres: number, roundToHundreds = false): string {
  const feet = Math.round(metres * 3.28084);
  return thousands(roundToHundreds ? Math.round(feet / 100) * 100 : feet);
}

const compassKeys = [
  'DIRECTION_N',
  'DIRECTION_NE',
  'DIRECTION_E',
  'DIRECTION_SE',
  'DIRECTION_S',
  'DIRECTION_SW',
  'DIRECTION_W',
  'DIRECTION_NW',
  'DIRECTION_N',
] satisfies TextKey[];

/** The compass word of a direction in degrees. */
export function stringDir(degrees: number | null | undefined): string {
  const key = isValidNumber(degrees) && compassKeys[Math.floor((degrees + 22.5) / 45)];
  return key ? t[key] : '-';
}

/** The formatter for the direction style that the user has now. */
export function getDirFunction(): (degrees: number | null | undefined) => string {
  if (!store.get('numDirection')) return stringDir;
  return (degrees) => (isValidNumber(degrees) ? `${degrees}°` : '-');
}

export function obsoleteClass(seconds: number, limitMinutes = 30): 'fresh' | 'normal' | 'obsolete' {
  const ageMinutes = (Date.now() / 1000 - seconds) / 60;
  if (ageMinutes < 0.3 * limitMinutes) return 'fresh';
  return ageMinutes < limitMinutes ? 'normal' : 'obsolete';
}

export interface HowOldOptions {
  /** The age itself, in minutes. */
  diffMin?: number | string;
  /** A time in ms, */
  ts?: number;
  /** or in minutes since the epoch, */
  min?: number;
  /** or in seconds since the epoch. */
  ux?: number;
  translate?: boolean;
  /** Compact form with "in " and " ago". */
  useAgo?: boolean;
  /** When false, a time to come counts as now. */
  useFuture?: boolean;
}

function getAgeMinutes({ diffMin, ts, min, ux }: HowOldOptions): number | undefined {
  if (diffMin != null) return Number(diffMin);
  if (ts != null) return Math.floor((Date.now() - ts) / tsMinute);
  if (min != null) return Math.floor(Date.now() / tsMinute - min);
  if (ux != null) return Math.floor((Date.now() / 1000 - ux) / 60);
  return undefined;
}

function translateAge(minutes: number, isFuture: boolean): string {
  const hours = Math.floor(minutes / 60);
  if (minutes === 0) return t.NOW;
  if (minutes < 60) {
    return template(isFuture ? t.METAR_MIN_LATER : t.METAR_MIN_AGO, { DURATION: minutes });
  }
  if (minutes < 240) {
    const values = { DURATION: hours, DURATIONM: minutes - hours * 60 };
    return template(isFuture ? t.METARS_H_M_LATER : t.METARS_H_M_AGO, values);
  }
  if (minutes < 1440)
    return template(isFuture ? t.METAR_HOURS_LATER : t.METAR_HOURS_AGO, { DURATION: hours });
  const values = { DURATION: Math.floor(hours / 24) };
  return template(isFuture ? t.METARS_DAYS_LATER : t.METARS_DAYS_AGO, values);
}

/** How long ago or ahead a time is; empty without a time. */
export function howOld(options: HowOldOptions): string {
  const { translate = false, useAgo = false, useFuture = true } = options;
  const age = getAgeMinutes(options);
  if (age === undefined || Number.isNaN(age)) return '';
  const isFuture = age < 0 && useFuture;
  const minutes = age < 0 && !useFuture ? 0 : Math.abs(age);
  if (translate) return translateAge(minutes, isFuture);

  let text = `${Math.floor(minutes / 60)}h ${Math.floor(minutes % 60)}m`;
  if (minutes >= 1440) text = `${Math.floor(minutes / 1440)}d`;
  else if (minutes < 60) text = `${Math.floor(minutes)}m`;
  if (!useAgo) return text;
  return isFuture ? `in ${text}` : `${text} ago`;
}

/** Such as "5m ago", for what can't lie ahead: if it seems to, the device's clock is slow, and it counts as now. */
export const howLongAgo = (ts: number): string => howOld({ ts, translate: true, useFuture: false });

/** The distance between now and a time, before or after it. */
export function countdown(ts: number, { showSeconds = false }: { showSeconds?: boolean } = {}): string {
  const distance = Math.abs(ts - Date.now());
  const days = Math.floor(distance / tsDay);
  const hours = Math.floor((distance % tsDay) / tsHour);
  const minutes = Math.floor((distance % tsHour) / tsMinute);
  const seconds = Math.floor((distance % tsMinute) / tsSecond);
  const parts: string[] = [];
  if (days) parts.push(template(t.DURATION_DAYS, { days }));
  if (days || hours) parts.push(template(t.DURATION_H_M, { hours, minutes }));
  else if (minutes) parts.push(template(t.DURATION_MIN, { minutes }));
  if (showSeconds && (parts.length || seconds)) parts.push(template(t.DURATION_SECONDS, { seconds }));
  if (parts.length) return parts.join(' ');
  return template(showSeconds ? t.DURATION_SECONDS : t.DURATION_MIN, { seconds: 1, minutes: 1 });
}

export function formatElapsedMs(ms: number): string {
  const total = Math.round(ms / tsMinute);
  const hours = Math.floor(total / 60);
  const minutes = total % 60;
  if (!hours) return template(t.DURATION_MIN, { minutes });
  return template(minutes ? t.DURATION_H_M : t.DURATION_HOURS, { hours, minutes });
}

function toDegreesMinutesSeconds(value: number): string {
  // 14.1 degrees are a hair less than 50,760 seconds in binary.
  const seconds = Math.floor(Math.abs(value) * 3600 + 1e-6);
  return `${Math.floor(seconds / 3600)}°${Math.floor(seconds / 60) % 60}'${seconds % 60}"`;
}

export function DD2DMS(lat: number, lon: number): string {
  const latitude = `${lat < 0 ? 'S' : 'N'}${toDegreesMinutesSeconds(lat)}`;
  return `${latitude}, ${lon >= 0 ? 'E' : 'W'}${toDegreesMinutesSeconds(lon)}`;
}

/** A title as part of an address that people and search engines can read. */
export function seoUrlString(text: string): string {
  return text
    .replace(/[,.]/g, ' ')
    .replace(/₂/g, '2')
    .replace(/₃/g, '3')
    .replace(/\s+/g, '-')
    .replace(/-+/g, '-');
}

export function seoString(text: string): string {
  return seoUrlString(text).replace(/\/+/g, '-');
}

export function seoLang(lang: string): string {
  return lang === 'en' ? '' : `${lang}/`;
}

/** Counts the element's text up to a number of views, after a pause in which the page comes to rest; less motion shows it at once. */
export function animateViews(target: number, element: Element | null | undefined, showLabel = true): void {
  if (!element) return;
  const show = (count: number) => {
    element.textContent = thousands(count) + (showLabel ? ` ${t.VIEWS}` : '');
  };
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return show(target);
  setTimeout(() => {
    const start = Date.now();
    const draw = () => {
      const shown = Math.floor(smoothstep(start, start + 4000, Date.now()) * target);
      show(shown);
      if (shown < target) requestAnimationFrame(draw);
    };
    draw();
  }, 2000);
}
