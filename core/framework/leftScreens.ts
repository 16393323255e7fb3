import { broadcast } from '../foundation/events/broadcast';
import type { PluginName } from '../foundation/events/pluginNames';
import { logError } from '../foundation/network/errors';
import { insist } from '../foundation/network/insist';
import { getUserId } from '../foundation/user/userState';
import { findScreen, isScreenOpen, listScreens, noteCourse } from './course';
import type { WindowPlugin } from './plugin-classes/WindowPlugin';
import type { OpenParams } from './pluginModules';
import { keepScrolled, listScrolled, type Scrolled } from './windows/scrolled';

/** A screen as the user left it. As all that is noted here, it outlasts the page as JSON. */
export interface LeftScreen {
  ident: string;
  params?: OpenParams;
  /** Whose it is, if anybody's. */
  userId?: number;
  scrolled?: readonly Scrolled[];
  /** The map has still to go to what it shows. */
  isMapDue?: boolean;
}

/** They come by themselves, with what they belong to, or for one tap. */
const momentary = [
  'app-review-dialog',
  'consent',
  'location-permission',
  'nearest-stations',
  'nearest-webcams',
  'picker-mobile',
  'search-my-location',
];

/** Of the screens that a former page has left, those that have still to come: the first is being asked for. */
let awaited: LeftScreen[] = [];
let isReturning = false;

/** Whether the user, who has done nothing, expects it to be there when the page has been loaded again. */
const isKept = ({ ident, isOpenOrOpening, isPopup, neverClose, pane, path }: WindowPlugin) =>
  isOpenOrOpening &&
  (ident === 'globe' || (!neverClose && Boolean(pane ?? path ?? isPopup) && !momentary.includes(ident)));

/** Whether a screen is being opened because the one after it was closed. */
export const isOnWayBack = (): boolean => isReturning;

/** Whether a former page has left the screen, which is being asked for and may still be loading. */
export const isComing = (ident: string): boolean => awaited[0]?.ident === ident;

/** Not where a former page has left the screen: the map is as its user had it, which may be elsewhere by then. */
export const isMapDue = (ident: string): boolean =>
  !isReturning || !isComing(ident) || awaited[0]!.isMapDue !== false;

/** A screen that fails to say how it is left comes back as it was opened, and keeps no other from opening. */
function readReturnParams(screen: WindowPlugin): OpenParams | null | undefined {
  try {
    return screen.getReturnParams();
  } catch (error) {
    logError('leftScreens', `Failed to describe ${screen.ident}`, error);
    return screen.openParams;
  }
}

/** Undefined where nobody should be led back to it. */
export function describeScreen(screen: WindowPlugin): LeftScreen | undefined {
  const { ident, isMapDue, node, openedBy } = screen;
  const params = readReturnParams(screen);
  if (params === null) return undefined;
  // A session may have ended by itself.
  const userId = getUserId() || openedBy;
  return { ident, params, userId, scrolled: node ? listScrolled(node) : [], isMapDue };
}

/** Without those that the user has closed before they came. */
export const listAwaited = (): readonly LeftScreen[] =>
  awaited.filter(({ ident }) => !findScreen(ident)?.closingRequested);

/** The user has gone on to a screen that lies over them. */
export const forgetAwaited = (): void => void (awaited = []);

/**
 * Nobody has tapped it, and so nobody would ask for it again: its code, which a page that has been loaded again still has to
 * fetch, is asked for until it comes. Yields false if the user has gone on meanwhile.
 */
export async function openAgain({ ident, params, scrolled, userId }: LeftScreen): Promise<boolean> {
  const screen = findScreen(ident);
  const ask = () => {
    isReturning = true;
    broadcast.emit('rqstOpen', ident as PluginName, params);
    isReturning = false;
    if (screen && userId) screen.openedBy = userId;
  };
  ask();
  const hasGoneOn = noteCourse();
  if (!screen) return true;
  if (!screen.isOpen) {
    const outcome = await insist(
      () => screen.load(),
      () => !screen.closingRequested && !hasGoneOn(),
    );
    if (outcome === 'loaded' && !screen.isOpenOrOpening) ask();
  }
  if (screen.node && scrolled?.length) keepScrolled(screen.node, scrolled);
  return !hasGoneOn();
}

/** What is open, and what is still to come, for whoever finds the page loaded again. */
export function listLeft(): LeftScreen[] {
  const open = listScreens().filter(isKept);
  // Each may close some that came before it. What still loads is yet to do so.
  open.sort((a, b) => Number(b.isOpen) - Number(a.isOpen) || a.openedAt - b.openedAt);
  const screens = open.flatMap((screen) => describeScreen(screen) ?? []);
  const missing = listAwaited().filter(({ ident }) => !open.some((screen) => screen.ident === ident));
  return [...screens, ...missing];
}

/**
 * Opens the screens that a former page has left, one after the other, unless the user goes on meanwhile. `onCome` runs after
 * each, `onTurnAway` for whoever has turned to the map before any came.
 */
export async function openLeft(
  screens: readonly LeftScreen[],
  onCome: () => void,
  onTurnAway: () => void,
): Promise<void> {
  awaited = [...screens];
  while (awaited.length && (await openAgain(awaited[0]!))) {
    awaited.shift();
    onCome();
  }
  // No pause from here on: a screen that closes meanwhile would bring back the one behind these.
  if (awaited.length && !isScreenOpen()) onTurnAway();
  awaited = [];
}
