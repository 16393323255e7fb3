import { LabelsLayer } from './LabelsLayer';
import { waitForFirstWeather } from '../map/firstWeather';
import { map } from '../map/mapInstance';

export let cityLabels: LabelsLayer;

/** How long the names let the first weather have the network. */
const weatherHeadStartMs = 1000;
const disabledClass = 'city-labels-disabled';

/** Hides the labels where another layer needs the room. */
export const disable = (): void => document.body.classList.add(disabledClass);

export const enable = (): void => document.body.classList.remove(disabledClass);

/** The first weather goes before the names. */
export function init(): void {
  cityLabels = new LabelsLayer();
  void waitForFirstWeather(weatherHeadStartMs).then(() => cityLabels.addTo(map));
}
