/*
 * Shows the user's favourites and alerts as markers and opens the one that is tapped. Each change
 * of favourites, alerts or user starts a load, which reads what the device holds, keeps it as
 * `places` and renders it, while the account's alerts are asked for separately. Loads may overlap,
 * so each aborts the one before and checks its own signal before it touches the shared list. Taps
 * arrive by marker click or by broadcast and both end in `open`, which looks the item up again by
 * its id.
 */
import {
  askPatiently,
  broadcast,
  errors,
  pluginsCtrl,
  singleclick,
  userAlerts,
  userFavs,
  utils,
  type LatLon,
} from '@kovraCore';
import { favGlyph, openFavourite } from '../../shared/favourites/favourite-kinds/index';
import { glyphs } from '../../shared/ui/glyph/index';
import { PoiMarkerSet } from '../markers/PoiMarkerSet';

interface Place extends LatLon {
  id: string;
  type: string;
  title: string;
}

const source = 'poi-icon';
const longestTitle = 20;

const ownIcons: Record<string, string> = { alert: glyphs.bell, fav: glyphs.star };

const toPlace = (
  { id, lat, lon, type }: { id: string; lat: unknown; lon: unknown; type: string },
  title: unknown,
) => ({
  id,
  type,
  lat: Number(lat),
  lon: Number(lon),
  title: utils.sliceText(String(title ?? ''), 0, longestTitle),
});

/**
 * Equal titles fall back to latitude, then longitude, so the order, and with it the choice between
 * near neighbours, doesn't hang on how the favourites were stored.
 */
const byName = (a: Place, b: Place) => a.title.localeCompare(b.title) || a.lat - b.lat || a.lon - b.lon;

/**
 * What this device knows of them. Alerts come first, then favourites by their names: of places that nearly coincide
 * only the first one is shown.
 */
async function loadPlaces(): Promise<Place[]> {
  const [alerts, favourites] = await Promise.all([
    userAlerts.readKnownAlerts(),
    userFavs.find(({ type }) => type !== 'route'),
  ]);
  return [
    ...alerts
      .map((alert) => toPlace({ ...alert, type: 'alert' }, alert.locationName))
      .filter(utils.isValidLatLonObj),
    ...favourites.map((favourite) => toPlace(favourite, favourite.title)).sort(byName),
  ];
}

function createMarker(type: string): HTMLElement {
  const marker = document.createElement('div');
  Object.assign(marker.dataset, { poi: 'favs', type });
  const icon = document.createElement('i');
  // Types without an icon of their own here take the glyph of their favourite kind.
  icon.dataset.icon = ownIcons[type] ?? favGlyph(type);
  marker.append(icon);
  return marker;
}

/** The markers are of known alerts, so no tap waits for the account. */
const openAlert = (id: string) =>
  pluginsCtrl.openWith(userAlerts.readKnownAlerts(), (alerts) => {
    const alert = alerts.find((known) => known.id === id);
    if (!alert) return;
    const { lat, lon, locationName: name } = alert;
    broadcast.emit('rqstOpen', 'detail', { source, lat, lon, name });
  });

const openKept = (id: string) =>
  pluginsCtrl.openWith(userFavs.findOne({ id }), (favourite) => {
    if (favourite) openFavourite(favourite, source);
  });

/** The user's favourites and alerts. */
class Favourites extends PoiMarkerSet {
  private places: Place[] = [];
  private latestLoad = new AbortController();

  constructor() {
    super('favs');
  }

  override activate(): void {
    super.activate();
    const { events } = this;
    const load = () => void this.load();
    events.addBroadcastListener('favChanged', load);
    events.addBroadcastListener('alertChanged', load);
    events.addStoreListener('user', load);
    events.addEventedListener(singleclick.singleclick, 'poi-favs', ({ dataset }) => open(dataset));
    events.addBroadcastListener('globe-poi-favs', (_, favourite) => open(favourite as Partial<Place>));
    load();
  }

  override deactivate(): void {
    // A load that is still reading finds its signal aborted and can't refill the list emptied
    // below.
    this.latestLoad.abort();
    this.places = [];
    super.deactivate();
  }

  protected render(): void {
    const shown: Place[] = [];
    for (const place of this.places) {
      // The first of near places wins: with an alert and a favourite at nearly the same spot, the
      // alert is already in `shown` and the favourite is dropped. Places without an id are left
      // out, since markers are kept by id.
      if (place.id && !shown.some((other) => utils.isNear(place, other))) shown.push(place);
    }
    this.layer.deleteAllBut(shown.map(({ id }) => id));
    for (const place of shown) {
      this.layer.setMarker(place.id, place, createMarker(place.type), place.title);
    }
  }

  /** The markers stay until the new ones can take their place. */
  private async load(): Promise<void> {
    // Ends the patient request of the previous load as well as its right to render.
    this.latestLoad.abort();
    const { signal } = (this.latestLoad = new AbortController());
    // The account's alerts tell that they have changed once they are here.
    askPatiently(userAlerts.getAlerts, signal).catch(() => {});
    try {
      const places = await loadPlaces();
      // An older load that finishes late must not overwrite the places of a newer one.
      if (signal.aborted) return;
      this.places = places;
      this.render();
    } catch (error) {
      errors.logError('poi-libs', 'Unable to load the favourites', error);
    }
  }
}

function open({ id, type }: { id?: string; type?: string }): void {
  if (!id) return;
  // Every type but `alert` is looked up among the favourites. An id that is no longer there opens
  // nothing.
  const opening: Promise<unknown> = type === 'alert' ? openAlert(id) : openKept(id);
  opening.catch((error) => errors.logError('poi-libs', `Unable to open the ${type} ${id}`, error));
}

export const favs = new Favourites();
