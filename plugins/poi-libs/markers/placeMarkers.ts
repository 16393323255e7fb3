export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** Pixels that stay free around a marker. */
const gap = 1;

export const overlaps = (first: Box, second: Box) =>
  first.left < second.right + gap &&
  first.right > second.left - gap &&
  first.top < second.bottom + gap &&
  first.bottom > second.top - gap;

const shiftBox = ({ left, top, right, bottom }: Box, y: number): Box => ({
  left,
  top: top + y,
  right,
  bottom: bottom + y,
});

/**
 * Finds how many pixels each marker moves down, so that it covers neither a name of the map nor a marker before it in
 * the list; null for one that has no room.
 */
export function placeMarkers(
  markers: readonly Box[],
  names: readonly Box[],
  longestShift = 26,
): (number | null)[] {
  const taken: Box[] = [];
  return markers.map((marker) => {
    const covered = names.filter((name) => overlaps(marker, name));
    const shifts = covered
      .flatMap((name) => [name.bottom + gap - marker.top, name.top - gap - marker.bottom])
      .filter((shift) => Math.abs(shift) <= longestShift)
      .sort((a, b) => Math.abs(a) - Math.abs(b));
    for (const shift of covered.length ? shifts : [0]) {
      const box = shiftBox(marker, shift);
      const isTaken = (other: Box) => overlaps(box, other);
      if (taken.some(isTaken) || (shift !== 0 && names.some(isTaken))) continue;
      taken.push(box);
      return shift;
    }
    return null;
  });
}
