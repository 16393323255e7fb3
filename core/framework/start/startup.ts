import { broadcast } from '../../foundation/events/broadcast';
import { lifetimes } from '../../foundation/events/lifetimes';
import { whenDue } from '../../foundation/events/whenDue';
import { askPatiently } from '../../foundation/network/askPatiently';
import { logError } from '../../foundation/network/errors';
import * as fetch from '../../foundation/network/fetch';
import type { HttpAnswer } from '../../foundation/network/http';
import {
  getHomeLocation,
  getLastHome,
  getMyLatestPos,
  PermissionFailure,
} from '../../foundation/host/geolocation';
import { isDesktop } from '../../foundation/page/rootScope';
import { store } from '../../foundation/settings/store';
import type { LatLon } from '../../foundation/settings/StoreValues';
import { bestEffort, isNear, wait } from '../../foundation/utils';
import { showPresent } from '../../render/control/fitting';
import { waitForFirstWeather, weatherHeadStartMs } from '../../render/map/firstWeather';
import { centerMap, map } from '../../render/map/map';
import { openUnasked } from '../openUnasked';
import { plugins } from '../plugins';
import * as pluginsCtrl from '../pluginsCtrl';
import * as router from '../address/router';
import { isScreenOpen } from '../course';
import * as greeting from './greeting';
import { followAccount } from './promo';
import * as steps from './startupUtils';

export {
  addDefaultListeners,
  closeAllStartupPlugins,
  hideStartupElements,
  placePinned,
  shouldHideStartupElements,
  unsetShouldBeHidden,
} from './greeting';

const lastOnboardingSession = 5;
const defaultZoom = 5;
/** How long the pinned favourites leave the place above them free for a card. */
const cardHeadStartMs = 3000;
/** How long a live alert waits for the notices that go before it, and other cards for the alert. */
const cardPatienceMs = 3000;
/** How long the question for the position may hold things up: the user may never answer it. */
const positionPatienceMs = 1000;
/** The same where nothing but the address of their network tells the place, which may be another town. */
const firstPositionPatienceMs = 4000;

let firstWeather: Promise<unknown> = Promise.resolve();
/** Where the user was greeted last, and when. */
let greetedPlace: LatLon | undefined;
let greetedAt = 0;
/** Whether the latest greeting has a notice that goes before live alerts. */
let notice = Promise.resolve(false);

const attempt = <Result>(step: () => Result | Promise<Result>, message: string) =>
  bestEffort('startup', step, false, message);

/** Ends when the one that was asked for is in the page, or has failed to load. */
const waitForCard = () =>
  Promise.allSettled(greeting.cards.map((ident) => plugins[ident].isOpenOrOpening && plugins[ident].load()));

/** Until the user turns to something else, or is greeted at another place. */
const isWanted = (coords: LatLon) => greetedPlace === coords && !greeting.shouldHideStartupElements();

const isShownSoon = (card: Promise<boolean>) => Promise.race([card, wait(cardPatienceMs).then(() => false)]);

/** Asks until somebody can say whether there are any. */
const showLiveAlerts = (coords: LatLon) =>
  attempt(async () => {
    const ask = async () =>
      isWanted(coords) ? fetch.getLiveAlerts<{ alerts?: unknown[] }>(coords) : undefined;
    const answer = await askPatiently(ask);
    if (!answer || (await isShownSoon(notice)) || !isWanted(coords)) return false;
    return steps.openLiveAlert(coords, Promise.resolve(answer));
  }, 'Error loading live alerts');

/** What every user has to hear of. */
const showNotice = async (findArticle: () => Parameters<typeof steps.openWhatsNewArticle>[0]) =>
  (await attempt(steps.openObsoleteApp, 'Error loading or parsing latest.json')) ||
  attempt(() => steps.openWhatsNewArticle(findArticle()), 'Error opening whatsNew article');

/**
 * Opens the first card that has something to say, below what is there. One may be there already, of the same greeting: a
 * notice stays, and any other makes way for live alerts alone. `above` tells whether what stands there was in time.
 */
async function showCard(coords: LatLon, above: Promise<boolean>, mayBeThere: boolean): Promise<void> {
  await firstWeather;
  if (!isWanted(coords)) return;
  if (mayBeThere && greeting.isCardOpen()) return void showLiveAlerts(coords);
  const askFor = async <Data>(request: Promise<HttpAnswer<Data>>): Promise<HttpAnswer<Data | null>> => {
    const answer = await request;
    return isWanted(coords) ? answer : { ...answer, data: null };
  };
  const article = askFor(fetch.getArticle<steps.Article>(coords));
  const promo = askFor(fetch.getPromo<steps.Article>(coords));
  // Whoever needs an answer hears of its failure; nobody may need it. The alerts wait in the cache.
  void Promise.allSettled([fetch.getLiveAlerts(coords), article, promo]);
  // What has been answered meanwhile may be old, or lost, too.
  if (!(await above)) return showCard(coords, Promise.resolve(true), mayBeThere);
  notice = showNotice(() => article);
  const liveAlerts = showLiveAlerts(coords);
  const isShown =
    (await notice) ||
    (await isShownSoon(liveAlerts)) ||
    (await attempt(() => steps.openArticle(article), 'Error loading and opening article')) ||
    (await attempt(() => steps.openPromo(promo), 'Error loading and opening promo'));
  // The one that was there before has made way for none.
  if (!isShown && !mayBeThere && isWanted(coords) && greeting.mayOpenCard())
    greeting.closeAllStartupPlugins(false);
  await waitForCard();
}

async function showPinned(line: Promise<unknown>, card: Promise<void>): Promise<void> {
  await Promise.race([card, line.then(() => wait(cardHeadStartMs))]);
  await attempt(steps.openPin2Hp, 'Error opening pinned favorites');
}

