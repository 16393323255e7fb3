import type { Calendar } from '../../catalogue/Calendar';
import { overlays } from '../../catalogue/overlays';
import { products } from '../../catalogue/products';
import type { OverlayIdent, ProductIdent } from '../../foundation/page/rootScope';
import { store } from '../../foundation/settings/store';
import type { StoredCalendar } from '../../foundation/settings/StoreValues';
import { clamp, tsDay, tsHour } from '../../foundation/utils';
import { getAvailableLevels } from './levelUtils';

/** Whoever was away for longer begins anew. */
export const longestPauseMs = tsHour;

const shortestAccumulationHours = 12;

/** What the user moves the map's time with. A product without any shows the present, or its latest picture. */
type TimeControl = 'time bar' | 'days' | 'player' | undefined;

/**
 * The hour that the user has chosen for forecasts, and the map's time that stands for it or in its place: beside it on the time
 * bar, a layer's own, or the end of a shorter forecast.
 */
let kept: { forecastTime: number; shown: number } | undefined;

/** The moment that the map took for the present last; the start's own stands in the settings. */
let present: number | undefined;

const takePresent = (): number => (present = Date.now());

const isClocksHour = (ts: number) => Math.round(ts / tsHour) === Math.round(Date.now() / tsHour);

/** Leaves a level that the overlay does not have. */
export function checkLevel(overlay: OverlayIdent): void {
  const { usesLevelsRange, hasMoreLevels } = overlays[overlay];
  const levels = store.get('availLevels');
  if (usesLevelsRange || (hasMoreLevels && levels.includes(store.get('level')))) return;
  store.set('level', levels[0] ?? 'surface');
}

export function fitLevel(overlay: OverlayIdent, product: ProductIdent): void {
  store.set('availLevels', getAvailableLevels(overlay, product));
  checkLevel(overlay);
}

type Steps = Pick<Calendar, 'start' | 'timestamps'>;

/** In a forecast by days, today's step is at a midnight of UTC, which may come before the device's own. */
const isTodaysStep = (timestamp: number, { start, timestamps }: Steps) =>
  timestamp === timestamps.findLast((ts) => ts <= start);

/** A day that has gone gives way to the present. */
const hasPassed = (timestamp: number, calendar: Steps) =>
  timestamp < calendar.start && !isTodaysStep(timestamp, calendar);

const clampToCalendar = (timestamp: number, calendar: Steps & { end: number }) =>
  isTodaysStep(timestamp, calendar) ? timestamp : clamp(timestamp, calendar.start, calendar.end);

/** The moment within what the calendar covers. So are the hours over which the overlay sums up from there on. */
function fitTime(overlay: OverlayIdent, wanted: number): number {
  const calendar = store.get('calendar');
  if (!calendar) return wanted;
  const { end } = calendar;
  const fitted = clampToCalendar(wanted, calendar);
  if (!overlay.endsWith('Accu') || fitted + store.get('acRange') * tsHour <= end) return fitted;
  const hoursLeft = Math.floor((end - fitted) / tsHour);
  store.set('acRange', Math.max(hoursLeft, shortestAccumulationHours));
  return Math.min(fitted, end - shortestAccumulationHours * tsHour);
}

function getTimeControl(ident: ProductIdent): TimeControl {
  if (ident === 'radar' || ident === 'satellite') return 'player';
  const { category, isDaily } = products[ident];
  if (category !== 'forecast') return undefined;
  return isDaily ? 'days' : 'time bar';
}

/** The forecast between whose hours the user chooses. */
const getBarCalendar = () =>
  getTimeControl(store.get('product')) === 'time bar' ? store.get('calendar') : null;

/** The hour that the map names at this time. Null where it names none, but days or what there is. */
export function getNamedHour(timestamp: number): number | null {
  const control = getTimeControl(store.get('product'));
  if (control !== 'time bar' && control !== 'player') return null;
  return getBarCalendar()?.getStep(timestamp) ?? timestamp;
}

/** Of a time in the forecast, the hour whose weather the map draws for it. */
function nameHour(timestamp: number): number {
  const calendar = getBarCalendar();
  return calendar && timestamp <= calendar.end ? calendar.getStep(timestamp) : timestamp;
}

/** The hour that the next forecast on the map takes up, also while a radar plays or a layer holds a time of its own. */
export function getForecastTime(): number {
  const timestamp = store.get('timestamp');
  return kept?.shown === timestamp ? kept.forecastTime : timestamp;
}

/**
 * The same as far as somebody has chosen it. Null for the present, which moves on: whoever keeps an hour for later keeps this
 * one.
 */
export function getChosenTime(): number | null {
  const forecastTime = getForecastTime();
  return forecastTime === (present ?? store.getDefault('timestamp')) ? null : forecastTime;
}

/**
 * What an hour that was kept, null for the present, has become for a user who was away for so long: after a long pause one that
 * has passed is not chosen any more.
 */
export const outlastPause = (chosen: number | null, awayMs: number): number | null =>
  chosen !== null && chosen < Date.now() && awayMs > longestPauseMs ? null : chosen;

const getUtcDay = (ts: number) => Math.floor(ts / tsDay);

