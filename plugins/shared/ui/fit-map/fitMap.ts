import { map } from '@kovraCore';
import type { LatLngBounds } from '@tessera';

interface Fit {
  /** Pixels at the edges of the map that are covered or stay free. */
  top: number;
  bottom: number;
  side: number;
  /** Where it is not as the left side. */
  right?: number;
  /** How close a single place is shown. */
  placeZoom?: number;
}

const leastShare = 0.15;

function shrinkToFit(before: number, after: number, size: number): [number, number] {
  const share = Math.min(1, ((1 - leastShare) * size) / (before + after));
  return [before * share, after * share];
}

/** Shows the whole area at once. On a small screen the margins give way, so that some room is always left. */
export function fitMap(bounds: LatLngBounds, { top, bottom, side, right = side, placeZoom }: Fit): void {
  if (!bounds.isValid()) return;
  const { x: width, y: height } = map.map.getSize();
  const across = shrinkToFit(side, right, width);
  const down = shrinkToFit(top, bottom, height);
  map.map.fitBounds(bounds, {
    animate: false,
    maxZoom: bounds.getSouthWest().equals(bounds.getNorthEast()) ? placeZoom : undefined,
    paddingTopLeft: [across[0], down[0]],
    paddingBottomRight: [across[1], down[1]],
  });
}
