import { products, store } from '@kovraCore';
import { derived, get, writable } from 'svelte/store';
import { rpHoverPosition, rpSpeedEnabled, rpTsDuration } from './routeStores';

const hoverIdent = 'rplannerHover';
const mapDelayMs = 200;

const departure = writable(store.get('timestamp'));
let departureTimer: ReturnType<typeof setTimeout> | undefined;
/** What the map shows for a place on the way. */
let timeOnWay: number | undefined;

/** A new calendar repeats the time, or cuts it off at its own end, which makes it no departure. */
function isStillOnWay(ts: number): boolean {
  const end = store.get('calendar')?.end ?? Infinity;
  return ts === timeOnWay || (ts === end && get(departure) < end && end < (timeOnWay ?? 0));
}

store.on('timestamp', (ts, UIident) => {
  timeOnWay = UIident === hoverIdent || isStillOnWay(ts) ? ts : undefined;
  if (timeOnWay === undefined) departure.set(ts);
});

/** The time of departure. The map follows it; a time beyond the map's forecast is refused. */
export const rpTsStart = {
  subscribe: departure.subscribe,
  set(ts: number): void {
    if (!(ts < (store.get('calendar')?.end ?? -Infinity))) return;
    departure.set(ts);
    clearTimeout(departureTimer);
    departureTimer = setTimeout(() => store.set('timestamp', get(departure)), mapDelayMs);
  },
};

/** The time of arrival. */
export const rpTsEnd = derived([departure, rpTsDuration], ([start, duration]) => start + duration);

export const departAtMapTime = (): void => departure.set(store.get('timestamp'));

/** When the trip has covered that share of the route. */
const timeAtFraction = (fraction: number): number =>
  Math.round(get(departure) + fraction * get(rpTsDuration));

/**
 * Lets the map show the weather that the trip meets at the place that is pointed at. Yields the function that ends it
 * and takes the map back to the departure.
 */
export function showTimeOnWay(): () => void {
  let hoverTimer: ReturnType<typeof setTimeout> | undefined;

  async function showTimeAt(fraction: number) {
    const calendar = await products.ecmwf.getCalendar().catch(() => undefined);
    if (!calendar || get(rpHoverPosition) !== fraction) return;
    store.set('timestamp', Math.min(timeAtFraction(fraction), calendar.end), { UIident: hoverIdent });
  }

  const stopHover = rpHoverPosition.subscribe((fraction) => {
    clearTimeout(hoverTimer);
    if (fraction !== null && get(rpSpeedEnabled)) hoverTimer = setTimeout(showTimeAt, mapDelayMs, fraction);
  });

  const returnToDeparture = () => timeOnWay !== undefined && store.set('timestamp', get(departure));
  const stopSpeed = rpSpeedEnabled.subscribe((isEnabled) => !isEnabled && returnToDeparture());

  return () => {
    stopHover();
    stopSpeed();
    clearTimeout(hoverTimer);
    void returnToDeparture();
  };
}
