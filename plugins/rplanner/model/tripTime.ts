import {
  EventManager,
  getChosenTime,
  getComingTime,
  getForecastTime,
  giveTimeBack,
  location,
  onReturn,
  outlastPause,
  products,
  whenDue,
  type Calendar,
} from '@kovraCore';
import { derived, get, readable, writable } from 'svelte/store';
import { findCalendar, lookForRuns } from '../../shared/forecast/model-runs/index';
import { writeRoute } from './plannedRoute';
import { rpHoverPosition, rpSpeedEnabled, rpTsDuration, rpWaypoints } from './routeStores';

const mapDelayMs = 200;

/** The times of the forecast that the trip's weather comes from, whatever the map shows. */
export const rpCalendar = readable<Calendar | null>(null, (set) => {
  let isKnown = false;
  const load = async () => {
    const known = await products.ecmwf.getCalendar().catch(() => undefined);
    if (!known) return;
    isKnown = true;
    set(known);
    // A slow server tells of a new day or run a moment later.
    set((await findCalendar('ecmwf')) ?? known);
  };
  void load();
  const stops = [lookForRuns(load), whenDue(() => !isKnown, load)];
  return () => stops.forEach((stop) => stop());
});

const departure = writable(getForecastTime());
/** The latest departure that nobody has chosen. */
let present: number | undefined;

/**
 * The time of departure. One beyond the forecast is refused. The earliest is today's midnight, or the beginning of the
 * forecast if that comes later: its weather would else pass for that of an earlier hour.
 */
export const rpTsStart = {
  subscribe: departure.subscribe,
  set(ts: number): void {
    const { start = ts, refTimeTs = ts, end = Infinity } = get(rpCalendar) ?? {};
    if (ts < end) departure.set(Math.max(ts, start, refTimeTs));
  },
};

/** The time of arrival. */
export const rpTsEnd = derived([departure, rpTsDuration], ([start, duration]) => start + duration);

/** The departure for whoever keeps it for later: null for the present, which moves on. */
export const getDeparture = (): number | null => (get(departure) === present ? null : get(departure));

/** Null takes the map to the present, too. */
export function departAt(chosen: number | null): void {
  if (chosen === null) {
    giveTimeBack(null);
    present = getForecastTime();
  }
  departure.set(chosen ?? getForecastTime());
}

export const departAtMapTime = (): void => departAt(getComingTime());

/** The trip goes on that was left so long ago: a chosen departure holds until it is over. */
export function departAgain(chosen: number | null, awayMs: number): void {
  const isOver = chosen !== null && outlastPause(chosen + get(rpTsDuration), awayMs) === null;
  departAt(isOver ? null : chosen);
}

/** The trip that the planner had last, with the hour that was chosen on the map once the planner had closed. */
let last: { coords: string; departure: number | null; leftAt: number; mapTime: number | null } | undefined;

const readCoords = () => writeRoute(get(rpWaypoints));

/** The same route departs as it was left, unless the user has chosen another time on the map since. */
export function resumeTrip(): void {
  if (last?.coords !== readCoords() || last.mapTime !== getChosenTime()) return;
  departAgain(last.departure, Date.now() - last.leftAt);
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
  departAtMapTime();
  /** How much of the trip lies behind the place whose weather the map shows. */
  let shown = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let hoverTimer: ReturnType<typeof setTimeout> | undefined;

  function showNow() {
    clearTimeout(timer);
    giveTimeBack(timeAtFraction(shown));
  }

  function show() {
    clearTimeout(timer);
    timer = setTimeout(showNow, mapDelayMs);
  }

  function showDeparture() {
    shown = 0;
    location.keepChoice({ time: getDeparture() });
    show();
  }

  /** The map goes on showing the same place on the way. */
  function renewDeparture(awayMs: number) {
    const former = shown;
    departAgain(getDeparture(), awayMs);
    shown = former;
    showNow();
  }

  const events = new EventManager();
  events.addStoreListener('calendar', show);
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
        shown = fraction;
        showNow();
      }, mapDelayMs);
    }),
    () => clearTimeout(timer),
    () => clearTimeout(hoverTimer),
    // A day that has gone gives way to the present.
    rpCalendar.subscribe((calendar) => {
      if (calendar && get(departure) < calendar.start) departAt(null);
    }),
    onReturn((cause, awayMs) => {
      if (cause === 'user') renewDeparture(awayMs);
    }),
    () => events.removeListeners(),
  ];
  return () => {
    stops.forEach((stop) => stop());
    const trip = { coords: readCoords(), departure: getDeparture(), leftAt: Date.now() };
    giveTimeBack(trip.departure);
    location.keepChoice({ time: undefined });
    // Whoever leads back from the planner gives the map its former time first.
    setTimeout(() => (last = { ...trip, mapTime: getChosenTime() }));
  };
}
