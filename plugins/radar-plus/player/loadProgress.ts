import { derived, writable } from 'svelte/store';
import { mapMoving, radarEnabled, satelliteEnabled, timeBoxDragging } from './stores';
import type { LayerType } from './timelineScale';

export interface LoadProgress {
  /** Tiles that are wanted, and how many of them have arrived or failed. */
  total: number;
  settled: number;
  /** How many of the others playing does not wait for. */
  late: number;
  hasFailed: boolean;
}

const atRest: LoadProgress = { total: 0, settled: 0, late: 0, hasFailed: false };

export const addProgress = (parts: LoadProgress[]): LoadProgress =>
  parts.reduce(
    (sum, { total, settled, late, hasFailed }) => ({
      total: sum.total + total,
      settled: sum.settled + settled,
      late: sum.late + late,
      hasFailed: sum.hasFailed || hasFailed,
    }),
    atRest,
  );

export const tileProgress = { radar: writable(atRest), satellite: writable(atRest) };

export type CalendarState = 'loading' | 'loaded' | 'failed';
export const calendarStates = {
  radar: writable<CalendarState>('loading'),
  satellite: writable<CalendarState>('loading'),
};

/** A calendar counts like one more tile. */
const getProgress = (type: LayerType) =>
  derived([tileProgress[type], calendarStates[type]], ([tiles, state]) =>
    addProgress([
      tiles,
      { ...atRest, total: 1, settled: state === 'loading' ? 0 : 1, hasFailed: state === 'failed' },
    ]),
  );

const pictures = derived(
  [radarEnabled, getProgress('radar'), satelliteEnabled, getProgress('satellite')],
  ([isRadar, radar, isSatellite, satellite]) =>
    addProgress([isRadar ? radar : atRest, isSatellite ? satellite : atRest]),
);

/** Of the files of strikes; playing does not wait for them. */
export const lightningProgress = writable(atRest);

const progress = derived([pictures, lightningProgress], addProgress);
const isUnderWay = ({ total, settled }: LoadProgress) => settled < total;

export const loadingPercentage = derived(progress, ({ total, settled }) => (100 * settled) / total);
export const loading = derived(progress, isUnderWay);
export const picturesLoading = derived(pictures, isUnderWay);

/** What can't be had. */
export const failures = derived([pictures, lightningProgress], ([ofPictures, ofLightning]) => ({
  pictures: ofPictures.hasFailed,
  lightning: ofLightning.hasFailed,
}));

/** Something is on its way that is worth waiting for. */
export const awaited = derived(progress, ({ total, settled, late }) => settled + late < total);

/** The player has shown a first picture, or found that there is none to wait for. */
export const hasPicture = writable(false);

/** Playing waits. */
export const animationSuspended = derived([awaited, timeBoxDragging, mapMoving], (reasons) =>
  reasons.includes(true),
);

export function resetProgress(type: LayerType): void {
  tileProgress[type].set(atRest);
}
