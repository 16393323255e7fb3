interface Places {
  /** Where the window begins and ends, in pixels of the bar. */
  fromLeft: number;
  toLeft: number;
  fromWidth: number;
  toWidth: number;
  barWidth: number;
}

/** How far a box may stand out over the bar's ends. */
const overhang = 16;
const gap = 4;

/**
 * The boxes hang outwards from the ends of the window and frame it. Near the ends of the bar they move in, and never
 * over each other. Gives for each the pixels from its end of the window to its left edge.
 */
export function placeBoxes({ fromLeft, toLeft, fromWidth, toWidth, barWidth }: Places): {
  from: number;
  to: number;
} {
  const leftmost = Math.max(fromLeft - fromWidth + overhang, -overhang);
  const to = Math.min(Math.max(toLeft - overhang, leftmost + fromWidth + gap), barWidth + overhang - toWidth);
  const from = Math.min(leftmost, to - gap - fromWidth);
  return { from: from - fromLeft, to: to - toLeft };
}
