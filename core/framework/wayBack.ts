import { broadcast } from '../foundation/events/broadcast';
import type { PluginName } from '../foundation/events/pluginNames';
import { logError } from '../foundation/network/errors';
import { insist } from '../foundation/network/insist';
import type { ProductIdent } from '../foundation/page/rootScope';
import { store } from '../foundation/settings/store';
import { getUserId, isOthers } from '../foundation/user/userState';
import { chooseWeather, getComingProduct } from '../render/control/choice';
import { getChosenTime, giveTimeBack } from '../render/control/fitting';
import type { Plugin } from './plugin-classes/Plugin';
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

/** One that made way for another screen. */
export interface Step extends LeftScreen {
  /** Tells whether a request asks for what was on the screen, whatever it was opened with. */
  path: string;
  map: MapChoice;
  /** The screen that came changes the map's time and model itself, and gives them back. Else the user has chosen them. */
  isMapLent: boolean;
  /** They were on the screen with it, so it can come back beside them. */
  beside: readonly string[];
}

/** What is open and what lies behind it. */
export interface LeftWay {
  screens: readonly LeftScreen[];
  steps: readonly Step[];
  turns: number;
}

interface MapChoice {
  /** Null for the present. */
  time: number | null;
  product: ProductIdent;
}

const screenPanes = ['bottom', 'rhpane', 'fullscreen-mobile', 'small-bottom-bottom'];
const coveringPanes = [...screenPanes, 'center', 'top'];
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

/** From the first to the latest. */
let steps: Step[] = [];
/** Of the screens that a former page has left, those that have still to come: the first is being asked for. */
let awaited: LeftScreen[] = [];
/** Whoever asks for the menu gets it; on the way from a screen to the map it is passed by. */
let wanted: Step | undefined;
let isReturning = false;
/** What the latest press asks for has no way back: it was on the map, or chose what the search had found. */
let isNewBeginning = false;
/** The latest press was a tap on the map, which may yet ask for something. */
let isMapTapped = false;
/** How often the user has touched the map or gone home. */
let turns = 0;
let listEntries: () => readonly Plugin[] = () => [];

const findScreen = (ident: string) =>
  listEntries().find((entry) => entry.ident === ident) as WindowPlugin | undefined;

const isIn = (panes: readonly (string | undefined)[], { ident, pane }: Plugin) =>
  ident === 'multimodel' || (panes.includes(pane) && ident !== 'picker-mobile');

/** Whether the user, who has done nothing, expects it to be there when the page has been loaded again. */
const isKept = ({ ident, isOpenOrOpening, isPopup, neverClose, pane, path }: WindowPlugin) =>
  isOpenOrOpening &&
  (ident === 'globe' || (!neverClose && Boolean(pane ?? path ?? isPopup) && !momentary.includes(ident)));

const getPath = (screen: WindowPlugin) => screen.getPluginUrl(screen.openParams ?? undefined);

const isCovering = (entry: Plugin) => isIn(coveringPanes, entry);
const listCovering = () => listEntries().filter((entry) => entry.isOpenOrOpening && isCovering(entry));

/** Whether there is more than the map, which what comes by itself would cover or close. */
export const isScreenOpen = (): boolean => listCovering().length > 0;

/** What leads to the user's position, or shows it, comes by itself. */
const isAboutPosition = ({ ident }: Plugin) =>
  ['search-my-location', 'location-permission', 'onboarding'].includes(ident);

/** Whether the user has turned to something for which the map must stay as it is. */
export const needsMap = (): boolean => listCovering().some((entry) => !isAboutPosition(entry));

/** Yields what tells whether the user has gone on to another screen since, or to another place or thing in the same. */
export function noteScreens(): () => boolean {
  const list = () =>
    listCovering()
      .filter((entry) => !isAboutPosition(entry))
      .map((entry) => entry.ident + getPath(entry as WindowPlugin));
  const former = list();
  return () => list().some((screen) => !former.includes(screen));
}

/** For a screen's return parameters: the same count later means that the user has neither touched the map nor gone home. */
export const countTurns = (): number => turns;

/** Yields what tells whether the user has touched the map or gone home since. */
export function noteMapTouch(): () => boolean {
  const formerTurns = turns;
  return () => turns !== formerTurns;
}

/** The same as `noteScreens` for what moves the map when it comes: whoever has touched the map has gone on, too. */
export function noteCourse(): () => boolean {
  const hasTouchedMap = noteMapTouch();
  const hasOtherScreen = noteScreens();
  return () => hasTouchedMap() || hasOtherScreen();
}

/**
 * For a screen that can open only with an answer: awaits it, and opens the screen unless the user has gone on meanwhile, by
 * `noteCourse`. Yields the answer.
 */
