import { errors, isFinalStatus, utils, whenDue } from '@kovraCore';
import { derived, get, writable } from 'svelte/store';
import { findCalendar, isOverdue, lookForRuns } from '../../shared/forecast/model-runs/index';
import { loadRouteData, type RouteData, type Trip } from './loadRouteData';
import { rpView, rpWaypoints } from './routeStores';
import { getDeparture, rpTsEnd, rpTsStart } from './tripTime';

export interface LoadingTask {
  status: 'loading' | 'loaded' | 'failed';
  /** While it loads, what the same view showed before. */
  data?: RouteData;
  /** What has failed or grown old is asked for once more. */
  isRetried?: boolean;
  /** There is a newer model run, or should be, and its forecast could not be had. */
  isOutdated?: boolean;
  /** When something could not be had that may come later. */
  failedAt?: number;
}

const timeDelayMs = 500;
/** So long a change waits for the request before it, so that a burst of changes asks only for the last. */
const patienceMs = 3000;

export const loadingTask = writable<LoadingTask>({ status: 'loading' });

const trip = derived([rpView, rpWaypoints, rpTsStart, rpTsEnd], ([view, route, startTs, endTs]): Trip => ({
  view,
  route,
  startTs,
  ...(endTs > startTs && { endTs }),
}));

/** What a server does not have is not asked for again and again. */
const dateFailure = (error: unknown) =>
  isFinalStatus(errors.getHttpErrStatus(error) ?? 0) ? undefined : Date.now();

const getDuration = ({ startTs, endTs = startTs }: Trip) => endTs - startTs;

let generation = 0;
let underWay: Promise<unknown> | undefined;
let timeTimer: ReturnType<typeof setTimeout> | undefined;

/** Asks for what the planner shows now. */
async function requestRouteData(): Promise<void> {
  const { view, route } = get(trip);
  const hasRoute = route.points.length > 1;
  loadingTask.update(({ data }) => ({ status: 'loading', ...(hasRoute && data?.view === view && { data }) }));
  if (hasRoute) await load();
  else dropRequests();
}

/** Asks once more for what has failed. */
export async function retryRouteData(): Promise<void> {
  const { status, isRetried, isOutdated } = get(loadingTask);
  if (isOutdated) return renewForecast();
  if (status !== 'failed' || isRetried) return;
  loadingTask.set({ status, isRetried: true });
  await load();
}

function dropRequests(): number {
  clearTimeout(timeTimer);
  return ++generation;
}

/** Whatever was asked for earlier no longer counts. */
async function load(): Promise<void> {
  const own = dropRequests();
  await (underWay && Promise.race([underWay, utils.wait(patienceMs)]));
  if (own !== generation) return;
  const asked = get(trip);
  const { data: former } = get(loadingTask);
  // Nobody has asked for another trip: the present has moved on.
  const isRenewal =
    former?.route === asked.route &&
    former.startTs !== asked.startTs &&
    getDuration(former) === getDuration(asked) &&
    getDeparture() === null;
  const loading = loadRouteData(asked, former).then(
    (data): LoadingTask => ({ status: 'loaded', data }),
    (error: unknown): LoadingTask => ({
      ...(isRenewal ? { status: 'loaded', data: former, isOutdated: true } : { status: 'failed' }),
      failedAt: dateFailure(error),
    }),
  );
  underWay = loading;
  const outcome = await loading;
  if (underWay === loading) underWay = undefined;
  if (own === generation) loadingTask.set(outcome);
}

/**
 * Brings the forecast of a newer model run, or of the present if that could not be had before. The one that shows stays until
 * then, whatever fails.
 */
async function renewForecast(): Promise<void> {
  const shown = get(loadingTask);
  const { status, data } = shown;
  if (status !== 'loaded' || !data?.calendar || shown.isRetried) return;
  const own = generation;
  loadingTask.set({ ...shown, isRetried: true });
  const calendar = await findCalendar('ecmwf');
  if (own !== generation) return;
  if (data.startTs === get(trip).startTs && (!calendar || calendar === data.calendar)) {
    const isOutdated = isOverdue('ecmwf');
    loadingTask.set({ status, data, isOutdated, failedAt: isOutdated ? Date.now() : undefined });
    return;
  }
  const outcome = await loadRouteData(get(trip), data).then(
    (newer): LoadingTask => ({ status, data: newer }),
    (error: unknown): LoadingTask => ({ status, data, isOutdated: true, failedAt: dateFailure(error) }),
  );
  if (own === generation) loadingTask.set(outcome);
}

/** A departure that goes along with the clock, hour by hour, costs nobody the chart that they read. */
function followTimes(): void {
  const { status, data, isRetried } = get(loadingTask);
  const next = get(trip);
  const isNextHour =
    getDeparture() === null &&
    data !== undefined &&
    getDuration(data) === getDuration(next) &&
    Math.abs(next.startTs - data.startTs) < 2 * utils.tsHour;
  void (isNextHour && status === 'loaded' && !isRetried ? renewForecast() : requestRouteData());
}

/** Keeps the data in step with route, view, times and model runs. Yields the function that ends it. */
export function followTrip(): () => void {
  let last: Trip | undefined;
  const stopLooking = lookForRuns(() => void renewForecast());
  // A finger may be on its way to the button of a new failure.
  const mayInsist = () => Date.now() - (get(loadingTask).failedAt ?? Infinity) >= utils.tsMinute;
  const stopInsisting = whenDue(mayInsist, () => void retryRouteData());
  const stop = trip.subscribe((next) => {
    if (next.view !== last?.view || next.route !== last.route) {
      void requestRouteData();
    } else if (next.view !== 'elevation' && (next.startTs !== last.startTs || next.endTs !== last.endTs)) {
      clearTimeout(timeTimer);
      timeTimer = setTimeout(followTimes, timeDelayMs);
    }
    last = next;
  });
  return () => {
    stop();
    stopLooking();
    stopInsisting();
    dropRequests();
  };
}
