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

/** The forecast's step nearest to a time, or the time's own hour before and after the forecast, as YYYY/MM/DD/HH. */
export function routeTimePath(calendar: Calendar, ts: number): string {
  const isCovered = ts >= calendar.timestamps[0]! && ts <= calendar.timestamps.at(-1)!;
  return utils.getPathFromTs(isCovered ? calendar.getStep(ts) : ts, '$1/$2/$3/$4');
}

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
    dst: routeTimePath(calendar, trip.startTs),
    ...(trip.endTs !== undefined && {
      dst2: routeTimePath(calendar, trip.endTs),
      minifest: getMinifestKey(minifest),
    }),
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
