import { format, idbInstances, location, store, topMessage, trans, user, userFavs, utils } from '@kovraCore';
import { get } from 'svelte/store';
import { offerFavourite } from '../../shared/dashboards/offer-favourite/index';
import {
  getRoute,
  isOvertaken,
  keepRoute,
  noteAboutRoute,
  type RouteRecord,
} from '../../shared/routes/own-routes/index';
import { parseRouteString, type RoutePoint } from '../../shared/routes/route-text/index';
import { tellFailure } from '../../shared/ui/tell-failure/index';
import { getChangedId, rpPlanned, writeShown, type PlannedRoute } from './plannedRoute';

/** Writes the route into the page's address, with the favourite that changes go to. */
export function displayURL(): void {
  const planned = get(rpPlanned);
  if (!planned) return;
  const { coords, view } = planned.record;
  const id = getChangedId(planned);
  const params = { view: view === 'elevation' ? null : view, coords, id: id && `id:${id}` };
  location.setUrl('rplanner', coords ? params : {});
}

const toRoute = ({ view, coords }: RouteRecord) => `${view}/${coords}`;

const toFavourite = (record: RouteRecord) => ({
  ...parseRouteString(record.coords)[0]!,
  route: toRoute(record),
});

type Routes = readonly { id: string; route: string }[];

/** As the map would show it. */
function readSaved({ route }: Routes[number]) {
  const { view, coords } = userFavs.readRoute(route);
  return { view, coords: writeShown(parseRouteString(coords)) };
}

function createTitle(): string {
  const now = new Date();
  // The date that the user's clock shows, not that of UTC.
  const localDate = new Date(now.getTime() - now.getTimezoneOffset() * utils.tsMinute);
  return utils.template(trans.t.RPLANNER_SAVED_TITLE, { date: localDate.toISOString().slice(0, 10) });
}

let awaitedSignIn = 0;

/** For what waits for the sign-in of a saved route's user: whoever signs in as somebody else hears that they lack it. */
function leaveToOwner(userId: number | undefined, isWaiting: () => boolean): void {
  store.off(awaitedSignIn);
  awaitedSignIn = store.on('user', (info) => {
    if (!info) return;
    store.off(awaitedSignIn);
    if (user.isOthers(userId) && isWaiting()) tellFailure(trans.t.CHANGE_NOT_SAVED);
  });
}

/** Ends once the device has the user's last change of a favourite. */
let lastChange: Promise<unknown> = Promise.resolve();

/**
 * Carries what the user has changed into the favourite that the route is. The device has it first, then the account; where the
 * session has ended, that hears of it once its user is back.
 */
export function changeFavourite(id: string, before: RouteRecord, now: RouteRecord): void {
  const { view, coords } = now;
  const change = {
    ...(view !== before.view && { view }),
    // What is left of a route may be a single place.
    ...(coords !== before.coords && coords.includes(';') && { coords }),
  };
  if (!Object.keys(change).length) return;
  const userId = user.getUserId() || now.userId;
  leaveToOwner(userId, () => idbInstances.userFavsIdb.hasUnsent(userId));
  const former = { view: before.view ?? '', coords: before.coords };
  const changing = userFavs.changeRoute(id, change, former, userId);
  lastChange = changing.catch(() => {});
  changing.then(userFavs.sendChanges).catch((error: unknown) => {
    utils.logError('rplanner', 'Could not change a saved route', error);
  });
}

/**
 * From now on the route is the favourite, which has it as `saved`. The user may have gone on with it meanwhile, which belongs
 * there, too; what they have made of it for another trip, or have saved again, is another route.
 */
function takeFavourite(id: string, saved: RouteRecord, userId = user.getUserId()): void {
  const planned = get(rpPlanned);
  const isPlanned = planned?.record.key === saved.key;
  const isAwaited = planned?.askedId === id || planned?.awaitedRoute === toRoute(saved);
  const isSameTrip = isPlanned && isAwaited && !planned.isNextTrip;
  const route = isPlanned ? planned.record : saved;
  // While nobody is signed in, it may be what another user has drawn.
  if (!userId || (route.userId || userId) !== userId) return;
  if (!isSameTrip && route.coords !== saved.coords) return;
  const owned = { favouriteId: id, userId };
  // Another tab may have made another route of it.
  if (!isOvertaken(route)) noteAboutRoute(route.key, owned);
  if (!isPlanned) return;
  const record = { ...planned.record, ...owned };
  rpPlanned.set({ ...planned, record, askedId: undefined, awaitedRoute: undefined });
  displayURL();
  if (isSameTrip) changeFavourite(id, saved, record);
}

