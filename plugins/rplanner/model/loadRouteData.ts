import { http, products, utils, type Calendar } from '@kovraCore';
import type { MeasuredRoute, RouteView, WaypointRecord } from '../../shared/routes/route-line/index';
import { writeRouteString } from '../../shared/routes/route-text/index';
import { getMinifestKey } from '../../shared/routes/simplify-waypoints/index';
import { elevationShape, processElevation, type ElevationRecord } from './elevationRecord';
import { forecastShape, keepPast, processForecast, type ForecastRecord } from './forecastRecord';
import { hasWindBarbsSetting } from './views';

export interface Trip {
  view: RouteView;
  route: MeasuredRoute;
  startTs: number;
  /** Without it the whole route is shown at the time of departure. */
  endTs?: number;
}

/** A trip with what its view shows of it. */
export interface RouteData extends Trip {
  elevation?: ElevationRecord;
  forecast?: ForecastRecord;
  /** Of the model that the forecast is from, whatever the map shows. */
  calendar?: Calendar;
}

export const points2string = (points: readonly WaypointRecord[]): string =>
  writeRouteString(
    points.map(({ point }) => point),
    4,
  );

const describeTrip = ({ view, route, startTs, endTs }: Trip) =>
  [view, points2string(route.points), startTs, endTs].join();

/** The hour nearest to a time, as YYYY/MM/DD/HH. */
const writeHour = (ts: number) => utils.getPathFromTs(ts + utils.tsHour / 2, '$1/$2/$3/$4');

/**
 * A trip that takes time is asked for by its own hours, also those outside of the forecast: the server finds the step for each
 * place, which would move with the ends.
 */
export const describeTimes = (calendar: Calendar, { startTs, endTs }: Pick<Trip, 'startTs' | 'endTs'>) =>
  endTs === undefined
    ? { dst: writeHour(calendar.getStep(startTs)) }
    : { dst: writeHour(startTs), dst2: writeHour(endTs) };

/** How many columns the trip passes before the forecast begins. */
function countPast({ timestamps }: Calendar, { distances }: ForecastRecord, trip: Trip): number {
  const { startTs, endTs = startTs } = trip;
  const begin = timestamps[0]! - utils.tsHour / 2;
  return distances.filter((metres) => startTs + (metres / distances.at(-1)!) * (endTs - startTs) < begin)
    .length;
}

async function loadElevation({ route }: Trip) {
  const { data } = await http.get(`/rplanner/v1/elevation/${points2string(route.points)}`, {
    shape: elevationShape,
  });
  return { elevation: processElevation(data) };
}

async function loadForecast(trip: Trip, former?: RouteData) {
  const { calendar, minifest } = (await products.ecmwf.getRun())!;
  const qs = {
    ...describeTimes(calendar, trip),
    ...(trip.endTs !== undefined && { minifest: getMinifestKey(minifest) }),
  };
  const path = `/rplanner/v1/forecast/${trip.view}/${points2string(trip.route.points)}`;
  const { data } = await http.get(path, { qs, shape: forecastShape });
  const known = former && describeTrip(former) === describeTrip(trip) ? former.forecast : undefined;
  return { forecast: keepPast(processForecast(data), countPast(calendar, data, trip), known), calendar };
}

/** What `former` tells of the same trip stays where that lies before a newer forecast. */
export async function loadRouteData(trip: Trip, former?: RouteData): Promise<RouteData> {
  const [terrain, weather] = await Promise.all([
    hasWindBarbsSetting(trip.view) ? undefined : loadElevation(trip),
    trip.view === 'elevation' ? undefined : loadForecast(trip, former),
  ]);
  return { ...trip, ...terrain, ...weather };
}
