import { map } from '@kovraCore';
import type { LatLngBounds } from '@tessera';

interface Fit {
  /** Pixels at the edges of the map that are covered or stay free. */
  top: number;
  bottom: number;
  side: number;
  /** A single place is shown no closer. */
  maxZoom?: number;
}

const leastShare = 0.2;

/** Shows the whole area at once. On a small screen the margins give way, so that some room is always left. */
export function fitMap(bounds: LatLngBounds, { top, bottom, side, maxZoom }: Fit): void {
  if (!bounds.isValid()) return;
  const { x: width, y: height } = map.map.getSize();
  const across = Math.min(side, ((1 - leastShare) * width) / 2);
  const shrink = Math.min(1, ((1 - leastShare) * height) / (top + bottom));
  map.map.fitBounds(bounds, {
    animate: false,
    ...(maxZoom && { maxZoom }),
    paddingTopLeft: [across, top * shrink],
    paddingBottomRight: [across, bottom * shrink],
  });
}
