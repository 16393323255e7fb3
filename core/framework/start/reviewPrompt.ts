import { getAlerts } from '../../foundation/alerts/userAlerts';
import { broadcast } from '../../foundation/events/broadcast';
import * as http from '../../foundation/network/http';
import { version } from '../../foundation/page/rootScope';
import { logPage } from '../../foundation/reports/log';
import { store } from '../../foundation/settings/store';
import * as userFavs from '../../foundation/user/userFavs';
import { bestEffort, getNativePlugin, logError } from '../../foundation/utils';
import { emitter } from '../controllers/picker';
import { plugins } from '../plugins';

/** How much somebody uses the app: the server decides by it whether to ask, and gets it with the answers. */
export interface UserStat {
  widget: boolean;
  logged: boolean;
  favorites: number;
  alerts: number;
  sessionsPerDay: number;
}

interface WidgetPlugin {
  isWidgetInstalled: () => Promise<{ value?: boolean } | string | undefined>;
}

const ident = 'app-review-dialog';
const calmMs = 7000;

/** They occupy a pane, but belong to looking at the map. */
const mapCompanions = ['mobile-calendar', 'progress-bar', 'picker-mobile'];

const log = (detail: string) => logPage('appRating', detail);

const isScreenOpen = () =>
  Object.values(plugins).some(({ isOpen, pane, ident }) => isOpen && pane && !mapCompanions.includes(ident));

/** Calls `act` whenever the picker has rested for a while and nothing was opened, until it yields true. */
function waitForCalm(act: () => boolean): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const opened = broadcast.on('pluginOpened', () => clearTimeout(timer));
  const moved = emitter.on('pickerMoved', () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      if (!act()) return;
      broadcast.off(opened);
      emitter.off(moved);
    }, calmMs);
  });
}

async function hasWidget(): Promise<boolean> {
  const answer = await getNativePlugin<WidgetPlugin>('KovraWidgetPlugin')?.isWidgetInstalled();
  if (typeof answer !== 'string') return answer?.value === true;
  logError(ident, 'Error get isWidgetInstalledResult', new Error(answer));
  return false;
}

const count = async (read: () => Promise<unknown[]>, failure: string) =>
  (await bestEffort(ident, read, [], failure)).length;

async function collectUserStat(exactSessionsPerDay: number): Promise<UserStat> {
  const sessionsPerDay = Math.round(exactSessionsPerDay * 10) / 10;
  log(`sessionsPerDay/${sessionsPerDay < 1 ? sessionsPerDay : 'moreThenOne'}`);
  const logged = Boolean(store.get('user'));
  if (logged) log('logged');
  const favorites = await count(userFavs.getAll, 'Error getting favorites');
  const alerts = await count(getAlerts, 'Error getting alerts');
  const widget = await hasWidget();
  if (widget) log('widget');
  return { widget, logged, favorites, alerts, sessionsPerDay };
}

function showSystemSheet(): boolean {
  // Whether the sheet shows is the system's affair.
  getNativePlugin('InAppReview')
    ?.requestReview?.()
    .catch(() => {});
  store.set('systemAppReviewDialogShown', Date.now());
  store.set('appReviewDialogLeaveForLater', false);
  return true;
}

function showDialog(userStat: UserStat): boolean {
  if (isScreenOpen()) return false;
  store.set('appReviewPluginShown', Date.now());
  store.set('appReviewLastVersion', version);
  broadcast.emit('rqstOpen', ident, { userStat });
  log('decisionScreen');
  return true;
}

/** Asks for a review at the next calm moment, if the server agrees. Until then nothing is on the screen. */
export async function prepare(wish: { sessionsPerDay: number; showSystemDialog: boolean }): Promise<void> {
  if (wish.showSystemDialog) return waitForCalm(showSystemSheet);
  const userStat = await collectUserStat(wish.sessionsPerDay);
  try {
    const qs = { ...userStat };
    const { data } = await http.get<{ result?: unknown } | null>('/services/appreview/feedback', { qs });
    if (data?.result === true) waitForCalm(() => showDialog(userStat));
  } catch (error) {
    logError(ident, 'Cannot get user score', error);
  }
}
