import { broadcast, map, picker, store, utils, type PoiIdent } from '@kovraCore';
import { get, writable } from 'svelte/store';

/** The layers of points of interest whose points the picker describes; `PickerPoiRow.svelte` has a card for each. */
export const mobilePickerPoiTypes = [
  'wind',
  'temp',
  'precip',
  'airq',
  'cams',
  'tide',
  'metars',
  'pgspots',
  'kitespots',
  'surfspots',
  'firespots',
  'radiosonde',
] as const satisfies readonly PoiIdent[];

export type DescribedPoi = (typeof mobilePickerPoiTypes)[number];

export const isDescribed = (ident: PoiIdent): ident is DescribedPoi =>
  (mobilePickerPoiTypes as readonly PoiIdent[]).includes(ident);

/** While the picker shows its settings it does not close by itself. */
export const pickerSettingsShown = writable(false);

let closeTimer: ReturnType<typeof setTimeout> | undefined;

/** What the point tools get to know of the place under the dot. */
export const getPickerParams = () => ({ ...picker.pickerDot.getLatLon(), source: 'picker' });

export function closeMobilePicker(): void {
  if (!get(pickerSettingsShown)) broadcast.emit('rqstClose', 'picker-mobile');
}

export function cancelCloseTimer(): void {
  clearTimeout(closeTimer);
  closeTimer = undefined;
}

/** Closes the picker after the time that the user has chosen, but neither under the keys nor while the map moves. */
export function startCloseTimer(): void {
  cancelCloseTimer();
  const seconds = store.get('pickerMobileTimeout');
  const isInUse = () => map.map.engineMap.isMoving() || utils.$('#plugin-picker-mobile :focus-visible');
  const closeIfUnused = () => (isInUse() ? startCloseTimer() : closeMobilePicker());
  if (seconds !== 'always') closeTimer = setTimeout(closeIfUnused, 1000 * parseInt(seconds, 10));
}

/** For what happens at every frame. */
export const restartCloseTimer = utils.throttle(startCloseTimer, 250);
