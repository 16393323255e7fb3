import type { Plugin } from './plugin-classes/Plugin';
import type { WindowPlugin } from './plugin-classes/WindowPlugin';

/** Of the screens that lead back to one another. */
const screenPanes = ['bottom', 'rhpane', 'fullscreen-mobile', 'small-bottom-bottom'];
const coveringPanes = [...screenPanes, 'center', 'top'];

/** How often the user has touched the map or gone home. */
let turns = 0;
let listEntries: () => readonly Plugin[] = () => [];

export const listScreens = () => listEntries() as readonly WindowPlugin[];

export const findScreen = (ident: string) => listScreens().find((screen) => screen.ident === ident);

const isIn = (panes: readonly (string | undefined)[], { ident, pane }: Plugin) =>
  ident === 'multimodel' || (panes.includes(pane) && ident !== 'picker-mobile');

export const getPath = (screen: WindowPlugin) => screen.getPluginUrl(screen.openParams ?? undefined);

export const leadsBack = (entry: Plugin) => isIn(screenPanes, entry);
export const isCovering = (entry: Plugin) => isIn(coveringPanes, entry);
export const listCovering = () => listEntries().filter((entry) => entry.isOpenOrOpening && isCovering(entry));

/** Whether there is more than the map, which what comes by itself would cover or close. */
export const isScreenOpen = (): boolean => listCovering().length > 0;

/** Screens, and the panels of tools that stay beside the map. */
const listOverMap = () =>
  listEntries().filter((entry) => entry.isOpenOrOpening && (isCovering(entry) || entry.pane === 'embedded'));

export const isMapCovered = (): boolean => listOverMap().length > 0;

/** What leads to the user's position, or shows it, comes by itself. */
const isAboutPosition = ({ ident }: Plugin) =>
  ['search-my-location', 'location-permission', 'onboarding'].includes(ident);

/** Whether the user has turned to something for which the map must stay as it is. */
export const needsMap = (): boolean => listOverMap().some((entry) => !isAboutPosition(entry));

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

/** The user goes home, or on from where a former page has counted. */
export const goOn = (count = turns + 1): void => void (turns = count);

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

export const isOnMap = ({ target }: Event) => (target as Element).closest?.('#map-container') != null;

export function init(getEntries: () => readonly Plugin[]): void {
  listEntries = getEntries;
  const onTurn = (event: Event) => {
    if (isOnMap(event)) turns += 1;
  };
  for (const name of ['pointerdown', 'wheel', 'keydown']) {
    document.addEventListener(name, onTurn, { capture: true, passive: true });
  }
}
