/*
 * Tracks whether the place shown is a favourite and supplies the data of two buttons, one that
 * toggles this and one that offers the place to the dashboard. An effect looks the state up for
 * each new place and again at each favChanged broadcast. Its Action also serves as a token: an
 * answer counts only while the Action it started with is still the current one.
 */
import { broadcast, errors, trans, user, userFavs } from '@kovraCore';
import { offerFavourite } from '../../dashboards/offer-favourite/index';
import { ensureUserOrganizations } from '../../dashboards/user-organizations/index';
import { subjectOf } from '../../favourites/favourite-kinds/index';
import { Action, retryAfterSignIn } from '../../state/action/index';
import { glyphs } from '../../ui/glyph/index';
import { tellFailure } from '../../ui/tell-failure/index';
import type { PlaceAction } from './PlaceActionButton.svelte';

type Place = Extract<userFavs.NewFavourite, { type: 'airport' | 'station' | 'webcam' }>;

/** Whether the place of a pane is a favourite, and the ways to keep it. For a component that is being created. */
export function followFavourite(getPlace: () => Place) {
  let isFavourite = $state(false);
  /** A place has its own: what is still on its way for a former one changes nothing here. */
  let toggling = $state.raw(new Action());
  const place = $derived(getPlace());
  const query = $derived({ type: place.type, ...subjectOf(place) });

  if (user.isLoggedIn()) void ensureUserOrganizations();

  $effect(() => {
    const own = (toggling = new Action());
    // A failed lookup leaves the star as it was.
    const read = () =>
      userFavs.isFav(query).then(
        (answer) => own === toggling && (isFavourite = answer),
        () => {},
      );
    // This call reads query while the effect runs, which makes the effect run again when the place
    // changes.
    void read();
    const listener = broadcast.on('favChanged', read);
    return () => broadcast.off(listener);
  });

  function toggle() {
    const [own, { title }] = [toggling, place];
    // Bound at the click, so that a retry after signing in still changes this place, even if the
    // pane shows another one by then.
    const change = userFavs.toggle.bind(null, query, place);
    const store = async () => {
      const answer = await change();
      if (own === toggling) isFavourite = answer;
    };
    // The Action of this place runs the change, so isBusy goes back to idle as soon as another
    // place brings its own.
    void own.run(
      () => retryAfterSignIn(store),
      (error) => {
        errors.logError('favourites', `Failed to change the favourite ${title}`, error);
        tellFailure(trans.t.CHANGE_NOT_SAVED);
        return '';
      },
    );
  }

  function addToDashboard() {
    const { type: favType, lat, lon, title } = place;
    offerFavourite({ favType, lat: Number(lat), lon: Number(lon), ...subjectOf(place), title });
  }

  return {
    /** The star. */
    get keep(): PlaceAction {
      return {
        icon: isFavourite ? glyphs.star : glyphs.starOutline,
        label: isFavourite ? trans.t.D_FAVORITES2 : trans.t.D_FAVORITES,
        isOn: isFavourite,
        isBusy: toggling.isRunning,
        onClick: toggle,
      };
    },
    get addToDashboard(): PlaceAction {
      return { icon: glyphs.gauge, label: trans.t.ADD_TO_DASHBOARD, onClick: addToDashboard };
    },
  };
}
