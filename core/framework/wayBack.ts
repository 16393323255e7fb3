import { broadcast } from '../foundation/events/broadcast';
import { isOthers } from '../foundation/user/userState';
import {
  countTurns,
  findScreen,
  getPath,
  goOn,
  isCovering,
  isMapCovered,
  leadsBack,
  listCovering,
} from './course';
import {
  describeScreen,
  forgetAwaited,
  isComing,
  isOnWayBack,
  listAwaited,
  listLeft,
  openAgain,
  openLeft,
  type LeftScreen,
} from './leftScreens';
import { beginAnew, isAskedAnew, takeMapTap } from './latestPress';
import type { Plugin } from './plugin-classes/Plugin';
import type { WindowPlugin } from './plugin-classes/WindowPlugin';
import type { OpenParams } from './pluginModules';

/** One that made way for another screen. */
export interface Step extends LeftScreen {
  /** Tells whether a request asks for what was on the screen, whatever it was opened with. */
  path: string;
  /** They were on the screen with it, so it can come back beside them. */
  beside: readonly string[];
}

/** What is open and what lies behind it. */
export interface LeftWay {
  screens: readonly LeftScreen[];
  steps: readonly Step[];
  turns: number;
}

/** From the first to the latest. */
let steps: Step[] = [];
/** Whoever asks for the menu gets it; on the way from a screen to the map it is passed by. */
let wanted: Step | undefined;

/** Whether the screen comes back once those are closed that have taken its place. */
export const hasStepTo = (ident: string): boolean => steps.some((step) => step.ident === ident);

/** The user begins something new: what is closed next leads to the map, or to work that would be lost. */
export function startAnew(): void {
  beginAnew();
  steps = steps.filter(({ ident }) => findScreen(ident)?.holdsWork);
}

/** Nobody is led to what another user had open. */
function forgetOthers(): void {
  steps = steps.filter(({ userId }) => !isOthers(userId));
}

/** Comes before a request to open something is carried out. A tap on the map that asks for nothing leaves the way back. */
export function noteRequest(): void {
  if (!isOnWayBack() && takeMapTap()) startAnew();
}

export function forgetAll(): void {
  goOn();
  steps = [];
}

/**
 * It is there no more, or has served its purpose as far as `isOver` says so of what would open it. `findRest` yields what is
 * left of that to come back to, if anything.
 */
export function forgetScreen(
  ident: string,
  isOver: (params: OpenParams) => boolean = () => true,
  findRest: (params: OpenParams) => OpenParams | undefined = () => undefined,
): void {
  steps = steps.flatMap((step) => {
    if (step.ident !== ident || !isOver(step.params ?? {})) return [step];
    const params = findRest(step.params ?? {});
    return params ? [{ ...step, params, path: findScreen(ident)!.getPluginUrl(params) }] : [];
  });
}

/** Comes before a screen closes for the sake of `successor`. */
export function noteStep(entry: Plugin, successor: Plugin | undefined, isAnew = isAskedAnew()): void {
  if (!successor || !isCovering(successor)) return;
  const screen = entry as WindowPlugin;
  if (!(screen.isOpen || isComing(screen.ident)) || !(leadsBack(screen) || screen.holdsWork)) return;
  if (isAnew && !screen.holdsWork) return;
  const left = describeScreen(screen);
  if (!left) return;
  // It lies over whatever a former page has left.
  forgetAwaited();
  steps.push({
    ...left,
    path: screen.getPluginUrl(left.params),
    beside: listCovering()
      .filter((other) => other !== successor && other !== screen)
      .map(({ ident }) => ident),
  });
}

/** Comes before an open screen shows what it is asked for now, such as a second station. */
export function noteSubject(entry: Plugin, params?: OpenParams): void {
  const screen = entry as WindowPlugin;
  if (isOnWayBack() || !screen.isOpen || !screen.hasSubjects) return;
  if (screen.getPluginUrl(params) !== getPath(screen)) noteStep(screen, screen);
}

/** Comes after a screen has closed, or was taken back before it was there: if nothing else is, the last one returns. */
export function followClosing(): void {
  queueMicrotask(() => {
    comeBack();
    if (!isMapCovered()) broadcast.emit('mapFreed');
  });
}

/** Leads to a screen on the way back rather than open it once more. Yields whether there is such a screen. */
export function returnTo(entry: Plugin, params?: OpenParams | null): boolean {
  if (isOnWayBack() || (entry.isOpen && !(entry as WindowPlugin).hasSubjects)) return false;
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
  void openAgain(step);
}

/** For whoever finds the page loaded again. */
export const describeWay = (): LeftWay => ({ screens: listLeft(), steps, turns: countTurns() });

/** Goes on where the user has left a former page. */
export async function resume({ screens, ...way }: LeftWay): Promise<void> {
  steps = [...way.steps];
  goOn(way.turns);
  await openLeft(screens, followClosing, startAnew);
}
