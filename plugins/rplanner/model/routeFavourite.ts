import { location, store, trans, user, userFavs, utils } from '@kovraCore';
import { get } from 'svelte/store';
import { offerFavourite } from '../../shared/dashboards/offer-favourite/index';
import { getRoute, keepRoute } from '../../shared/routes/own-routes/index';
import { roundRouteString } from '../../shared/routes/route-text/index';
import { tellFailure } from '../../shared/ui/tell-failure/index';
import { points2string } from './loadRouteData';
import { rpPlanned, type PlannedRoute } from './plannedRoute';
import { rpId, rpView, rpWaypoints } from './routeStores';

/** Writes the route into the page's address. */
export function displayURL(id: string | null = null): void {
  const [view, { points }] = [get(rpView), get(rpWaypoints)];
  if (!points.length) return;
  const params = {
    view: view === 'elevation' ? null : view,
    coords: points2string(points),
    id: id && `id:${id}`,
  };
  location.setUrl('rplanner', params);
}

function describeRoute() {
  const { points } = get(rpWaypoints);
  const { lat, lng } = points[0]!.point;
  return { lat, lon: lng, route: `${get(rpView)}/${points2string(points)}` };
}

function createTitle(): string {
  const now = new Date();
  // The date that the user's clock shows, not that of UTC.
  const localDate = new Date(now.getTime() - now.getTimezoneOffset() * utils.tsMinute);
  return utils.template(trans.t.RPLANNER_SAVED_TITLE, { date: localDate.toISOString().slice(0, 10) });
}

const readCoords = (route: string) => route.split('/')[1] ?? '';

let lastWrite: Promise<unknown> = Promise.resolve();

/** One after the other, so that the last change is the one that stays. A route that can't be written stays on the device. */
function writeFavourites(write: () => Promise<unknown>, planned?: PlannedRoute): Promise<unknown> {
  return (lastWrite = lastWrite.then(write).catch(async (error: unknown) => {
    if (await user.leaveToSignIn(error, write)) return;
    utils.logError('rplanner', 'Could not write the favourite of a route', error);
    tellFailure(trans.t.RPLANNER_SAVE_FAILED);
    if (planned) keepRoute(planned.record);
  }));
}

/** From now on the user's changes go into the favourite, which has the route as `saved`, if that is still planned. */
function tieToFavourite(id: string | null, planned: PlannedRoute, saved: string): void {
  if (!id || planned !== get(rpPlanned) || !store.get('user')) return;
  Object.assign(planned, { favouriteId: id, savedCoords: readCoords(saved), isSaveAwaited: false });
  planned.record.userId = user.getUserId();
  rpId.set(id);
  displayURL(id);
  if (!get(rpWaypoints).points.length) return;
  // The user may have gone on with it meanwhile.
  const { route } = describeRoute();
  if (route !== saved) updateRouteFav(readCoords(route) !== readCoords(saved));
}

/**
 * Looks for the favourite that holds the planned route. Changes go there only if the route was opened from it, and is the
 * same: an address may name one and bring other places. What merely looks like a favourite is a copy.
 */
export async function findRouteFav(): Promise<void> {
  const planned = get(rpPlanned);
  if (!planned || planned.favouriteId || !get(rpWaypoints).points.length) return;
  const { route } = describeRoute();
  // A change of it may still be on its way.
  await lastWrite;
  const favourites = await userFavs.getAll().catch(() => []);
  if (planned !== get(rpPlanned) || planned.favouriteId) return;
  const same = favourites.flatMap((favourite) =>
    favourite.type === 'route' && roundRouteString(readCoords(favourite.route)) === readCoords(route)
      ? [favourite]
      : [],
  );
  const asked = same.find(({ id }) => id === planned.askedId);
  const alike = same.find((favourite) => favourite.route.split('/')[0] === route.split('/')[0]);
  if (asked) tieToFavourite(asked.id, planned, route);
  else if (alike && planned.isSaveAwaited) tieToFavourite(alike.id, planned, route);
  else if (get(rpWaypoints).points.length && describeRoute().route === route) rpId.set(alike?.id ?? null);
}

/** Ends when it is saved, or has failed. */
export async function saveRouteToFavs(): Promise<void> {
  const planned = get(rpPlanned);
  if (!planned) return;
  const fields = describeRoute();
  if (!store.get('user')) {
    const params = { type: 'route', title: createTitle(), ...fields };
    planned.isSaveAwaited = true;
    return user.login({ action: 'addFav', params });
  }
  await writeFavourites(async () => {
    // A second tap while the first was on its way.
    if (planned.favouriteId) return;
    const id = await userFavs.add({ type: 'route', title: createTitle(), ...fields });
    tieToFavourite(id, planned, fields.route);
  });
}

/**
 * Carries the user's change into the favourite that the route was opened from, or saved as. Another device may have moved
 * the points there: they are written only if the user has moved them here.
 */
export function updateRouteFav(isMoved: boolean): void {
  const planned = get(rpPlanned);
  const id = planned?.favouriteId;
  if (!id || get(rpWaypoints).points.length < 2 || !store.get('user')) return;
  const fields = describeRoute();
  const [view] = fields.route.split('/');
  void writeFavourites(async () => {
    const keptId = await userFavs.update(id, (favourite) =>
      isMoved || favourite.type !== 'route' ? fields : { route: `${view}/${readCoords(favourite.route)}` },
    );
    if (isMoved) planned.savedCoords = readCoords(fields.route);
    // The end of a session has parted them, and the sign-in has brought the user back.
    if (!planned.favouriteId) tieToFavourite(keptId, planned, fields.route);
  }, planned);
}

/** Yields the points that another tab or device has given the favourite, unless the user has moved them here, too. */
export async function findNewerPoints(): Promise<string | undefined> {
  const planned = get(rpPlanned);
  if (!planned?.favouriteId) return undefined;
  // Another tab may tell of the user's earlier change while this one still waits for the account.
  await lastWrite;
  const favourite = await userFavs.findOne({ id: planned.favouriteId }).catch(() => undefined);
  if (planned !== get(rpPlanned) || favourite?.type !== 'route') return undefined;
  const [coords, shown] = [roundRouteString(readCoords(favourite.route)), planned.record.coords];
  if (!coords || coords === shown || planned.savedCoords !== shown) return undefined;
  planned.savedCoords = coords;
  return coords;
}

export async function removeRouteFav(id: string): Promise<void> {
  await writeFavourites(async () => {
    await userFavs.remove(id);
    await dropMissingFavourite();
  });
}

/** Lets go of a favourite that is somebody else's, or was removed. The route stays the user's. */
export async function dropMissingFavourite(): Promise<void> {
  const [planned, id] = [get(rpPlanned), get(rpId)];
  if (!planned || !id) return;
  const isOwn = store.get('user') && (await userFavs.hasKey(id).catch(() => true));
  if (isOwn || planned !== get(rpPlanned) || get(rpId) !== id) return;
  rpId.set(null);
  // On the device it is as the user has left it, maybe in another tab.
  if (planned.favouriteId && !getRoute(planned.record.key)) keepRoute(planned.record);
  planned.favouriteId = undefined;
  displayURL();
}

export function addRouteToDashboard(): void {
  offerFavourite({ favType: 'route', title: createTitle(), ...describeRoute() });
}