export async function openWith<Answer>(
  answer: Answer | Promise<Answer>,
  open: (answer: Answer) => void,
): Promise<Answer> {
  const hasGoneOn = noteCourse();
  const known = await answer;
  if (!hasGoneOn()) open(known);
  return known;
}

/** Whether a screen is being opened because the one after it was closed. */
export const isOnWayBack = (): boolean => isReturning;

/** Not where a former page has left the screen: the map is as its user had it, which may be elsewhere by then. */
export const isMapDue = (ident: string): boolean =>
  !isReturning || awaited[0]?.ident !== ident || awaited[0].isMapDue !== false;

/** Whether what is asked for now has no way back. A screen may take its time to come: ask at the tap. */
export const isAskedAnew = (): boolean => isNewBeginning;

/** Whether the screen comes back once those are closed that have taken its place. */
export const hasStepTo = (ident: string): boolean => steps.some((step) => step.ident === ident);

/** The user begins something new: what is closed next leads to the map, or to work that would be lost. */
export function startAnew(): void {
  isNewBeginning = true;
  steps = steps.filter(({ ident }) => findScreen(ident)?.holdsWork);
}

/** Nobody is led to what another user had open. */
function forgetOthers(): void {
  steps = steps.filter(({ userId }) => !isOthers(userId));
}

/** Comes before a request to open something is carried out. A tap on the map that asks for nothing leaves the way back. */
export function noteRequest(): void {
  if (!isMapTapped || isReturning) return;
  isMapTapped = false;
  startAnew();
}

export function forgetAll(): void {
  turns += 1;
  steps = [];
}

/** It is there no more, or has served its purpose as far as `isOver` says so of what would open it. */
export function forgetScreen(ident: string, isOver: (params: OpenParams) => boolean = () => true): void {
  steps = steps.filter((step) => step.ident !== ident || !isOver(step.params ?? {}));
}

/** Undefined where nobody should be led back to it. */
function describeScreen(screen: WindowPlugin): LeftScreen | undefined {
  const { ident, isMapDue, node, openedBy } = screen;
  const params = screen.getReturnParams();
  if (params === null) return undefined;
  // A session may have ended by itself.
  const userId = getUserId() || openedBy;
  return { ident, params, userId, scrolled: node ? listScrolled(node) : [], isMapDue };
}

/** Comes before a screen closes for the sake of `successor`. */
export function noteStep(entry: Plugin, successor: Plugin | undefined, isAnew = isAskedAnew()): void {
  if (!successor || !isCovering(successor)) return;
  const screen = entry as WindowPlugin;
  if (!screen.isOpen || !(isIn(screenPanes, screen) || screen.holdsWork)) return;
  if (isAnew && !screen.holdsWork) return;
  const left = describeScreen(screen);
  if (!left) return;
  // It lies over whatever a former page has left.
  awaited = [];
  steps.push({
    ...left,
    path: screen.getPluginUrl(left.params),
    map: { time: getChosenTime(), product: store.get('product') },
    isMapLent: (successor as WindowPlugin).leadsMap,
    beside: listCovering()
      .filter((other) => other !== successor && other !== screen)
      .map(({ ident }) => ident),
  });
}

/** Comes before an open screen shows what it is asked for now, such as a second station. */
export function noteSubject(entry: Plugin, params?: OpenParams): void {
  const screen = entry as WindowPlugin;
  if (isReturning || !screen.isOpen || !screen.hasSubjects) return;
  if (screen.getPluginUrl(params) !== getPath(screen)) noteStep(screen, screen);
}

/** Comes after a screen has closed, or was taken back before it was there: if nothing else is, the last one returns. */
export function followClosing(): void {
  if (steps.length) queueMicrotask(comeBack);
}

/** Leads to a screen on the way back rather than open it once more. Yields whether there is such a screen. */
export function returnTo(entry: Plugin, params?: OpenParams | null): boolean {
  if (isReturning || (entry.isOpen && !(entry as WindowPlugin).hasSubjects)) return false;
  forgetOthers();
  const screen = entry as WindowPlugin;
  // A button that names no storm or place means the one that was chosen in the screen.
  const isAnyMeant = !params && !screen.hasSubjects && !screen.holdsWork;
  const isAskedFor = ({ ident, path }: Step) =>
    ident === entry.ident && (isAnyMeant || path === screen.getPluginUrl(params ?? undefined));
  const index = steps.findLastIndex(isAskedFor);
  if (index < 0) {
    // Work that is begun anew takes the place of what was left.
    if (screen.holdsWork) forgetScreen(entry.ident);
    return false;
  }
  const step = steps[index]!;
  const lending = steps.slice(index).find(({ isMapLent }) => isMapLent);
  if (lending) Object.assign(step, { map: lending.map, isMapLent: true });
  steps.length = index + 1;
  // Whoever asks for a list wants all of it; what was searched for is for those who are led back.
  if (step.params?.search) step.params = { ...step.params, search: '' };
  if (params) step.params = { ...step.params, ...params };
  leaveFor(step);
  return true;
}

