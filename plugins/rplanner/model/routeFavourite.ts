import { location, store, trans, user, userFavs, utils } from '@kovraCore';
import { get } from 'svelte/store';
import { offerFavourite } from '../../shared/dashboards/offer-favourite/index';
import { roundRouteString } from '../../shared/routes/route-text/index';
import { tellFailure } from '../../shared/ui/tell-failure/index';
import { points2string } from './loadRouteData';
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

/** Stands for the route that is planned, however the user changes it. */
let plannedRoute = {};
/** The one that was to be saved by somebody who first had to sign in. */
let awaitedRoute: object | undefined;

export const isSaveAwaited = (): boolean => awaitedRoute === plannedRoute;

/** What is planned next is another route, which belongs to no favourite. */
export function leaveRoute(): void {
  plannedRoute = {};
  rpId.set(null);
}

let lastWrite: Promise<unknown> = Promise.resolve();

/** One after the other, so that the last change is the one that stays. */
function writeFavourites(write: () => Promise<unknown>): Promise<unknown> {
  return (lastWrite = lastWrite.then(write).catch(async (error: unknown) => {
    if (await user.leaveToSignIn(error, write)) return;
    utils.logError('rplanner', 'Could not write the favourite of a route', error);
    tellFailure(trans.t.RPLANNER_SAVE_FAILED);
  }));
}

/** Makes what was saved the favourite of the route, if that is still planned. */
function adoptFavourite(id: string | null, route: object, savedRoute: string): void {
  if (!id || route !== plannedRoute || !store.get('user')) return;
  rpId.set(id);
  displayURL(id);
  // The user may have gone on with it meanwhile.
  if (get(rpWaypoints).points.length && describeRoute().route !== savedRoute) updateRouteFav();
}

/**
 * Goes on with the favourite that holds the planned route: the one with this id, else any. An address may name one and
 * bring other places, which must not take the place of what is saved.
 */
export async function resumeFavourite(id?: string): Promise<void> {
  if (!get(rpWaypoints).points.length) return;
  const route = plannedRoute;
  const { route: planned } = describeRoute();
  const [view, coords] = planned.split('/');
  // A change of it may still be on its way.
  await lastWrite;
  const favourites = await userFavs.getAll().catch(() => []);
  const found = favourites.find((favourite) => {
    if (favourite.type !== 'route' || (id && favourite.id !== id)) return false;
    const [savedView, savedCoords = ''] = favourite.route.split('/');
    return roundRouteString(savedCoords) === coords && (id !== undefined || savedView === view);
  });
  if (found) adoptFavourite(found.id, route, planned);
}

/** Ends when it is saved, or has failed. */
export async function saveRouteToFavs(): Promise<void> {
  const fields = describeRoute();
  if (!store.get('user')) {
    const params = { type: 'route', title: createTitle(), ...fields };
    awaitedRoute = plannedRoute;
    return user.login({ action: 'addFav', params });
  }
  const route = plannedRoute;
  await writeFavourites(async () => {
    // A second tap while the first was on its way.
    if (get(rpId)) return;
    const id = await userFavs.add({ type: 'route', title: createTitle(), ...fields });
    adoptFavourite(id, route, fields.route);
  });
}

/** Carries the user's change of a saved route into its favourite. */
export function updateRouteFav(): void {
  const id = get(rpId);
  if (!id || get(rpWaypoints).points.length < 2 || !store.get('user')) return;
  const fields = describeRoute();
  const route = plannedRoute;
  void writeFavourites(async () => {
    const keptId = await userFavs.update(id, fields);
    // The end of a session has parted them, and the sign-in has brought the user back.
    if (!get(rpId)) adoptFavourite(keptId, route, fields.route);
  });
}

export async function removeRouteFav(id: string): Promise<void> {
  await writeFavourites(async () => {
    await userFavs.remove(id);
    await dropMissingFavourite();
  });
}

/** Lets go of a favourite that is somebody else's, or was removed. */
export async function dropMissingFavourite(): Promise<void> {
  const id = get(rpId);
  if (!id) return;
  const isOwn = store.get('user') && (await userFavs.hasKey(id).catch(() => true));
  if (isOwn || get(rpId) !== id) return;
  rpId.set(null);
  displayURL();
}

export function addRouteToDashboard(): void {
  offerFavourite({ favType: 'route', title: createTitle(), ...describeRoute() });
}
