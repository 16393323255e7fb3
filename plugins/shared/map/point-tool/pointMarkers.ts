import { map, rootScope, utils, type LatLon } from '@kovraCore';
import { DivIcon, Marker } from '@tessera';

const keyStep = 20;
const keySteps: Record<string, [x: number, y: number] | undefined> = {
  ArrowLeft: [-keyStep, 0],
  ArrowRight: [keyStep, 0],
  ArrowUp: [0, -keyStep],
  ArrowDown: [0, keyStep],
};

/** An arrow key is a short drag. */
function moveByKey(marker: Marker, event: KeyboardEvent): void {
  const step = keySteps[event.key];
  if (!step) return;
  event.preventDefault();
  // The map would pan.
  event.stopPropagation();
  marker.setLatLng(map.map.unproject(map.map.project(marker.getLatLng()).add(step))).fire('dragend');
}

/** The dot by which a tool's point is dragged. It pulses while it has the class `pulsing`. */
export function createHandleMarker(title: string, className = ''): Marker {
  const icon = new DivIcon({
    className: `icon-dot point-handle ${className}`,
    html: '<div class="icon-pulsating repeat"></div>',
    iconSize: [14, 14],
  });
  const marker = new Marker([0, 0], { title, icon, draggable: true, zIndexOffset: 1000 });
  marker.on('dragend', () => {
    const { lat, lng } = marker.getLatLng();
    map.noteLedPlace({ lat, lon: lng });
  });
  return marker.on('add', () =>
    marker.getElement()?.addEventListener('keydown', (event) => moveByKey(marker, event)),
  );
}

/** On phones the sheet and the round buttons take the lower two thirds. */
export function showAboveSheet({ lat, lon }: LatLon): void {
  if (rootScope.isMobile) map.ensurePointVisibleY(lat, lon, utils.readWindowSize().height * 0.65);
}
