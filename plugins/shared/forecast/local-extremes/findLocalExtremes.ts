type Value = number | null | undefined;

/**
 * The indices of the peaks of a series, or of its lowest points, at least `minDistance` apart in the unit of
 * `ts`. Of those that lie nearer together the most extreme stays, of equal ones the first.
 */
export function findLocalExtremes(
  ts: ArrayLike<number>,
  values: ArrayLike<Value>,
  minDistance: number,
  minima = false,
): number[] {
  const isBeyond = (a: number, b: number) => (minima ? a < b : a > b);
  const candidates: { index: number; value: number }[] = [];
  for (let index = 1; index < values.length - 1; index++) {
    const [before, value, after] = [values[index - 1], values[index], values[index + 1]];
    if (before == null || value == null || after == null) continue;
    if (isBeyond(value, before) && !isBeyond(after, value)) candidates.push({ index, value });
  }

  const kept: number[] = [];
  let position = 0;
  while (position < candidates.length) {
    const { index, value } = candidates[position]!;
    let next = position + 1;
    const isNear = () => next < candidates.length && ts[candidates[next]!.index]! - ts[index]! < minDistance;
    while (isNear() && !isBeyond(candidates[next]!.value, value)) next++;
    if (isNear()) {
      position++;
    } else {
      kept.push(index);
      position = next;
    }
  }
  return kept;
}
