import { map } from '@kovraCore';
import type { Marker, PointTSR } from '@tessera';

/** Between the middles of two numbered discs. */
const numberPx = 40;

/** Where discs would hide the line only the first is numbered; the others are dots. The ends come before all. */
export function thinOutNumbers(markers: readonly Marker[]): void {
  const numbered: PointTSR[] = [];
  for (const marker of new Set([...markers.slice(0, 1), ...markers.slice(-1), ...markers])) {
    const point = map.map.latLngToContainerPoint(marker.getLatLng());
    const hasRoom = numbered.every((other) => other.distanceTo(point) > numberPx);
    if (hasRoom) numbered.push(point);
    marker.setZIndexOffset(hasRoom ? 2000 : 1000);
    marker.getElement()?.classList.toggle('crowded', !hasRoom);
  }
}
