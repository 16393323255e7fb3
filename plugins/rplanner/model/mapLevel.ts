import { location, overlays, rootScope, store, type StoreValues } from '@kovraCore';

interface LevelState extends Pick<StoreValues, 'level' | 'levelsRange' | 'overlay'> {
  /** The band of levels that the flight has chosen since. */
  flightRange?: string;
}

let savedLevelState: LevelState | undefined;

export const getLevelAltitude = (level: rootScope.LevelIdent): number => rootScope.levelsData[level][2];

export const hasLevelsRange = (): boolean => Boolean(overlays[store.get('overlay')].usesLevelsRange);

/** The level of the map's weather that lies nearest to an altitude in metres; none where there is no choice. */
export function findMapLevel(altitude: number): rootScope.LevelIdent | undefined {
  const levels = store.get('availLevels');
  const getGap = (level: rootScope.LevelIdent) => Math.abs(getLevelAltitude(level) - altitude);
  return levels.length > 1
    ? levels.reduce((best, level) => (getGap(level) < getGap(best) ? level : best))
    : undefined;
}

/** Shows a level on the map until `restoreLevelState`. */
export function selectLevel(level: rootScope.LevelIdent): void {
  savedLevelState ??= {
    level: store.get('level'),
    levelsRange: store.get('levelsRange'),
    overlay: store.get('overlay'),
  };
  location.keepChoice({ level: savedLevelState.level });
  store.set('level', level);
  if (!hasLevelsRange()) return;
  // The first overlay with a band may have come, and begun with its own, since the flight was opened.
  if (!savedLevelState.flightRange) savedLevelState.levelsRange = store.get('levelsRange');
  savedLevelState.flightRange = `${store.get('availLevels')[0]}-${level}`;
  store.set('levelsRange', savedLevelState.flightRange);
}

/** Gives the next map with a band of levels the former one, unless the user has chosen another since. */
function restoreRange({ levelsRange, flightRange }: LevelState): void {
  if (store.get('levelsRange') === flightRange) store.set('levelsRange', levelsRange);
}

/** After an overlay with a band of levels, which gives back the level that it has found: the flight's. */
function restoreAfterBand(saved: LevelState): void {
  const { level, overlay } = saved;
  const listener = store.on('overlay', () => {
    if (hasLevelsRange()) return;
    store.off(listener);
    restoreRange(saved);
    if (overlays[overlay].usesLevelsRange) return;
    queueMicrotask(() => store.get('availLevels').includes(level) && store.set('level', level));
  });
}

/** Gives the map back the level it had before the flight, unless it shows other weather by now. */
export function restoreLevelState(): void {
  const saved = savedLevelState;
  savedLevelState = undefined;
  location.keepChoice({ level: undefined });
  if (!saved) return;
  if (saved.overlay === store.get('overlay')) {
    store.set('level', saved.level);
    store.set('levelsRange', saved.levelsRange);
  } else if (hasLevelsRange()) restoreAfterBand(saved);
  else restoreRange(saved);
}
