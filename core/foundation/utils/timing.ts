import { HttpError, logError } from '../network/errors';
import { pad } from './texts';

export const tsSecond = 1000;
export const tsMinute = 60 * tsSecond;
export const tsHour = 60 * tsMinute;
export const tsDay = 24 * tsHour;

export function wait(ms: number): Promise<void> {
  return new Promise((done) => setTimeout(done, ms));
}

/** Runs `fn` once, `ms` after the last call of a burst, with that call's arguments. */
export function debounce<Args extends unknown[]>(
  fn: (...args: Args) => unknown,
  ms: number,
): (...args: Args) => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return (...args) => {
    clearTimeout(timer);
    timer = setTimeout(() => fn(...args), ms);
  };
}

/** Runs `fn` at once, then at most once every `ms`; of the calls between only the last one counts. */
export function throttle<Args extends unknown[]>(
  fn: (...args: Args) => unknown,
  ms: number,
): (...args: Args) => void {
  let isOpen = true;
  let latest: Args | undefined;
  const run = (args: Args) => {
    isOpen = false;
    latest = undefined;
    setTimeout(() => {
      isOpen = true;
      if (latest) run(latest);
    }, ms);
    fn(...args);
  };
  return (...args) => {
    if (isOpen) run(args);
    else latest = args;
  };
}

/** Awaits an optional step; a failure is logged and yields the fallback. */
export async function bestEffort<Result, Fallback = Result>(
  moduleName: string,
  step: () => Result | Promise<Result>,
  fallback: Fallback,
  message: string,
): Promise<Awaited<Result> | Fallback> {
  try {
    return await step();
  } catch (error) {
    const status = error instanceof HttpError && error.status ? ` HTTP: ${error.status}` : '';
    logError(moduleName, message + status, error);
    return fallback;
  }
}

export interface LocalTime {
  h: number;
  m: number;
  /** Day of the month. */
  day: number;
  /** 0 is Sunday. */
  weekDay: number;
  yearMonthDay: string;
}

export function toLocalTime(ts: number, offsetHours: number): LocalTime {
  const date = new Date(ts + offsetHours * tsHour);
  return {
    h: date.getUTCHours(),
    m: date.getUTCMinutes(),
    day: date.getUTCDate(),
    weekDay: date.getUTCDay(),
    yearMonthDay: `${pad(date.getUTCFullYear(), 4)}-${pad(date.getUTCMonth() + 1)}-${pad(date.getUTCDate())}`,
  };
}

/** The UTC year, month, day and hour in the places `$1` to `$4` of the pattern. */
export function getPathFromTs(ts: number, pattern = '$1$2$3$4'): string {
  return new Date(ts).toISOString().replace(/^(\d+)-(\d+)-(\d+)T(\d+).*$/, pattern);
}

/** Until the page has nothing better to do. */
export const waitForIdleTime = (): Promise<unknown> =>
  new Promise((resolve) => {
    if (typeof requestIdleCallback === 'function') requestIdleCallback(resolve);
    else setTimeout(resolve, 300);
  });
