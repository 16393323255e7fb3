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

const progress = derived(
  [radarEnabled, getProgress('radar'), satelliteEnabled, getProgress('satellite')],
  ([isRadar, radar, isSatellite, satellite]) =>
    addProgress([isRadar ? radar : atRest, isSatellite ? satellite : atRest]),
);

export const loadingPercentage = derived(progress, ({ total, settled }) => (100 * settled) / total);
export const loading = derived(loadingPercentage, (percentage) => percentage < 100);
export const loadFailed = derived(progress, ({ hasFailed }) => hasFailed);

const awaited = derived(progress, ({ total, settled, late }) => settled + late < total);

/** Playing waits. */
export const animationSuspended = derived([awaited, timeBoxDragging, mapMoving], (reasons) =>
  reasons.includes(true),
);

export function resetProgress(type: LayerType): void {
  tileProgress[type].set(atRest);
}
