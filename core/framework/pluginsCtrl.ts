import { broadcast } from '../foundation/events/broadcast';
import { testNetworkConnection } from '../foundation/network/connection';
import { logError } from '../foundation/network/errors';
import { isReplaced } from '../foundation/network/isReplaced';
import { addClosable, findLatestScreen } from '../foundation/page/closables';
import { isMobile, isMobileOrTablet } from '../foundation/page/rootScope';
import { store } from '../foundation/settings/store';
import { t } from '../foundation/texts/trans';
import { isLoggedIn, login } from '../foundation/user/userState';
import * as course from './course';
import * as latestPress from './latestPress';
import { loadExternalPlugins } from './external/externalPlugins';
import type { Pane, Plugin } from './plugin-classes/Plugin';
import type { OpenParams } from './pluginModules';
import type { WindowPlugin } from './plugin-classes/WindowPlugin';
import { plugins } from './plugins';
import { showBusyLine } from './windows/showBusyLine';
import { isOnWayBack } from './leftScreens';
import * as wayBack from './wayBack';
import { displayTopMessage } from './windows/topMessage';
import type { Window } from './windows/Window';

export { countTurns, noteCourse, noteMapTouch, noteScreens, openWith } from './course';
export { forgetScreen, goBack, hasStepTo, startAnew } from './wayBack';

const entries = () => Object.values(plugins as Record<string, Plugin>);

const screenPanes: readonly (Pane | undefined)[] = ['rhpane', 'fullscreen-mobile', 'center'];

const withoutAnimation = { disableClosingAnimation: true };

/** The other plugins, in the registry's order, that have the pane or are about to. */
const findOccupants = (ident: string, pane: Pane): Plugin[] =>
  entries().filter((entry) => entry.ident !== ident && entry.pane === pane && entry.isOpenOrOpening);

const findEntry = (ident = '') => (plugins as Record<string, Plugin | undefined>)[ident];

/** Whether a screen moves in over the whole of the one that it replaces. */
const covers = (successor: Plugin | undefined, { pane }: Plugin): boolean =>
  (pane === 'bottom' && successor?.pane === pane) || (isMobile && screenPanes.includes(successor?.pane));

/** It opens over the screen that is there, such as the comparison of forecasts, and belongs to it. */
const isOverScreen = (entry: Plugin): boolean => !entry.pane && (entry as WindowPlugin).closesOnBack;

function makeWay(occupant: Plugin, ident: string, isAnew?: boolean): void {
  const successor = findEntry(ident);
  wayBack.noteStep(occupant, successor, isAnew);
  occupant.close(covers(successor, occupant) ? { isBeingCovered: true } : withoutAnimation);
}

/** Makes room for a plugin: closes the one in each of the panes, and with it what is loading to replace it. */
export function closePanes(ident: string, panes: readonly Pane[]): void {
  for (const pane of panes) for (const occupant of findOccupants(ident, pane)) makeWay(occupant, ident);
}

function closePlugin(ident: string): void {
  const entry = findEntry(ident);
  if (entry && !entry.neverClose) entry.close();
}

/**
 * Closes whatever occupies a pane, and the comparison of forecasts over it, but for one plugin, which the way back leads
 * from where that takes the room. Else the user begins anew, and what is still loading is called off, too.
 */
export function closeAllPlugins(identToKeep?: string): void {
  const successor = findEntry(identToKeep);
  const beginsAnew = !successor?.pane;
  for (const entry of entries()) {
    const isThere = beginsAnew ? entry.isOpenOrOpening : entry.isOpen;
    const isScreen = entry.pane ?? entry === plugins.multimodel;
    if (!isScreen || !isThere || entry === successor) continue;
    wayBack.noteStep(entry, successor);
    closePlugin(entry.ident);
  }
  if (beginsAnew) wayBack.forgetAll();
}

/** The panes that are empty when a plugin comes up in one; a former side pane goes once the new one lies over it. */
function listPanesToClear(pane: Pane): Pane[] {
  switch (pane) {
    case 'bottom':
      return ['bottom', 'rhpane', 'top', 'fullscreen-mobile'];
    case 'center':
      return ['rhpane', 'center', 'fullscreen-mobile'];
    case 'rhpane':
    case 'fullscreen-mobile':
      return isMobile ? ['bottom', 'center', 'rhpane', 'nearest', 'fullscreen-mobile'] : ['bottom', 'center'];
    case 'small-bottom-bottom':
      return isMobileOrTablet ? ['rhpane', 'fullscreen-mobile', pane] : [pane];
    default:
      return [pane];
  }
}

const areTwins = (...entries: Plugin[]) =>
  entries
    .map(({ ident }) => ident)
    .sort()
    .join() === 'radiosonde,sounding';

