import { LabelsLayer } from './LabelsLayer';
import { map, whenMapInitialized } from '../map/mapInstance';

export let cityLabels: LabelsLayer;

const disabledClass = 'city-labels-disabled';

/** Hides the labels where another layer needs the room. */
export const disable = (): void => document.body.classList.add(disabledClass);

export const enable = (): void => document.body.classList.remove(disabledClass);

/** The names follow the layers that wait for the map already: the weather comes first. */
export function init(): void {
  cityLabels = new LabelsLayer();
  whenMapInitialized(() => void cityLabels.addTo(map));
}