/** For an arrow back. Yields whether there is a screen to go back to. */
export function goBack(): boolean {
  forgetOthers();
  const step = steps.at(-1);
  if (step) leaveFor(step);
  return step !== undefined;
}

function leaveFor(step: Step): void {
  wanted = step;
  for (const entry of findCovering(step)) entry.close();
  followClosing();
}

/** Without those that the user has closed before they came. */
const listAwaited = () => awaited.filter(({ ident }) => !findScreen(ident)?.closingRequested);

const findCovering = ({ beside }: Step) => listCovering().filter(({ ident }) => !beside.includes(ident));

function comeBack(): void {
  forgetOthers();
  const step = steps.at(-1);
  if (!step || findCovering(step).length) return;
  // What a former page has left lies over it, and has still to come.
  if (listAwaited().length && step !== wanted) return;
  steps.pop();
  if (step.ident === 'menu' && step !== wanted) return comeBack();
  wanted = undefined;
  restoreMap(step);
  void openAgain(step);
}

/**
 * Nobody has tapped it, and so nobody would ask for it again: its code, which a page that has been loaded again still has to
 * fetch, is asked for until it comes. Yields false if the user has gone on meanwhile.
 */
async function openAgain({ ident, params, scrolled, userId }: LeftScreen): Promise<boolean> {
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

/** For whoever finds the page loaded again. */
export function describeWay(): LeftWay {
  const open = (listEntries() as readonly WindowPlugin[]).filter(isKept);
  // Each may close some that came before it. What still loads is yet to do so.
  open.sort((a, b) => Number(b.isOpen) - Number(a.isOpen) || a.openedAt - b.openedAt);
  const screens = open.flatMap((screen): LeftScreen[] => {
    try {
      const left = describeScreen(screen);
      return left ? [left] : [];
    } catch (error) {
      logError('wayBack', `Failed to describe ${screen.ident}`, error);
      return [];
    }
  });
  const missing = listAwaited().filter(({ ident }) => !open.some((screen) => screen.ident === ident));
  return { screens: [...screens, ...missing], steps, turns };
}

/** Opens the screens that a former page has left, one after the other, unless the user goes on meanwhile. */
export async function resume({ screens, ...way }: LeftWay): Promise<void> {
  steps = [...way.steps];
  turns = way.turns;
  awaited = [...screens];
  while (awaited.length && (await openAgain(awaited[0]!))) {
    awaited.shift();
    followClosing();
  }
  // Whoever has turned to the map before any screen came stays there.
  if (awaited.length && !isScreenOpen()) startAnew();
  awaited = [];
}

function restoreMap({ map: { time, product }, isMapLent }: Step): void {
  if (time === getChosenTime() && product === getComingProduct()) return;
  if (!isMapLent) {
    for (const step of steps) step.isMapLent = false;
    return;
  }
  giveTimeBack(time);
  // The map may have moved on to where a regional model has no data.
  if (!store.get('visibleProducts').includes(product)) return;
  // Another overlay may be on the map by now, or on its way there.
  chooseWeather({ product }).catch(() => {});
}

const longestTapPx = 5;

const isOnMap = ({ target }: Event) => (target as Element).closest?.('#map-container') != null;

export function init(getEntries: () => readonly Plugin[]): void {
  listEntries = getEntries;
  let pressedAt = { clientX: 0, clientY: 0 };
  let isFromMap = false;
  const onPress = (event: PointerEvent) => {
    pressedAt = event;
    isNewBeginning = isFromMap = isOnMap(event);
    isMapTapped = false;
  };
  const onClick = ({ clientX, clientY }: MouseEvent) => {
    // A mouse that has moved the map ends with a click, too.
    const way = Math.hypot(clientX - pressedAt.clientX, clientY - pressedAt.clientY);
    isMapTapped = isFromMap && way <= longestTapPx;
  };
  document.addEventListener('pointerdown', onPress, true);
  document.addEventListener('keydown', () => (isNewBeginning = isMapTapped = false), true);
  document.addEventListener('click', onClick, true);
  const onTurn = (event: Event) => {
    if (isOnMap(event)) turns += 1;
  };
  for (const name of ['pointerdown', 'wheel', 'keydown']) {
    document.addEventListener(name, onTurn, { capture: true, passive: true });
  }
}
