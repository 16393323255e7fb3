import { get } from 'svelte/store';
import {
  beginChange,
  createRoute,
  getRoute,
  isOvertaken,
  keepRoute,
  noteAboutRoute,
  removeRoute,
  type RouteRecord,
} from '../../shared/routes/own-routes/index';
import type { RouteView } from '../../shared/routes/route-line/index';
import { roundRouteString } from '../../shared/routes/route-text/index';
import { coverUserFile } from '../../shared/routes/user-files/index';
import { getChangedId, rpPlanned, writeRoute, type PlannedRoute } from './plannedRoute';
import { changeFavourite, displayURL } from './routeFavourite';
import { rpView, rpWaypoints, setWindSpeed } from './routeStores';

/** The route is as its record says from now on, whatever the screen still shows. */
export function plan(planned: PlannedRoute): void {
  rpPlanned.set(planned);
  // Its line would lie over that of the route.
  coverUserFile(planned.record.fileLength);
  displayURL();
}

/** Takes up what the user has changed, and keeps it where it belongs. */
function changeRoute(planned: PlannedRoute, change: Partial<RouteRecord>): void {
  const { record: before, isNextTrip, askedId } = planned;
  const favouriteId = getChangedId(planned);
  const begun = change.coords ? beginChange(before) : before;
  const record = { ...begun, ...change, favouriteId };
  plan({ ...planned, record, askedId: isNextTrip ? undefined : askedId });
  if (favouriteId) changeFavourite(favouriteId, before, record);
  if (change.coords) {
    // The device need not have what the favourite has.
    if (!favouriteId || getRoute(record.key)) keepRoute(record);
    // Another tab may have made another route of it.
  } else if (!isOvertaken(record)) noteAboutRoute(record.key, { ...change, favouriteId });
}

export function noteView(view: RouteView): void {
  const planned = get(rpPlanned);
  if (planned && view !== planned.record.view) changeRoute(planned, { view });
}

export function notePoints(): void {
  const planned = get(rpPlanned);
  const coords = writeRoute(get(rpWaypoints));
  if (!planned || coords === roundRouteString(planned.record.coords)) return;
  if (coords) return changeRoute(planned, { coords, isChanged: true, isPutAway: false });
  removeRoute(planned.record);
  setWindSpeed();
  plan({ record: { ...createRoute('drawn'), view: get(rpView) } });
}
