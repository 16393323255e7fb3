import { map, rootScope, type LatLon } from '@kovraCore';
import { DivIcon, Marker, type LatLngForm } from '@tessera';

/** The dot by which a tool's point is dragged. It pulses while it has the class `pulsing`. */
export const createHandleMarker = (title: string, className = ''): Marker =>
  new Marker([0, 0], {
    title,
    draggable: true,
    keyboard: false,
    zIndexOffset: 1000,
    icon: new DivIcon({
      className: `icon-dot point-handle ${className}`,
      html: '<div class="icon-pulsating repeat"></div>',
      iconSize: [14, 14],
    }),
  });

/** On phones the sheet and the round buttons take the lower two thirds. */
export function showAboveSheet({ lat, lon }: LatLon): void {
  if (rootScope.isMobile) map.ensurePointVisibleY(lat, lon, window.innerHeight * 0.65);
}

/** A text that runs on from the end of a line and never stands on its head. */
export class LineEndLabel {
  readonly element = document.createElement('span');
  readonly marker: Marker;

  constructor(className: string) {
    this.element.className = className;
    const icon = new DivIcon({ className: 'line-end-label', html: this.element, iconSize: [0, 0] });
    this.marker = new Marker([0, 0], { icon, interactive: false, keyboard: false });
  }

  /** `bearing` is the line's direction at its end, from 0 to 360°. */
  place(end: LatLngForm, bearing: number): Marker {
    const isWestward = bearing > 180;
    this.element.classList.toggle('westward', isWestward);
    this.element.style.rotate = `${bearing + (isWestward ? 90 : -90)}deg`;
    return this.marker.setLatLng(end);
  }
}
