import { LabelsLayer } from './LabelsLayer';
import { map } from './mapInstance';

export let cityLabels: LabelsLayer;

const disabledClass = 'city-labels-disabled';

/** Hides the labels where another layer needs the room. */
export const disable = (): void => document.body.classList.add(disabledClass);

export const enable = (): void => document.body.classList.remove(disabledClass);

/** Once the map can take layers. */
export function init(): void {
  cityLabels = new LabelsLayer();
  cityLabels.addTo(map);
}
