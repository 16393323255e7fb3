import {
  Calendar,
  EventManager,
  getChosenTime,
  getForecastTime,
  giveTimeBack,
  location,
  onReturn,
  outlastPause,
  products,
  utils,
  whenDue,
} from '@kovraCore';
import { derived, get, readable, writable } from 'svelte/store';
import { findCalendar, lookForRuns } from '../../shared/forecast/model-runs/index';
import { writeRoute } from './plannedRoute';
import { rpHoverPosition, rpTsDuration, rpWaypoints } from './routeStores';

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

/** The one in force: that which was chosen, while the forecast has something of its trip, else the present. */
const departure = writable(getForecastTime());
/** Null for the present. */
let chosenDeparture: number | null = null;

/** The hour that the user has chosen last: a long pause ends it for the map, while the trip goes on. */
let chosenHour: number | null = null;

/** How much of the trip lies behind the place whose weather the map shows. */
const shownFraction = writable(0);

/** The map forgets the place on the way that was pointed at. */
export const showStart = (): void => shownFraction.set(0);

/** The first full hour of UTC that is neither before today nor before the forecast. */
const getFirstHour = ({ start, refTimeTs }: Calendar): number =>
  Math.ceil(Math.max(start, refTimeTs) / utils.tsHour) * utils.tsHour;

/** The nearest hour that an address can name. */
const toFullHour = (ts: number): number => Math.round(ts / utils.tsHour) * utils.tsHour;

/**
 * The time of departure: a full hour once somebody has chosen it. One beyond the forecast is refused. The earliest is today's
 * midnight, or the beginning of the forecast if that comes later: its weather would else pass for that of an earlier hour.
 */
export const rpTsStart = {
  subscribe: departure.subscribe,
  set(ts: number): void {
    const calendar = get(rpCalendar);
    const hour = toFullHour(ts);
    if (calendar && hour >= calendar.end) return;
    showStart();
    departAt(calendar ? Math.max(hour, getFirstHour(calendar)) : hour);
  },
};

/** The time of arrival. */
export const rpTsEnd = derived([departure, rpTsDuration], ([start, duration]) => start + duration);

/** When the trip passes the place that is pointed at, or that the map goes on showing. */
export const rpPassage = derived(
  [departure, rpTsDuration, rpHoverPosition, shownFraction],
  ([start, duration, pointedAt, shown]) => Math.round(start + (pointedAt ?? shown) * duration),
);

/** The departure for whoever keeps it for later: null for the present, which moves on. */
export const getDeparture = (): number | null =>
  get(departure) === chosenDeparture ? chosenDeparture : null;

/** Since when whoever brings the trip back was away: a long pause lasts until they choose an hour again. */
export const getLeftAt = (): number => (chosenHour === null ? 0 : Date.now());

/** Puts the chosen departure in force, or the present, which takes the map along. */
function depart(chosen = chosenDeparture): void {
  chosenDeparture = chosen && toFullHour(chosen);
  const calendar = get(rpCalendar);
  const hasPassed = (ts: number) => calendar !== null && ts < getFirstHour(calendar);
  if (chosenDeparture !== null && !hasPassed(chosenDeparture + get(rpTsDuration)))
    return departure.set(chosenDeparture);
  // The next route is another trip.
  if (get(rpWaypoints).points.length < 2) chosenDeparture = null;
  giveTimeBack(null);
  departure.set(getForecastTime());
}

/** Null for the present. */
export function departAt(chosen: number | null): void {
  chosenHour = chosen;
  depart(chosen);
}

export const departAtMapTime = (): void => departAt(getChosenTime());

/** The trip goes on that was left so long ago. Once it is over, the next one departs at the hour that was chosen last. */
export function departAgain(chosen: number | null, awayMs: number): void {
  const isOver = chosen !== null && outlastPause(chosen + get(rpTsDuration), awayMs) === null;
  chosenHour = outlastPause(chosenHour, awayMs);
  depart(isOver ? chosenHour : chosen);
}

/** Nobody has chosen the departure, and the clock has come to the weather of another hour. */
function isBehindClock(): boolean {
  const calendar = get(rpCalendar);
  if (!calendar || getDeparture() !== null) return false;
  return calendar.getStep(get(departure)) !== calendar.getStep(Date.now());
}

/** The trip that the planner had last, with the hour that was chosen on the map once the planner had closed. */
let last: { coords: string; departure: number | null; leftAt: number; mapTime: number | null } | undefined;

const readCoords = () => writeRoute(get(rpWaypoints));

/** The same route departs as it was left, unless the user has chosen another hour on the map since, or the present. */
export function resumeTrip(): void {
  if (last?.coords !== readCoords()) return;
  const { departure, leftAt, mapTime } = last;
  const awayMs = chosenHour === null ? Date.now() - leftAt : 0;
  // An hour of yesterday has left the map by itself.
  const isOfToday = mapTime !== null && mapTime >= Calendar.getMidnight().getTime();
  if (chosenHour === (isOfToday ? outlastPause(mapTime, awayMs) : null)) departAgain(departure, awayMs);
}

/**
 * Begins a trip at the map's time, and lets the map show its weather wherever the layer there has a forecast: that at the
 * departure, or what the trip meets at the place that is pointed at. Yields the function that ends it and takes the map
 * back to the departure or, if that has passed, to the hour that still counts as chosen.
 */
export function startTrip(): () => void {
  departAtMapTime();
  showStart();
  let timer: ReturnType<typeof setTimeout> | undefined;

  function showNow() {
    clearTimeout(timer);
    shownFraction.update((shown) => get(rpHoverPosition) ?? shown);
    giveTimeBack(get(rpPassage));
  }

  /** A pointer that only passes leaves the map alone. */
  function show() {
    clearTimeout(timer);
    timer = setTimeout(showNow, mapDelayMs);
  }

  function goOn(awayMs = 0) {
    departAgain(chosenDeparture, awayMs);
    showNow();
  }

  const events = new EventManager();
  events.addStoreListener('calendar', show);
  events.addStoreListener('timestamp', (ts, UIident) => {
    if (UIident === 'map') rpTsStart.set(ts);
  });
  const stops = [
    departure.subscribe(() => location.keepChoice({ time: getDeparture() })),
    rpPassage.subscribe(show),
    () => clearTimeout(timer),
    // On another day a trip may be over, and in another view or at another speed, which may also be left again.
    derived([rpCalendar, rpTsDuration, rpWaypoints], () => ({})).subscribe(() => {
      if (chosenDeparture !== null) depart();
    }),
    whenDue(isBehindClock, goOn),
    onReturn((cause, awayMs) => {
      if (cause === 'user') goOn(awayMs);
    }),
    () => events.removeListeners(),
  ];
  return () => {
    stops.forEach((stop) => stop());
    const trip = { coords: readCoords(), departure: getDeparture(), leftAt: Date.now() };
    giveTimeBack(outlastPause(trip.departure, Infinity) ?? chosenHour);
    location.keepChoice({ time: undefined });
    last = { ...trip, mapTime: getChosenTime() };
  };
}
