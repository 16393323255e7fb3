import { writable } from 'svelte/store';
import { getRoute, keepRoute, type RouteRecord } from '../../shared/routes/own-routes/index';

/** A route while the planner has it. */
export interface PlannedRoute {
  record: RouteRecord;
  /** It was opened from this favourite, or saved as it: the user's changes go there. */
  favouriteId?: string;
  /** The points that it had there when this planner last read or wrote them. */
  savedCoords?: string;
  /** The favourite that was named with it, and may come with a sign-in, or late. */
  askedId?: string;
  /** The user wanted to save it, and first had to sign in. */
  isSaveAwaited?: boolean;
  /** The measuring tool gets it back. */
  isLent?: boolean;
}

/** None while the planner is closed, or puts another one in its place: what changes then is no change of the user's. */
export const rpPlanned = writable<PlannedRoute | undefined>();

/** Keeps the user's route on the device, unless only a favourite has it. */
export function keepPlanned({ record, favouriteId }: PlannedRoute): void {
  if (!favouriteId || getRoute(record.key)) keepRoute(record);
}
