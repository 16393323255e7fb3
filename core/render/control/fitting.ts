import type { Calendar } from '../../catalogue/Calendar';
import { overlays } from '../../catalogue/overlays';
import { products } from '../../catalogue/products';
import type { OverlayIdent, ProductIdent } from '../../foundation/page/rootScope';
import { store } from '../../foundation/settings/store';
import { clamp, tsHour } from '../../foundation/utils';
import { getAvailableLevels } from './levelUtils';

const shortestAccumulationHours = 12;

/** The user's own time, while a product without a forecast holds another one. */
let ownTime: { timestamp: number; replacedBy: number } | undefined;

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

/** A time that was chosen some while ago, as it holds now. */
export function renewTime(timestamp: number): number {
  const calendar = store.get('calendar');
  return calendar && hasPassed(timestamp, calendar) ? Date.now() : timestamp;
}

/** Moves the time, and the hours over which the overlay sums up, into what the calendar covers. */
export function fitTime(overlay: OverlayIdent, wanted = store.get('timestamp')): void {
  const calendar = store.get('calendar');
  if (!calendar) return;
  const { start, end } = calendar;
  const fitted = isTodaysStep(wanted, calendar) ? wanted : clamp(wanted, start, end);
  if (fitted !== store.get('timestamp')) store.set('timestamp', fitted);
  if (!overlay.endsWith('Accu') || fitted + store.get('acRange') * tsHour <= end) return;
  const hoursLeft = Math.floor((end - fitted) / tsHour);
  if (hoursLeft < shortestAccumulationHours) {
    store.set('timestamp', end - shortestAccumulationHours * tsHour);
  }
  store.set('acRange', Math.max(hoursLeft, shortestAccumulationHours));
}

/** The time that the user has chosen, also while the map holds another one. */
const readOwnTime = (timestamp = store.get('timestamp')) =>
  ownTime?.replacedBy === timestamp ? ownTime.timestamp : timestamp;

/**
 * The hour that the user has chosen with the control that is there, such as the time bar or the radar's player; where the
 * map's layer has none, the one chosen before. A tool for a place shows this one, not what a layer writes for itself.
 */
export const getOwnTime = (): number => readOwnTime();

/** The hour that the next forecast on the map takes up, also while a radar plays or a layer holds a time of its own. */
export const getForecastTime = (): number => readOwnTime();

/** Nobody chooses a time on the outdoor map, among warnings or for an analysis: the next forecast gives the own one back. */
function takeOwnTime(wanted: number, product: ProductIdent, overlay: OverlayIdent): void {
  const calendar = store.get('calendar');
  const hasForecast = products[product].category === 'forecast';
  // The time bar of a forecast is still there, and would move a time before the data itself.
  if (calendar) fitTime(overlay, hasForecast ? wanted : Math.max(wanted, calendar.refTimeTs));
  // The player of radar and satellite keeps it for the forecast that follows.
  else store.set('timestamp', wanted);
  ownTime = hasForecast ? undefined : { timestamp: wanted, replacedBy: store.get('timestamp') };
}

/** A calendar that is renewed while the user looks on moves only a time that has gone with its day, to the present. */
export function takeCalendar(
  calendar: Calendar | undefined,
  product: ProductIdent,
  overlay: OverlayIdent,
): void {
  const former = store.get('calendar');
  let wanted = readOwnTime();
  store.set('calendar', calendar ?? null);
  const hasDayTurned = calendar && former && former.start < calendar.start;
  if (hasDayTurned && hasPassed(wanted, calendar)) wanted = Date.now();
  takeOwnTime(wanted, product, overlay);
}

/**
 * For a control whose times are no moments for other layers: what the user had chosen before it holds again, now or from
 * the next forecast on. Where the control tells at which time it has ended, one that was chosen since stays.
 */
export function giveTimeBack(before: number, endedAt = readOwnTime()): void {
  const calendar = store.get('calendar');
  const fitted = calendar ? clamp(endedAt, calendar.start, calendar.end) : endedAt;
  if (![endedAt, fitted].includes(readOwnTime())) return;
  takeOwnTime(renewTime(before), store.get('product'), store.get('overlay'));
}
