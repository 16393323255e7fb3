import { map } from '@kovraCore';
import type { LatLngBounds } from '@tessera';

/** Pixels at the edges of the map that are covered or stay free. */
interface Margins {
  top: number;
  bottom: number;
  side: number;
}

const leastShare = 0.2;

/** Shows the whole area at once. On a small screen the margins give way, so that some room is always left. */
export function fitMap(bounds: LatLngBounds, { top, bottom, side }: Margins): void {
  if (!bounds.isValid()) return;
  const { x: width, y: height } = map.map.getSize();
  const across = Math.min(side, ((1 - leastShare) * width) / 2);
  const shrink = Math.min(1, ((1 - leastShare) * height) / (top + bottom));
  map.map.fitBounds(bounds, {
    animate: false,
    paddingTopLeft: [across, top * shrink],
    paddingBottomRight: [across, bottom * shrink],
  });
}
