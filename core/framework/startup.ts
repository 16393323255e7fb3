import { broadcast } from '../foundation/events/broadcast';
import { logError } from '../foundation/network/errors';
import * as fetch from '../foundation/network/fetch';
import { getHomeLocation, getMyLatestPos, PermissionFailure } from '../foundation/host/geolocation';
import { isDesktop } from '../foundation/page/rootScope';
import { store } from '../foundation/settings/store';
import type { LatLon } from '../foundation/settings/StoreValues';
import { bestEffort, isNear } from '../foundation/utils';
import { centerMap, map } from '../render/map/map';
import * as pluginsCtrl from './pluginsCtrl';
import * as router from './router';
import { loadPatch } from './startupPatch';
import * as steps from './startupUtils';

const cards = ['startup-articles', 'startup-live-alerts', 'startup-promos'] as const;
const lasting = ['startup-weather', 'startup-pin2hp', 'startup-debug'] as const;
const lastOnboardingSession = 5;
const defaultZoom = 5;

let isHidden = false;
let listeners: AbortController | undefined;

const attempt = <Result>(step: () => Result | Promise<Result>, message: string) =>
  bestEffort('startup', step, false, message);

export const shouldHideStartupElements = (): boolean => isHidden;

export function unsetShouldBeHidden(): void {
  isHidden = false;
}

export function closeAllStartupPlugins(all = true): void {
  for (const ident of all ? [...lasting, ...cards] : cards) broadcast.emit('rqstClose', ident);
}

/** What greets the user goes when they turn to something else. */
export function hideStartupElements(): void {
  if (isHidden) return;
  isHidden = true;
  closeAllStartupPlugins();
  listeners?.abort();
  listeners = undefined;
}

export function addDefaultListeners(): void {
  if (listeners) return;
  listeners = new AbortController();
  const { signal } = listeners;
  const capture = { capture: true, passive: true, signal };
  const onClick = ({ target }: Event) => {
    if (!(target instanceof Element && target.closest('[data-ignore="hp"]'))) hideStartupElements();
  };
  document.body.addEventListener('click', onClick, capture);
  document.body.addEventListener('keydown', hideStartupElements, { signal });
  for (const name of ['mousedown', 'touchstart', 'wheel']) {
    map.getContainer().addEventListener(name, hideStartupElements, capture);
  }
}

/** Shows the weather of a place, and the first card that has something to say. */
export async function showStartupElements(coords: LatLon): Promise<void> {
  if (isHidden) return;
  // A map that is on its way to the user's position must get there.
  if (!router.sharedCoords && !map.engineMap.isMoving()) {
    const { lat, lng: lon } = map.getCenter();
    if (!isNear(coords, { lat, lon })) centerMap({ lat, lon, zoom: defaultZoom });
  }
  const promises = {
    capAlerts: fetch.getCapAlertsSummary(coords),
    wx: fetch.getPointForecastFragmentData(
      { ...coords, source: 'hp' },
      { summary: true, header: true, now: true },
      undefined,
      { cache: false },
    ),
    liveAlertsPromise: fetch.getLiveAlerts<{ alerts?: unknown[] }>(coords),
    articlePromise: fetch.getArticle<steps.Article>(coords),
    promoPromise: fetch.getPromo<steps.Article>(coords),
  };
  // Whoever needs an answer hears of its failure; nobody may need it.
  for (const request of Object.values(promises)) request.catch(() => {});
  const { liveAlertsPromise, articlePromise, promoPromise } = promises;

  broadcast.emit('rqstOpen', 'startup-weather', { coords, promises });
  void attempt(steps.openPin2Hp, 'Error opening pinned favorites');
  await ((await attempt(steps.openObsoleteApp, 'Error loading or parsing latest.json')) ||
    (await attempt(() => steps.openWhatsNewArticle(articlePromise), 'Error opening whatsNew article')) ||
    isHidden ||
    (await attempt(() => steps.openLiveAlert(coords, liveAlertsPromise), 'Error loading live alerts')) ||
    isHidden ||
    (await attempt(() => steps.openArticle(articlePromise), 'Error loading and opening article')) ||
    isHidden ||
    (await attempt(() => steps.openPromo(promoPromise), 'Error loading and opening promo')));
}

/** The map, the time and the greeting as at a new start. */
export async function back2home(): Promise<void> {
  addDefaultListeners();
  pluginsCtrl.closeAllPlugins('startup-weather');
  store.set('timestamp', Date.now());
  isHidden = false;
  const home = await getHomeLocation().catch(() => getMyLatestPos());
  void showStartupElements(home);
  centerMap({ ...home, zoom: store.get('startUpZoom') ?? home.zoom ?? defaultZoom }, true);
}

function isOnboardingDue(): boolean {
  if (store.get('onboardingFinished')) return false;
  if (store.get('sessionCounter') <= lastOnboardingSession) return true;
  store.set('onboardingFinished', true);
  return false;
}

async function greetAtHome(): Promise<void> {
  addDefaultListeners();
  try {
    await showStartupElements(await getHomeLocation());
  } catch (error) {
    if (!(error instanceof PermissionFailure)) {
      logError('startup', 'Unable to get home location, using fallback', error);
    }
    await showStartupElements(getMyLatestPos());
  }
}

async function showNewsOnly(): Promise<void> {
  if (await attempt(steps.openObsoleteApp, 'Error loading or parsing latest.json')) return;
  const request = () => steps.openWhatsNewArticle(fetch.getArticle<steps.Article>(getMyLatestPos()));
  await attempt(request, 'Error opening whatsNew article');
}

function greet(): void {
  if (isOnboardingDue()) broadcast.emit('rqstOpen', 'onboarding');
  else if (store.get('showWeather') && !router.hideStartupWeather) void greetAtHome();
  else void showNewsOnly();

  if (isDesktop) {
    const icon = document.querySelector('[data-ref="back2home"]');
    icon?.addEventListener('click', () => void back2home());
  }
  void loadPatch();
}

export function init(): void {
  steps.init({ shouldHideStartupElements, hideStartupElements });
  broadcast.once('dependenciesResolved', greet);
  broadcast.on('back2home', () => void back2home());
}
