import { broadcast, errors, topMessage, trans, user, userFavs, utils } from '@kovraCore';
import { offerFavourite } from '../../dashboards/offer-favourite/index';
import { ensureUserOrganizations } from '../../dashboards/user-organizations/index';

type Place = Extract<userFavs.NewFavourite, { type: 'airport' | 'station' | 'webcam' }>;

function identify(place: Place) {
  if (place.type === 'airport') return { icao: place.icao };
  return place.type === 'station' ? { stationId: place.stationId } : { webcamId: place.webcamId };
}

/** Whether the place of a pane is a favourite, and the ways to keep it. For a component that is being created. */
export function followFavourite(getPlace: () => Place) {
  let isFavourite = $state(false);
  let isToggling = $state(false);
  const place = $derived(getPlace());
  const query = $derived({ type: place.type, ...identify(place) });
  /** Stands for the place that is shown: what is still on its way for a former one changes nothing here. */
  let visit = {};

  if (user.isLoggedIn()) void ensureUserOrganizations();

  $effect(() => {
    let isCurrent = true;
    visit = {};
    isToggling = false;
    const read = () =>
      userFavs.isFav(query).then(
        (answer) => isCurrent && (isFavourite = answer),
        () => {},
      );
    void read();
    const listener = broadcast.on('favChanged', read);
    return () => {
      isCurrent = false;
      broadcast.off(listener);
    };
  });

  async function toggle() {
    if (isToggling) return;
    isToggling = true;
    const [toggled, { title }] = [visit, place];
    const change = userFavs.toggle.bind(null, query, place);
    try {
      const answer = await change();
      if (toggled === visit) isFavourite = answer;
    } catch (error) {
      if (await user.leaveToSignIn(error, change)) return;
      errors.logError('favourites', `Failed to change the favourite ${title}`, error);
      topMessage.displayTopMessage({
        html: utils.templateHtml('{{text}}', { text: trans.t.CHANGE_NOT_SAVED }),
        type: 'error',
        timeout: 4000,
      });
    } finally {
      if (toggled === visit) isToggling = false;
    }
  }

  function addToDashboard() {
    const { type: favType, lat, lon, title } = place;
    offerFavourite({ favType, lat: Number(lat), lon: Number(lon), ...identify(place), title });
  }

  return {
    get isFavourite() {
      return isFavourite;
    },
    get isToggling() {
      return isToggling;
    },
    toggle,
    addToDashboard,
  };
}
