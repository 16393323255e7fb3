/*
 * Answers elevation and forecast requests for a route of waypoints. Route, hours and run are read
 * and checked here, so that a bad request ends as a 400 before a worker is asked. The reader of
 * the reference time is exported and serves the trajectories as well.
 */
import { RequestError, type Role, type SandboxRequest } from '../../../server/routes';
import { routeViews } from '../../../world/products/routeForecast';
import { measureRoute, type RoutePoints } from '../../../world/products/routeSamples';
import { runInWorker } from '../../../world/runInWorker';

const pairPattern = /^(-?\d+(?:\.\d+)?),(-?\d+(?:\.\d+)?)$/;
const farthestRunMs = 30 * 24 * 3_600_000;

function readRoute({ params }: SandboxRequest): RoutePoints {
  const points = params.route!.split(';').map((pair): RoutePoints[number] => {
    // Text that is no pair leaves lat undefined, its Math.abs is NaN, and the comparison below
    // fails into the throw. The request has latitude first, but the points are kept as longitude,
    // latitude.
    const [, lat, lon] = (pairPattern.exec(pair) ?? []).map(Number);
    if (Math.abs(lat!) <= 90 && Math.abs(lon!) <= 180) return [lon!, lat!];
    throw new RequestError(400, `Expected a waypoint as "lat,lon", got "${pair}"`);
  });
  // A single waypoint or the same place twice has no length and is refused here.
  if (!(measureRoute(points) > 0)) throw new RequestError(400, 'Expected a route of two places or more');
  return points;
}

function readHour({ query }: SandboxRequest, name: string): number {
  const text = query.get(name) ?? '';
  const [, year, month, day, hour] = /^(\d{4})\/(\d\d)\/(\d\d)\/(\d\d)$/.exec(text) ?? [];
  // "2026/01/10/12" becomes 2026-01-10T12:00:00Z. Text of another form leaves the parts undefined,
  // and a month such as 13 gives NaN, which fails the test below just as a time before 1970 does.
  const ts = Date.parse(`${year}-${month}-${day}T${hour}:00:00Z`);
  if (!year || !(ts >= 0)) throw new RequestError(400, `Expected "${name}" as YYYY/MM/DD/HH, got "${text}"`);
  return ts;
}

/** The reference time of the run that the app shows. */
export function readRefTs({ query }: SandboxRequest, now: number): number | undefined {
  const key = query.get('minifest');
  if (key === null) return undefined;
  const refTs = Number(key.split(';')[0]);
  // The part before the first semicolon has to be milliseconds within 30 days of now, on either
  // side. NaN fails the comparison too and reaches the throw.
  if (Math.abs(refTs - now) < farthestRunMs) return refTs;
  throw new RequestError(400, `Expected "minifest" to begin with the time of a recent run, got "${key}"`);
}

export const routePlanner: Role = ({ now }) => ({
  'GET /rplanner/v1/elevation/:route': async (request) => ({
    body: await runInWorker('buildRouteElevation', 0, readRoute(request)),
  }),

  'GET /rplanner/v1/forecast/:view/:route': async (request) => {
    const view = routeViews.find((known) => known === request.params.view);
    if (!view)
      throw new RequestError(400, `Expected one of ${routeViews.join(', ')}, got "${request.params.view}"`);
    const points = readRoute(request);
    const departureTs = readHour(request, 'dst');
    // Without "dst2" the arrival equals the departure, which the next check allows.
    const arrivalTs = request.query.has('dst2') ? readHour(request, 'dst2') : departureTs;
    if (arrivalTs < departureTs) throw new RequestError(400, 'Expected "dst2" not to lie before "dst"');
    const order = { view, points, departureTs, arrivalTs, now: now(), refTs: readRefTs(request, now()) };
    return { body: await runInWorker('buildRouteForecast', 1, order) };
  },
});