/** For who can't have the favourite. What is there already is as the user has left it, maybe in another tab. */
function keepOnDevice(record: RouteRecord): undefined {
  if (!getRoute(record.key)) keepRoute(record);
}

/** The favourite was removed. The route stays the user's. */
function leaveFavourite(planned: PlannedRoute): void {
  const { favouriteId: askedId } = planned.record;
  const record = { ...planned.record, favouriteId: undefined };
  rpPlanned.set({ ...planned, record, askedId });
  keepOnDevice(record);
  displayURL();
}

/** Finds the favourite that was named with the route, or that a sign-in has saved. What merely looks like one is a copy. */
function findFavourite(
  { record, askedId, awaitedRoute }: PlannedRoute,
  routes: Routes,
  userId: number,
): void {
  const asked = routes.find(({ id }) => id === askedId);
  // An address may name one and bring other places.
  if (asked && readSaved(asked).coords === record.coords) return takeFavourite(asked.id, record, userId);
  const saved = routes.find(({ route }) => route === awaitedRoute);
  if (saved) takeFavourite(saved.id, { ...record, ...userFavs.readRoute(saved.route) });
}

/**
 * Takes up what has become of the favourites: they may come late, or with a sign-in, and other tabs and devices change them.
 * Yields the points that the planned one has there by now, if they are others.
 */
export async function followFavourites(): Promise<RoutePoint[] | undefined> {
  const planned = get(rpPlanned);
  await lastChange;
  const known = await userFavs.getKnown().catch(() => undefined);
  if (!planned || !known) return undefined;
  const { record } = planned;
  const routes = known.favourites.filter((favourite) => favourite.type === 'route');
  if (!record.favouriteId) return void findFavourite(planned, routes, known.userId);
  // A change that the user has made meanwhile is followed by another look.
  if (planned !== get(rpPlanned)) return undefined;
  // Its user has to sign in, or the account has still to answer: that says nothing of the favourite.
  if (!known.isCurrent) return keepOnDevice(record);
  const favourite = routes.find(({ id }) => id === record.favouriteId);
  const coords = favourite && readSaved(favourite).coords;
  if (!coords) return void leaveFavourite(planned);
  // A single place is what the user has left of it, to go on from there.
  return coords === record.coords || !record.coords.includes(';') ? undefined : parseRouteString(coords);
}

/** Says that the favourite is another route than its user has seen last. */
export async function tellUpdate(id: string | undefined): Promise<void> {
  const favourite = await userFavs.findOne({ id });
  if (!favourite?.updated) return;
  const time = format.howLongAgo(favourite.updated);
  const text = utils.template(trans.t.UPLOAD_DYNAMIC_UPDATED, { time });
  const html = utils.sanitizeHTML(trans.writeLabel(favourite.title) + text);
  void topMessage.displayTopMessage({ html, type: 'warning', timeout: 5000 });
}

/** Ends when it is saved, or has failed. */
export async function saveRouteToFavs(): Promise<void> {
  const planned = get(rpPlanned);
  if (!planned) return;
  // It is saved: the sign-in brings that back.
  if (getChangedId(planned)) {
    leaveToOwner(planned.record.userId, () => true);
    return user.login();
  }
  const record = { ...planned.record, favouriteId: undefined };
  const favourite = { type: 'route', title: createTitle(), ...toFavourite(record) } as const;
  // Until the planner closes, what the user changes belongs to the favourite, however late that comes.
  const awaitedRoute = favourite.route;
  rpPlanned.set({ ...planned, record, isNextTrip: false, askedId: undefined, awaitedRoute });
  if (!store.get('user')) return user.login({ action: 'addFav', params: favourite });
  await writeFavourites(async () => {
    const id = await userFavs.addUnlessKept(favourite);
    if (id) takeFavourite(id, record);
  });
}

export const removeRouteFav = (id: string): Promise<void> => writeFavourites(() => userFavs.remove(id));

async function writeFavourites(write: () => Promise<void>): Promise<void> {
  try {
    await write();
  } catch (error) {
    if (await user.leaveToSignIn(error, write)) return;
    rpPlanned.update((planned) => planned && { ...planned, awaitedRoute: undefined });
    utils.logError('rplanner', 'Could not write the favourite of a route', error);
    tellFailure(trans.t.RPLANNER_SAVE_FAILED);
  }
}

export function addRouteToDashboard(): void {
  const planned = get(rpPlanned);
  if (planned) offerFavourite({ favType: 'route', title: createTitle(), ...toFavourite(planned.record) });
}
