import { cityLabels } from '@kovraCore';
import { overlaps, type Box } from './placeMarkers';

/** Hides the names of the map that markers cover: half a name tells nothing. Without markers all are back. */
export function hideNamesUnder(markers: readonly Box[]): void {
  const names = cityLabels.cityLabels.container?.querySelectorAll('.tessera-grid-feature') ?? [];
  const boxes = markers.length ? [...names].map((name) => name.getBoundingClientRect()) : [];
  names.forEach((name, i) => {
    const isCovered = markers.some((marker) => overlaps(marker, boxes[i]!));
    name.classList.toggle('under-marker', isCovered);
  });
}
