/** How much height each item of the list has, in steps of 5 pixels; the level selector counts as one more. */
export const findIconSize = (heightPx: number, itemCount: number): number =>
  Math.floor(Math.max(0, (heightPx - 30) / (itemCount + 1) / 5));

/** By the icon size; larger ones have the last. */
const layouts = [
  { columns: 6, fontPx: 6 },
  { columns: 3, fontPx: 6 },
  { columns: 2, fontPx: 6 },
  { columns: 2, fontPx: 8 },
  { columns: 1, fontPx: 6 },
  { columns: 1, fontPx: 8 },
  { columns: 1, fontPx: 9 },
  { columns: 1, fontPx: 10 },
  { columns: 1, fontPx: 11 },
] as const;
/** Of an item, by the font size, when the items stand close to each other. */
const leastRowEm = 3.1;

/**
 * How the items fill the height. What has unfolded in the pane below takes some of it away, and leaves
 * them as they are if they still have room.
 */
export function arrangeItems(heightPx: number, itemCount: number, unfoldedPx: number) {
  const arrange = (iconSize: number) => {
    const { columns, fontPx } = layouts[iconSize] ?? layouts.at(-1)!;
    const rows = Math.ceil((itemCount + (iconSize > 7 ? 2 : 1)) / columns);
    return { iconSize, columns, fontPx, rows };
  };
  const usual = arrange(findIconSize(heightPx + unfoldedPx, itemCount));
  const hasRoom = usual.rows * usual.fontPx * leastRowEm <= heightPx;
  return hasRoom ? usual : arrange(findIconSize(heightPx, itemCount));
}

/** The list after a drop on one of its items: the dropped one takes the place that the target had. */
export function dropOnItem(list: readonly string[], dropped: string, target: string): string[] {
  const index = list.indexOf(target);
  if (index < 0) return [...list];
  const others = list.filter((ident) => ident !== dropped);
  return [...others.slice(0, index), dropped, ...others.slice(index)];
}
