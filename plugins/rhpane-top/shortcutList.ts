/** How much height each item of the list has, in steps of 5 pixels; the level selector counts as one more. */
export const findIconSize = (heightPx: number, itemCount: number): number =>
  Math.floor(Math.max(0, (heightPx - 30) / (itemCount + 1) / 5));

/** The list after a drop on one of its items: the dropped one takes the place that the target had. */
export function dropOnItem(list: readonly string[], dropped: string, target: string): string[] {
  const index = list.indexOf(target);
  if (index < 0) return [...list];
  const others = list.filter((ident) => ident !== dropped);
  return [...others.slice(0, index), dropped, ...others.slice(index)];
}
