import { LatLng } from '@tessera';
import { derived, writable } from 'svelte/store';
import type { RouteRecord } from '../../shared/routes/own-routes/index';
import { measureRoute, type MeasuredRoute } from '../../shared/routes/route-line/index';
import { roundRouteString, type RoutePoint } from '../../shared/routes/route-text/index';
import { componentStoreAdapter } from '../../shared/state/component-store-adapter/index';
import { points2string } from './loadRouteData';

/** A route while the planner has it. A planner that comes back goes on with the same, so it holds plain values only. */
export interface PlannedRoute {
  /** Which favourite the route is stands here alone. */
  record: RouteRecord;
  /** Nobody has asked for the favourite itself: the next change makes another route of it. */
  isNextTrip?: boolean;
  /** The favourite that was named with the route. It may come with a sign-in, or late. */
  askedId?: string;
  /** As it was when the user saved it, maybe before a sign-in. */
  awaitedRoute?: string;
  /** The measuring tool gets it back. */
  isLent?: boolean;
  /** In metres a second: the route is the way of the wind. */
  windSpeed?: number;
}

/** None while the planner is closed. Where the screen differs from the record, the user has changed the route. */
export const rpPlanned = writable<PlannedRoute | undefined>();

/** The favourite that the route is, for whoever is signed in. */
export const rpId = derived(
  [rpPlanned, componentStoreAdapter('user', { unbindOnDestroy: false })],
  ([planned, user]) => (user && planned?.record.favouriteId) || null,
);

/** The favourite that the user's changes go to. */
export const getChangedId = ({ record, isNextTrip }: PlannedRoute): string | undefined =>
  isNextTrip ? undefined : record.favouriteId;

/** What is on the map, as the text that a record has of it. The map that shows it again gives the same text. */
export const writeRoute = ({ points }: MeasuredRoute): string => roundRouteString(points2string(points));

/** The same for points that have still to come to the map. */
export const writeShown = (points: readonly RoutePoint[]): string =>
  writeRoute(measureRoute(points.map(({ lat, lon }) => ({ position: new LatLng(lat, lon) }))));
