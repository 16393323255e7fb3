import { RequestError, type SandboxRequest } from '../server/routes';

export const minuteMs = 60_000;
export const dayMs = 24 * 60 * minuteMs;

export const floorTo = (ts: number, stepMs: number): number => Math.floor(ts / stepMs) * stepMs;

export const toIso = (ts: number): string => new Date(ts).toISOString();

/** The instants of a step from `first` to `last`. */
export const listTimes = (first: number, last: number, stepMs: number): number[] =>
  Array.from({ length: (last - first) / stepMs + 1 }, (_, i) => first + i * stepMs);

/** Reads the digits YYYYMMDDhhmmss, or fewer of them, whatever stands between; not a number if they are no time. */
export function readDigits(text: string): number {
  const digits = text.replace(/[-/]/g, '').padEnd(14, '0');
  return Date.parse(digits.replace(/^(\d{4})(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)$/, '$1-$2-$3T$4:$5:$6Z'));
}

/** The archives hold the last year, up to the present hour. */
export const getArchiveRange = (now: number) => ({
  minDate: toIso(floorTo(now, dayMs) - 365 * dayMs),
  maxDate: toIso(floorTo(now, 60 * minuteMs)),
});

/** Answers with 404 unless the text names a frame of this step that exists by now. */
export function readFrameTime(text: string, stepMs: number, now: number): number {
  const ts = readDigits(text);
  if (ts % stepMs === 0 && ts <= now && ts > now - 368 * dayMs) return ts;
  throw new RequestError(404, `There is no frame "${text}"`);
}

/** The instant whose state of a frame is asked for: that of `maxt`, else the present. */
export function readRevisionTime({ query }: SandboxRequest, now: number): number {
  const maxt = query.get('maxt');
  const ts = maxt === null ? now : readDigits(maxt);
  if (Number.isNaN(ts)) throw new RequestError(400, `Expected "maxt" as YYYYMMDDhhmmss, got "${maxt}"`);
  return ts;
}
