import {
  broadcast,
  placeNames,
  pluginsCtrl,
  reverseName,
  user,
  userAlerts,
  userFavs,
  type LatLon,
} from '@kovraCore';
import { get } from 'svelte/store';
import { offerFavourite } from '../shared/dashboards/offer-favourite/index';
import { ensureUserOrganizations, userOrganizations } from '../shared/dashboards/user-organizations/index';

export interface Place extends LatLon {
  name?: string;
}

const exactZoom = 14;
const regionZoom = 7;

/** Whoever is not signed in is asked to, and nothing is added until then. */
export async function addFavourite({ lat, lon, name }: Place, isPinned = false): Promise<void> {
  const hasGoneOn = pluginsCtrl.noteCourse();
  const title = name || reverseName.getFallbackName(lat, lon);
  const pin = isPinned && { pin2homepage: Date.now() };
  let favourite: userFavs.NewFavourite = { lat, lon, type: 'fav', title, ...pin };
  // The sign-in says what it is for.
  if (!user.isLoggedIn()) favourite = await userFavs.describe(favourite);
  if (!user.isLoggedIn() && hasGoneOn()) return;
  // Another device may have added it since this one has heard of the favourites.
  const id = await userFavs.addUnlessKept(favourite);
  if (!id && user.isLoggedIn()) throw new Error('The favourite was refused');
}

export async function addAlert(place: Place): Promise<void> {
  const { lat, lon } = place;
  // A place without a name, as at sea, goes by its coordinates.
  await pluginsCtrl.openWith(placeNames.get(place, regionZoom), (locationName) => {
    userAlerts.add({ lat, lon, locationName });
    broadcast.emit('rqstClose', 'airport');
  });
}

export async function addToDashboard(place: Place): Promise<void> {
  const { lat, lon } = place;
  await pluginsCtrl.openWith(placeNames.get(place, exactZoom), (title) =>
    offerFavourite({ favType: 'fav', lat, lon, title }),
  );
}

export async function addDashboardAlert(place: Place): Promise<void> {
  const isSignedIn = user.isLoggedIn();
  const answers = Promise.all([placeNames.get(place, exactZoom), isSignedIn && ensureUserOrganizations()]);
  await pluginsCtrl.openWith(answers, ([locationName]) => {
    const { status, organizations, error } = get(userOrganizations);
    if (isSignedIn && organizations.length) {
      const { lat, lon } = place;
      broadcast.emit('rqstOpen', 'alerts-edit', { action: 'new-dashboard', lat, lon, locationName });
    } else if (isSignedIn && status === 'error') {
      throw error;
    } else {
      broadcast.emit('rqstOpen', 'dashboards', { mode: 'welcome' });
    }
  });
}
