import { broadcast } from '../../foundation/events/broadcast';
import { upsertLocationEntity } from '../../foundation/alerts/liveAlerts';
import * as mobileUtils from '../../foundation/host/mobileUtils';
import { registerDevice } from '../../foundation/alerts/pushNotifications';
import { platform } from '../../foundation/page/rootScope';
import { store } from '../../foundation/settings/store';
import { bestEffort, getNativePlugin, tsHour } from '../../foundation/utils';
import { longestPauseMs } from '../../render/control/fitting';

interface HostEvents {
  appStateChange: { isActive: boolean };
  appUrlOpen: { url: string };
  backButton: unknown;
}

interface AppPlugin {
  addListener: <Name extends keyof HostEvents>(
    name: Name,
    listener: (event: HostEvents[Name]) => void,
  ) => unknown;
}

interface LocationPlugin {
  getInfo: () => Promise<{ locationEntityId: string }>;
}

const splashMs = 500;
const longestRunMs = 3 * tsHour;

const goToStart = () => mobileUtils.reloadAppWithURL('/');

/**
 * After a pause the app shows home and now, and starts anew when it has run for long. A shorter pause leaves everything
 * as it was: the phone's own windows, such as its files, are one too.
 */
function resume(startedAt: number, pausedAt: number): void {
  // The host tells first of the link or notification by which the user came back.
  if (!mobileUtils.isFollowingLink && Date.now() - pausedAt > longestPauseMs) {
    if (Date.now() - startedAt > longestRunMs) goToStart();
    else broadcast.emit('back2home', true);
  }
  broadcast.emit('onResume');
}

function listenToHost(app: AppPlugin): void {
  const startedAt = Date.now();
  let pausedAt = startedAt;
  app.addListener('appStateChange', ({ isActive }) => {
    if (isActive) resume(startedAt, pausedAt);
    else pausedAt = Date.now();
  });
  app.addListener('appUrlOpen', ({ url }) => mobileUtils.reloadAppWithURL(url));
  if (platform === 'android') app.addListener('backButton', mobileUtils.onAndroidBackButton);
}

function askForReview(): void {
  const { sessionsPerDay, daysWithUs } = mobileUtils.isFrequentUser();
  const showSystemDialog = store.get('appReviewDialogLeaveForLater');
  // The service reports its own failures.
  mobileUtils.handleAppsFlyer().catch(() => {});
  if (mobileUtils.isAppReviewNecessaryConditionFulfilled(daysWithUs) || showSystemDialog) {
    const prepare = async () =>
      (await import('../start/reviewPrompt')).prepare({ sessionsPerDay, showSystemDialog });
    void bestEffort('mobile', prepare, undefined, 'Failed to prepare the request for a review');
  }
}

/** Live alerts tell distances in the user's unit. */
async function tellDistanceUnit(unit: string | null): Promise<void> {
  const plugin = getNativePlugin<LocationPlugin>('KovraNotificationLocationPlugin');
  if (!plugin) return;
  const { locationEntityId } = await plugin.getInfo();
  await upsertLocationEntity(locationEntityId, { units: { distance: unit ?? 'km' } });
}

/** Ties the app to the life of the phone's app around it; each tie needs the host to offer it. */
export function init(): void {
  broadcast.on('dependenciesResolved', () => {
    const splash = getNativePlugin<{ hide: () => Promise<void> }>('SplashScreen');
    if (splash) setTimeout(() => void splash.hide().catch(() => {}), splashMs);
  });
  void bestEffort('mobile', registerDevice, null, 'Failed to register for notifications');
  const app = getNativePlugin<AppPlugin>('App');
  if (app) listenToHost(app);
  broadcast.on('reloadMobileApp', goToStart);
  broadcast.once('redrawFinished', askForReview);
  store.on('metric_distance', (unit) => {
    const tell = () => tellDistanceUnit(unit as string | null);
    void bestEffort('mobile', tell, undefined, 'Failed to tell live alerts the unit of distances');
  });
}
