import { http, products, utils, type Calendar } from '@kovraCore';
import type { MeasuredRoute, RouteView, WaypointRecord } from '../../shared/routes/route-line/index';
import { writeRouteString } from '../../shared/routes/route-text/index';
import { getMinifestKey } from '../../shared/routes/simplify-waypoints/index';
import { elevationShape, processElevation, type ElevationRecord } from './elevationRecord';
import { forecastShape, processForecast, type ForecastRecord } from './forecastRecord';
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

/** The forecast step nearest to a time, or the time's own hour beyond the forecast, as YYYY/MM/DD/HH. */
export function routeTimePath(calendar: Calendar, ts: number): string {
  const digits = ts > calendar.end ? utils.getPathFromTs(ts) : calendar.ts2path(ts);
  return digits.replace(/^(\d{4})(\d\d)(\d\d)/, '$1/$2/$3/');
}

async function loadElevation({ route }: Trip) {
  const { data } = await http.get(`/rplanner/v1/elevation/${points2string(route.points)}`, {
    shape: elevationShape,
  });
  return { elevation: processElevation(data) };
}

async function loadForecast({ view, route, startTs, endTs }: Trip) {
  const { calendar, minifest } = (await products.ecmwf.getRun())!;
  const qs = {
    dst: routeTimePath(calendar, startTs),
    ...(endTs !== undefined && {
      dst2: routeTimePath(calendar, endTs),
      minifest: getMinifestKey(minifest),
    }),
  };
  const path = `/rplanner/v1/forecast/${view}/${points2string(route.points)}`;
  const { data } = await http.get(path, { qs, shape: forecastShape });
  return { forecast: processForecast(data), calendar };
}

export async function loadRouteData(trip: Trip): Promise<RouteData> {
  const [terrain, weather] = await Promise.all([
    hasWindBarbsSetting(trip.view) ? undefined : loadElevation(trip),
    trip.view === 'elevation' ? undefined : loadForecast(trip),
  ]);
  return { ...trip, ...terrain, ...weather };
}
