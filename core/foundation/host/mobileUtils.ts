import { withAppsFlyer } from './appsFlyer';
import { logError } from '../network/errors';
import { hostSettings } from './hostSettings';
import { logPage } from '../reports/log';
import { PersistentStorage } from '../settings/PersistentStorage';
import { closeLatest } from '../page/closables';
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

/** Takes back the user's latest step, or leaves the app when there is none. */
export function onAndroidBackButton(): void {
  if (!closeLatest()) void getNativePlugin<AppPlugin>('App')?.exitApp();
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
