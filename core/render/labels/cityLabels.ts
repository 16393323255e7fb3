import { LabelsLayer } from './LabelsLayer';
import { leavePoorLineToWeather, waitForFirstWeather } from '../map/firstWeather';
import { map } from '../map/mapInstance';

export let cityLabels: LabelsLayer;

/** How long the names let the first weather have the network. */
const headStartMs = 1000;
const disabledClass = 'city-labels-disabled';

/** Hides the labels where another layer needs the room. */
export const disable = (): void => document.body.classList.add(disabledClass);

export function enable(): void {
  document.body.classList.remove(disabledClass);
  // Hidden ones can't be measured, and what was arranged meanwhile does not hold.
  cityLabels?.arrange();
}

/** The first weather goes before the names. */
export function init(): void {
  cityLabels = new LabelsLayer();
  void waitForFirstWeather(headStartMs)
    .then(leavePoorLineToWeather)
    .then(() => cityLabels.addTo(map));
}