/** The weather with which the user is greeted. */
export const getGreetingForecast = ({ lat, lon }: LatLon): Promise<HttpAnswer<unknown>> =>
  fetch.getPointForecastFragmentData(
    { lat, lon, source: 'hp' },
    { summary: true, header: true, now: true },
    undefined,
    { cache: false },
  );

const showWeatherOf = (coords: LatLon): Promise<boolean> =>
  openUnasked('startup-weather', () => {
    const promises = { capAlerts: fetch.getCapAlertsSummary(coords), wx: getGreetingForecast(coords) };
    // The line hears of their failure once it has loaded, and asks again.
    void Promise.allSettled(Object.values(promises));
    broadcast.emit('rqstOpen', 'startup-weather', { coords, promises });
  });

/**
 * Shows the weather of a place, and once the map has its own, one card and the pinned favourites. `isCorrected`: the
 * user was greeted at another place a moment ago.
 */
export async function showStartupElements(
  coords: LatLon & { source?: string },
  isCorrected = false,
): Promise<void> {
  if (greeting.shouldHideStartupElements()) return;
  greetedPlace = coords;
  // They are of another place or time.
  broadcast.emit('rqstClose', 'startup-live-alerts');
  // A map that is on its way to the user's position must get there.
  if (!router.sharedCoords && !map.engineMap.isMoving()) {
    const { lat, lng: lon } = map.getCenter();
    if (!isNear(coords, { lat, lon })) centerMap({ lat, lon, zoom: store.get('startUpZoom') ?? defaultZoom });
  }
  // Nobody is greeted with the weather of a place that is a mere guess.
  const line = coords.source === 'fallback' ? Promise.resolve(true) : showWeatherOf(coords);
  const card = showCard(coords, line, isCorrected);
  void showPinned(Promise.all([line, firstWeather]), card);
  await card;
}

type Greet = (home: Awaited<ReturnType<typeof getHomeLocation>>, isCorrected?: boolean) => unknown;

/** Greets where the user was last until the device has found itself. */
async function greetAtHome(
  signal: AbortSignal,
  greet: Greet,
  patienceMs = positionPatienceMs,
): Promise<void> {
  const finding = getHomeLocation().catch((error: unknown) => {
    if (!(error instanceof PermissionFailure)) {
      logError('startup', 'Unable to get home location, using fallback', error);
    }
    return getLastHome();
  });
  greetedAt = Date.now();
  const first = await Promise.race([finding, wait(patienceMs).then(getLastHome)]);
  // The user has turned to the map, a screen or another home meanwhile.
  if (signal.aborted) return;
  greet(first);
  const home = await finding;
  if (!signal.aborted && !isNear(home, first)) greet(home, true);
}

/** The map, the time and the greeting as at a new start. Who has not called for it (`isUnasked`) may want no greeting. */
export async function back2home(isUnasked = false): Promise<void> {
  const signal = greeting.begin();
  pluginsCtrl.closeAllPlugins('startup-weather');
  showPresent();
  await greetAtHome(signal, (home, isCorrected) => {
    // What they have called for before, and is still there, must not grow old.
    const isGreeted = !isUnasked || store.get('showWeather') || plugins['startup-weather'].isOpen;
    if (isGreeted) void showStartupElements(home, isCorrected);
    centerMap({ ...home, zoom: store.get('startUpZoom') ?? home.zoom ?? defaultZoom }, true);
  });
}

/** Its first day is that on which it was asked for. */
const isOfToday = () => new Date(greetedAt).toDateString() === new Date().toDateString();
const isGreetingOld = () => !isOfToday() || Date.now() - greetedAt >= lifetimes.greeting;

/** Whoever comes back to a greeting that they have not touched is greeted as at a new start. */
function renewOldGreeting(): void {
  if (!plugins['startup-weather'].isOpen) return;
  void greetAtHome(greeting.addDefaultListeners(), showStartupElements);
}

function isOnboardingDue(): boolean {
  if (store.get('onboardingFinished')) return false;
  if (store.get('sessionCounter') <= lastOnboardingSession) return true;
  store.set('onboardingFinished', true);
  return false;
}

/** Whoever has a screen open takes them at the next start. */
async function takeFirstSteps(): Promise<void> {
  await firstWeather;
  await plugins.onboarding.load();
  if (!isScreenOpen()) broadcast.emit('rqstOpen', 'onboarding');
}

async function showNewsOnly(): Promise<void> {
  await firstWeather;
  await showNotice(() => fetch.getArticle<steps.Article>(getMyLatestPos()));
}

function greet(): void {
  void firstWeather.then(followAccount);
  const signal = greeting.begin(!router.hasDestination);
  if (isOnboardingDue()) void attempt(takeFirstSteps, 'Error opening the first steps');
  else if (store.get('showWeather') && !router.hideStartupWeather) {
    const patienceMs = store.get('gpsLocation') ? positionPatienceMs : firstPositionPatienceMs;
    void greetAtHome(signal, showStartupElements, patienceMs);
  } else void showNewsOnly();

  if (isDesktop) {
    const icon = document.querySelector<HTMLElement>('[data-ref="back2home"]');
    icon?.addEventListener('click', () => broadcast.emit('back2home'));
    // Where the window has no room for it, it has no width, and keys pass it by.
    if (icon) new ResizeObserver(() => (icon.inert = !icon.offsetWidth)).observe(icon);
  }
  void steps.loadPatch();
}

export function init(): void {
  firstWeather = waitForFirstWeather(weatherHeadStartMs);
  broadcast.once('dependenciesResolved', greet);
  broadcast.on('back2home', (isUnasked) => void back2home(isUnasked));
  whenDue(isGreetingOld, renewOldGreeting);
}