/** Shows a plugin in its pane. What is there stays until it has loaded; what comes meanwhile was asked for later. */
async function openInPane(entry: Plugin, params?: OpenParams): Promise<unknown> {
  const { ident, pane } = entry;
  // The screen that is closed moves out over it.
  const disableOpeningAnimation = isOnWayBack();
  if (!pane) return entry.open({ params, disableOpeningAnimation });

  const isAnew = latestPress.isAskedAnew();
  const panes = listPanesToClear(pane);
  const occupants = [...new Set([...panes, pane])].flatMap((place) => findOccupants(ident, place));
  if (pane === 'rhpane' || pane === 'fullscreen-mobile') occupants.push(plugins.multimodel);
  // What is still loading must not come up after, and over, what was asked for later.
  const overtaken = entries().filter((other) => other.isOpenOrOpening && isOverScreen(other));
  for (const other of [...occupants, ...overtaken]) if (!other.isOpen) makeWay(other, ident, isAnew);

  const former = panes.includes(pane)
    ? undefined
    : occupants.find((occupant) => occupant.isOpen && occupant.pane === pane);
  const leave = (occupant: Plugin) => occupant.isOpen && makeWay(occupant, ident, isAnew);
  const isShown = await entry.open({
    params,
    makeRoom: () =>
      occupants.filter((occupant) => occupant !== former || areTwins(occupant, entry)).forEach(leave),
    disableOpeningAnimation: disableOpeningAnimation || former !== undefined,
  });
  if (isShown && former) leave(former);
  return isShown;
}

let lastWanted: Plugin | undefined;
/** Says that it has not come. */
let offer: Promise<Window> | undefined;

/** Whoever goes on to another screen has no use for word of the former one. */
function noteWish(entry: Plugin): void {
  lastWanted = entry;
  void offer?.then((message) => message.close());
  offer = undefined;
}

/** Answers a tap whose screen does not come. */
async function offerRetry(entry: Plugin, retry: () => void): Promise<void> {
  const wasOnline = store.get('connection');
  await testNetworkConnection();
  const isWanted = entry === lastWanted && !(entry as WindowPlugin).closingRequested;
  if (!isWanted) return;
  if (!store.get('connection')) {
    // The loss itself has been told, but that word may be gone.
    if (!wasOnline) await displayTopMessage({ type: 'error', html: t.MSG_OFFLINE });
    return;
  }
  const retryOrStartAnew = async () => {
    const hasCome = await entry.load().catch(() => false);
    if (!hasCome && (await isReplaced())) location.reload();
    else retry();
  };
  const onclick = () => void showBusyLine(retryOrStartAnew());
  const buttons = [{ label: t.RETRY, primary: true, closeOnClick: true, onclick }];
  offer = displayTopMessage({ type: 'error', html: t.LOAD_FAILED, buttons });
}

/** What the user has installed is known once the account was asked, and only while they are signed in. */
async function openInstalled(name: string, openParams?: unknown): Promise<void> {
  const hasGoneOn = course.noteScreens();
  const isSigningIn = plugins.login.isOpen;
  await loadExternalPlugins().catch(() => {});
  // The gallery stands in for a plugin that is not known yet, and comes back by itself once the sign-in closes.
  const isGalleryBack = isSigningIn && plugins['external-plugins'].isOpenOrOpening;
  if (hasGoneOn() && !isGalleryBack) return;
  if (name in plugins) openPlugin(name, openParams);
  else if (isLoggedIn()) openPlugin('external-plugins');
  else login({ action: 'openExternalPlugin', params: { name, openParams } });
}

/** Answers a tap at once, and lets the next step back call off what it has asked for. */
function announce(entry: Plugin, opening: Promise<unknown>): void {
  const isCalledOff = new Promise<void>((done) => {
    const close = () => {
      entry.close();
      done();
    };
    // The picker is none: whoever closes it still wants what they have asked for.
    const opener = isOverScreen(entry) && course.isScreenOpen() ? findLatestScreen() : undefined;
    const isComing = () => entry.isOpenOrOpening && !entry.isOpen;
    opening.catch(() => {}).finally(addClosable({ opener, isComing, close }));
  });
  void showBusyLine(Promise.race([opening, isCalledOff]));
}

function openPlugin(ident: string, params?: unknown): void {
  const entry = findEntry(ident);
  if (!entry) {
    if (ident.startsWith('kovra-plugin-')) return void showBusyLine(openInstalled(ident, params));
    logError('pluginCtrl', `Attempt to open non existent plugin: ${ident}`);
    return;
  }
  wayBack.noteRequest();
  const { closesOnBack } = entry as WindowPlugin;
  if (closesOnBack) noteWish(entry);
  if (wayBack.returnTo(entry, params as OpenParams | undefined)) return;
  wayBack.noteSubject(entry, params as OpenParams | undefined);
  const opening = openInPane(entry, params as OpenParams | undefined);
  // A plugin that could not be loaded has reported it itself.
  opening.catch(() => offerRetry(entry, () => openPlugin(ident, params))).finally(wayBack.followClosing);
  if (closesOnBack && !entry.isOpen) announce(entry, opening);
}

/** Carries out the bus's requests to open and close plugins. */
export function init(): void {
  course.init(entries);
  latestPress.init();
  broadcast.on('rqstOpen', openPlugin);
  broadcast.on('rqstClose', closePlugin);
}
