const edgePx = 60;
const fastestPxPerFrame = 14;

export function arrayMove<Value>(values: readonly Value[], from: number, to: number): Value[] {
  return values.toSpliced(from, 1).toSpliced(to, 0, values[from]!);
}

/** Where a row lands that was dragged by so many row heights. */
export function findTargetIndex(startIndex: number, rows: number, count: number): number {
  return Math.max(0, Math.min(count - 1, startIndex + Math.round(rows)));
}

/** By how many places a row steps aside for the dragged one. */
export function findShift(index: number, startIndex: number, targetIndex: number): number {
  if (index > startIndex && index <= targetIndex) return -1;
  return index < startIndex && index >= targetIndex ? 1 : 0;
}

/** Pixels a frame, downwards, by which a pointer near an edge of the box scrolls it. */
export function findScrollStep(pointerY: number, { top, bottom }: { top: number; bottom: number }): number {
  const findSpeed = (distance: number) => fastestPxPerFrame * (1 - Math.max(distance, 0) / edgePx);
  if (pointerY - top < edgePx) return -findSpeed(pointerY - top);
  return bottom - pointerY < edgePx ? findSpeed(bottom - pointerY) : 0;
}
