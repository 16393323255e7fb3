import { EventManager, getComingTime, getForecastTime, giveTimeBack, products, whenDue } from '@kovraCore';
import { derived, get, readable, writable } from 'svelte/store';
import { lookForRuns } from '../../shared/forecast/model-runs/index';
import type { TimelineCalendar } from '../../shared/time/timeline/index';
import { points2string } from './loadRouteData';
import { rpHoverPosition, rpSpeedEnabled, rpTsDuration, rpWaypoints } from './routeStores';

const mapDelayMs = 200;

/** The times of the forecast that the trip's weather comes from, whatever the map shows. */
export const rpCalendar = readable<TimelineCalendar | null>(null, (set) => {
  let isKnown = false;
  const load = async () => {
    const calendar = await products.ecmwf.getCalendar().catch(() => undefined);
    if (calendar) set(calendar);
    isKnown ||= Boolean(calendar);
  };
  void load();
  const stops = [lookForRuns(load), whenDue(() => !isKnown, load)];
  return () => stops.forEach((stop) => stop());
});

const departure = writable(getForecastTime());

/** The time of departure: a time beyond the forecast is refused. */
export const rpTsStart = {
  subscribe: departure.subscribe,
  set(ts: number): void {
    if (ts < (get(rpCalendar)?.end ?? Infinity)) departure.set(ts);
  },
};

/** The time of arrival. */
export const rpTsEnd = derived([departure, rpTsDuration], ([start, duration]) => start + duration);

export const departAtMapTime = (): void => departure.set(getComingTime() ?? Date.now());

/** The trip that the planner had last, with the map's time before it. */
let last: { coords: string; departure: number; mapTime: number } | undefined;

const readCoords = () => points2string(get(rpWaypoints).points);

/** The same route departs as it was left, unless the user has chosen a time on the map since. */
export function resumeTrip(): void {
  if (last?.coords === readCoords() && last.mapTime === getForecastTime()) rpTsStart.set(last.departure);
}

/** When the trip has covered that share of the route. */
const timeAtFraction = (fraction: number): number =>
  Math.round(get(departure) + fraction * get(rpTsDuration));

/**
 * Begins a trip at the map's time, and lets the map show its weather wherever the layer there has a forecast: that at the
 * departure, or what the trip meets at the place that is pointed at. Yields the function that ends it and takes the map
 * back to the departure.
 */
export function startTrip(): () => void {
  const mapTime = getForecastTime();
  let shown = mapTime;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let hoverTimer: ReturnType<typeof setTimeout> | undefined;

  function showNow() {
    clearTimeout(timer);
    giveTimeBack(shown);
  }

  function show(ts = shown) {
    shown = ts;
    clearTimeout(timer);
    timer = setTimeout(showNow, mapDelayMs);
  }

  departAtMapTime();
  const showDeparture = () => show(get(departure));
  const events = new EventManager();
  events.addStoreListener('calendar', () => show());
  events.addStoreListener('timestamp', (ts, UIident) => {
    // A picture of the radar that comes back with the page is no hour that the user has chosen for forecasts.
    if (UIident === 'map' && ts === getForecastTime()) rpTsStart.set(ts);
  });
  const stops = [
    departure.subscribe(showDeparture),
    rpSpeedEnabled.subscribe((isEnabled) => !isEnabled && showDeparture()),
    // A pointer that only passes leaves the map alone.
    rpHoverPosition.subscribe((fraction) => {
      clearTimeout(hoverTimer);
      if (fraction === null || !get(rpSpeedEnabled)) return;
      hoverTimer = setTimeout(() => {
        shown = timeAtFraction(fraction);
        showNow();
      }, mapDelayMs);
    }),
    () => clearTimeout(hoverTimer),
    // A day that has gone gives way to the present.
    rpCalendar.subscribe((calendar) => {
      if (calendar && get(departure) < calendar.start) departure.set(Date.now());
    }),
    () => events.removeListeners(),
  ];
  return () => {
    stops.forEach((stop) => stop());
    shown = get(departure);
    showNow();
    last = { coords: readCoords(), departure: shown, mapTime };
  };
}
