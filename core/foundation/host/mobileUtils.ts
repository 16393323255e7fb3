import { appServices, type RegisteredPlugin } from '../page/appServices';
import { withAppsFlyer } from './appsFlyer';
import { broadcast } from '../events/broadcast';
import type { PluginName } from '../events/pluginNames';
import { logError } from '../network/errors';
import { hostSettings } from './hostSettings';
import { logPage } from '../reports/log';
import { PersistentStorage } from '../settings/PersistentStorage';
import { platform, version } from '../page/rootScope';
import { servers } from '../network/servers';
import { store } from '../settings/store';
import { getNativePlugin, tsDay } from '../utils';

interface AppPlugin {
  exitApp: () => Promise<void>;
}

let skipsReviewConditions = false;

/** Whether the app is about to start anew at a link: what else would lead it home must not take the link's place. */
export let isFollowingLink = false;

export function announceLink(): void {
  isFollowingLink = true;
}

/** A link of the attribution service carries the app's own link. */
function parseAttributionLink(link: string): string {
  try {
    const query = new URL(link).searchParams;
    return query.get(platform === 'android' ? 'af_android_url' : 'af_ios_url') ?? query.get('af_dp') ?? link;
  } catch (error) {
    logError('AppsFlyer', 'Failed to parse AppsFlyer URL', error);
    return link;
  }
}

/** Starts the app anew at the route of a link: of the web site, of a notification or of the app. */
export function reloadAppWithURL(link: string, onlyWhenChanged = false): void {
  const appLink = link.includes(hostSettings.goLinkHost) ? parseAttributionLink(link) : link;
  const site = servers.webSite.replace(/^https?:\/\/(www\.)?/, '');
  const rest = appLink.slice(appLink.includes(site) ? appLink.lastIndexOf(site) + site.length : 0);
  // An address that was copied from a browser has the route behind its own sign.
  const route = rest.replace(/^\/?#/, '');
  const target = `${location.href.replace(/#.*/, '')}#${route}`;
  if (target === location.href && onlyWhenChanged) return;
  announceLink();
  location.href = target;
  location.reload();
}

export function isFrequentUser(): { sessionsPerDay: number; daysWithUs: number } {
  const daysWithUs = Math.round((Date.now() - Number(store.get('firstUserSession'))) / tsDay) + 1;
  return { sessionsPerDay: Number(store.get('sessionCounter')) / daysWithUs, daysWithUs };
}

/** Whether the user may be asked for a review. */
export function isAppReviewNecessaryConditionFulfilled(daysWithUs: number): boolean {
  const daysSince = (key: 'systemAppReviewDialogShown' | 'appReviewPluginShown') =>
    (Date.now() - Number(store.get(key) ?? 0)) / tsDay;
  return (
    skipsReviewConditions ||
    (daysSince('systemAppReviewDialogShown') >= 89 &&
      daysSince('appReviewPluginShown') >= 30 &&
      store.get('appReviewLastVersion') !== version &&
      daysWithUs >= 14)
  );
}

/** They lie over the screen that is open, which is the next step back. */
const above: readonly PluginName[] = ['share', 'contextmenu', 'fav-layers', 'multimodel', 'developer-mode'];
const panesAbove = ['center', 'nearest'];

/** A question or an enlarged picture lies over all screens. Yields whether there was one. */
function closeModal(): boolean {
  const modal = document.querySelector('[aria-modal="true"], dialog[open]');
  if (modal instanceof HTMLDialogElement) {
    modal.dispatchEvent(new Event('cancel'));
    modal.close();
  } else modal?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  return modal !== null;
}

/** Calls off what is still loading, else closes what is open, or leaves the app. */
export function onAndroidBackButton(): void {
  if (closeModal()) return;
  const plugins = appServices.getPlugins();
  const isAbove = ({ ident, isOpen, pane = '' }: RegisteredPlugin) =>
    isOpen && (above.includes(ident) || panesAbove.includes(pane));
  const top = plugins.find(isAbove);
  if (top) return broadcast.emit('rqstClose', top.ident);
  const panes = plugins.filter(
    ({ pane, isOpenOrOpening, noCloseOnBackButton }) => pane && isOpenOrOpening && !noCloseOnBackButton,
  );
  // What is there stays while the next one loads.
  const loading = panes.filter(({ isOpen }) => !isOpen);
  for (const { ident } of loading.length ? loading : panes) broadcast.emit('rqstClose', ident);
  if (!panes.length) void getNativePlugin<AppPlugin>('App')?.exitApp();
}

/** Tells the attribution service of the first start and of the return on the second day. */
export async function handleAppsFlyer(): Promise<void> {
  const { daysWithUs } = isFrequentUser();
  await withAppsFlyer(async (plugin) => {
    if (daysWithUs === 2) {
      logPage('appsflyer', 'first_day_retention');
      plugin
        .logEvent({ eventName: 'first_day_retention' })
        .catch((error: unknown) => logError('AppsFlyer', 'logEvent first_day_retention failed', error));
    }
    if (Number(store.get('sessionCounter')) >= 2) return;
    try {
      if (await PersistentStorage.getItem('firstOpenLogged')) return;
      await plugin.logEvent({ eventName: 'af_first_open' });
      logPage('appsflyer', 'first_open');
      await PersistentStorage.setItem('firstOpenLogged', 'true');
    } catch (error) {
      logError('AppsFlyer', 'Failed to log first_open event', error);
    }
  });
}

export function init(): void {
  skipsReviewConditions = store.get('skipAppReviewNecessaryConditions');
}
