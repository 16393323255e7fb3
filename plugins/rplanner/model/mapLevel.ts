import { location, overlays, rootScope, store, type StoreValues } from '@kovraCore';

let savedLevelState: Pick<StoreValues, 'level' | 'levelsRange' | 'overlay'> | undefined;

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
  location.keepLevel(savedLevelState.level);
  store.set('level', level);
  if (hasLevelsRange()) store.set('levelsRange', `${store.get('availLevels')[0]}-${level}`);
}

/** After an overlay with a band of levels, which gives back the level that it has found: the flight's. */
function restoreAfterBand(level: rootScope.LevelIdent): void {
  const listener = store.on('overlay', () => {
    if (hasLevelsRange()) return;
    store.off(listener);
    queueMicrotask(() => store.get('availLevels').includes(level) && store.set('level', level));
  });
}

/** Gives the map back the level it had before the flight, unless it shows other weather by now. */
export function restoreLevelState(): void {
  const saved = savedLevelState;
  savedLevelState = undefined;
  location.keepLevel();
  if (!saved) return;
  if (saved.overlay === store.get('overlay')) {
    store.set('level', saved.level);
    store.set('levelsRange', saved.levelsRange);
  } else if (hasLevelsRange() && !overlays[saved.overlay].usesLevelsRange) restoreAfterBand(saved.level);
}
