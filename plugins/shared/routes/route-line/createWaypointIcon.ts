import { DivIcon } from '@tessera';
import './routeLine.css';

/** A disc with a number or a name; `control` stands before it in the marker. */
export function createWaypointIcon(label: number | string = '', control?: HTMLElement): DivIcon {
  const disc = document.createElement('span');
  disc.className = 'waypoint-disc';
  disc.textContent = String(label);
  const html = document.createElement('div');
  html.append(...(control ? [control] : []), disc);
  return new DivIcon({ className: 'distance-icon', iconSize: [22, 22], html });
}