/**
 * The hour that the user has chosen with the control that is there: the time bar, or the player of radar and satellite.
 * Where the map's layer has none, or days only, the one chosen before. A tool for a place shows this one, not what a layer
 * writes for itself; it may change with the map's `timestamp` and `product`.
 */
export function getOwnTime(): number {
  const hasControl = getBarCalendar() ?? getTimeControl(store.get('product')) === 'player';
  return hasControl ? store.get('timestamp') : getForecastTime();
}

/** The same for a tool that shows weather: what the map draws for that time of a forecast is the weather of this hour. */
export const getOwnHour = (): number => nameHour(getOwnTime());

/**
 * What a link to the map tells of its time: the hour or day that its sender has chosen and sees. Null for the present, and
 * where the map's layer leaves no choice or plays.
 */
export function getLinkedTime(): number | null {
  const control = getTimeControl(store.get('product'));
  if (control === 'time bar') return getChosenTime() === null ? null : getOwnHour();
  const day = store.get('timestamp');
  return control === 'days' && getUtcDay(day) > getUtcDay(Date.now()) ? day : null;
}

/**
 * Comes before each change of the map's time. Whoever has moved the time bar means the hour that the map names there, and the
 * present where it would name the same for that.
 */
export function noteMove(timestamp: number): void {
  if (timestamp === store.get('timestamp') || timestamp === kept?.shown) return;
  const { timestamps: [first = 0] = [], start = 0 } = getBarCalendar() ?? {};
  const hour = nameHour(timestamp);
  kept = { forecastTime: timestamp, shown: timestamp };
  // Another run may have what lies before this one.
  if (timestamp < first) return;
  if (hour === nameHour(Date.now())) kept.forecastTime = takePresent();
  // None shows an hour of yesterday.
  else if (hour >= start) kept.forecastTime = hour;
}

/**
 * The hour for forecasts, while the map shows another time. Those who follow the user's hour hear of it, also where the map's
 * own time stays.
 */
export function keep(forecastTime: number, shown: number): void {
  kept = { forecastTime, shown };
  store.set('timestamp', shown, { forceChange: true });
}

/** Moves the map's time for a layer whose times are no hours of a forecast. */
export const showLayerTime = (timestamp: number): void => keep(getForecastTime(), timestamp);

/** From now on nobody has chosen an hour. */
export const showPresent = (): void => void store.set('timestamp', takePresent());

/**
 * Shows the hour on the map or, where that has no time bar or ends earlier, keeps it for the next forecast. The time bar
 * stands at `moment`, which may lie between two hours.
 */
function takeForecastTime(
  forecastTime: number,
  product: ProductIdent,
  overlay: OverlayIdent,
  moment = forecastTime,
): void {
  const control = getTimeControl(product);
  if (control === 'time bar') return keep(forecastTime, fitTime(overlay, moment));
  const isGoingOn = control && control === getTimeControl(store.get('product'));
  let layerTime = isGoingOn ? store.get('timestamp') : forecastTime;
  const calendar = store.get('calendar');
  // The time bar of a forecast is still there, and would move a time before the data itself.
  if (calendar) layerTime = clampToCalendar(Math.max(layerTime, calendar.refTimeTs), calendar);
  keep(forecastTime, layerTime);
}

/** Where nobody has chosen an hour, or the forecast has it no more, there is the present. */
function findForecastTime(chosen: number | null): number {
  const calendar = store.get('calendar');
  return chosen === null || (calendar && hasPassed(chosen, calendar)) ? takePresent() : chosen;
}

/** The hour that the user had chosen for forecasts some while ago, if any, holds again, in this one or the next. */
export function giveTimeBack(chosen: number | null): void {
  takeForecastTime(findForecastTime(chosen), store.get('product'), store.get('overlay'));
}

/** Comes when the user does, who was away for so long. */
export function renewTime(awayMs: number): void {
  if (outlastPause(getChosenTime(), awayMs) === null) giveTimeBack(null);
}

/** Whether nobody has chosen an hour, and the clock has come to another one than that of the present that was taken. */
export const isPresentOver = (): boolean => getChosenTime() === null && !isClocksHour(getForecastTime());

/**
 * Comes with what the map is about to show, and with each renewal. While the user looks on, that moves only a time that the
 * forecast has no more: a passed hour that the same model's newer run lacks gives way to the present.
 */
export function takeCalendar(
  calendar: StoredCalendar | null,
  product: ProductIdent,
  overlay: OverlayIdent,
): void {
  const former = store.get('calendar');
  const isNewerRun =
    calendar && former?.productIdent === calendar.productIdent && former.refTimeTs < calendar.refTimeTs;
  const isLost = isNewerRun && getForecastTime() < Math.min(calendar.timestamps[0]!, Date.now());
  const chosen = isLost || isPresentOver() ? null : getForecastTime();
  store.set('calendar', calendar);
  const forecastTime = findForecastTime(chosen);
  const moment = getBarCalendar() ? store.get('timestamp') : forecastTime;
  const isNamed = calendar?.getStep(moment) === calendar?.getStep(forecastTime);
  takeForecastTime(forecastTime, product, overlay, isNamed ? moment : forecastTime);
}
