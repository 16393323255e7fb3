import { products, utils, type ProductIdent, type StoredCalendar } from '@kovraCore';

const { tsHour, tsDay } = utils;

type Bounds = Pick<StoredCalendar, 'start' | 'refTimeTs' | 'end'>;

/** The ends of what the shown model run has on a time bar, which begins today. */
export const getForecastRange = ({ start, refTimeTs, end }: Bounds): [number, number] => [
  Math.max(start, refTimeTs),
  end,
];

/** Limits a moment to what lies between them. */
export const clampToForecast = (calendar: Bounds, ts: number): number =>
  utils.clamp(ts, ...getForecastRange(calendar));

/**
 * Where a time bar takes the map's time at once. The calendar of the next layer comes before its control: one without
 * hours to choose has a time of its own, which no bar may move.
 */
export function fitToForecast(calendar: StoredCalendar | null, ts: number): number {
  if (!calendar) return ts;
  const { category, isDaily } = products[calendar.productIdent as ProductIdent];
  return category === 'forecast' && !isDaily ? clampToForecast(calendar, ts) : ts;
}

const aliases: Record<string, string> = { ArrowUp: 'ArrowRight', ArrowDown: 'ArrowLeft' };

/**
 * Where a key takes a time control that tells `ts`: to the next of its `steps`, by a day, or to an end. Without any steps
 * they are the full hours of UTC, as those of forecasts are; in some zones the clock's own lie between them.
 */
export function getMomentOfKey(
  key: string,
  ts: number,
  start: number,
  end: number,
  steps = [Math.ceil(ts / tsHour - 1) * tsHour, Math.floor(ts / tsHour + 1) * tsHour],
): number | undefined {
  const moments: Record<string, number> = {
    ArrowRight: steps.find((step) => step > ts) ?? end,
    ArrowLeft: steps.findLast((step) => step < ts) ?? start,
    PageUp: ts + tsDay,
    PageDown: ts - tsDay,
    Home: start,
    End: end,
  };
  const moment = moments[aliases[key] ?? key];
  return moment === undefined ? undefined : utils.clamp(moment, start, end);
}

/** The same for the map's time, which stands for an hour of the forecast. */
export const getStepOfKey = (
  calendar: Pick<StoredCalendar, 'getStep' | 'timestamps'>,
  key: string,
  ts: number,
  start: number,
  end: number,
): number | undefined => getMomentOfKey(key, calendar.getStep(ts), start, end, calendar.timestamps);

const hoursPerNotch = 3;
const notchPx = 100;
const linesPerNotch = 3;

/** Where a mouse wheel takes a time control that is at `ts`. */
export function getMomentOfWheel({ deltaX, deltaY, deltaMode }: WheelEvent, ts: number): number {
  const notches = (deltaY || deltaX) / (deltaMode === WheelEvent.DOM_DELTA_LINE ? linesPerNotch : notchPx);
  return ts + notches * hoursPerNotch * tsHour;
}
