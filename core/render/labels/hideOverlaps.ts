import { findControlBoxes, isUnderControls } from './isUnderControls';

/** What matters most stands first. */
const ranks = [
  'selected',
  'continent',
  'ocean',
  'country-1',
  'city-1',
  'country-2',
  'sea',
  'city-2',
  'country-3',
  'city-3',
  'seawater',
  'geography',
  'landwater',
];

const getRank = ({ classList }: Element) => {
  const rank = ranks.findIndex((name) => classList.contains(name));
  return rank < 0 ? ranks.length : rank;
};

/** Pixels that stay free between two labels. */
const gap = 2;

/** Whether two boxes overlap, or would if they were larger by some pixels. */
const touch = (one: DOMRect, other: DOMRect, pixels: number) =>
  one.left < other.right + pixels &&
  one.right > other.left - pixels &&
  one.top < other.bottom + pixels &&
  one.bottom > other.top - pixels;

/** A name of which a button leaves only the ends is no name. */
const isHiddenByControls = ({ left, top, width, height }: DOMRect) =>
  [0.2, 0.5, 0.8].some((part) => isUnderControls(left + part * width, top + height / 2));

/**
 * Of labels that would cover one another only the most important one stays. None stands behind the controls, nor
 * behind a sign over the map that lets the pointer through and has the attribute `data-over-map`.
 */
export function hideOverlaps(labels: Iterable<HTMLElement>): void {
  const boxes = [...labels].map((label) => ({
    label,
    rank: getRank(label),
    box: label.getBoundingClientRect(),
  }));
  const shown = [...document.querySelectorAll('[data-over-map]')].map((sign) => sign.getBoundingClientRect());
  const controls = findControlBoxes();
  const covered = new Set<HTMLElement>();
  for (const { label, box } of boxes.sort((a, b) => a.rank - b.rank)) {
    const isCovered = shown.some((other) => touch(box, other, gap));
    const isNearControls = !isCovered && controls.some((part) => touch(box, part, 0));
    if (isCovered || (isNearControls && isHiddenByControls(box))) covered.add(label);
    if (!isCovered) shown.push(box);
  }
  // All at once: a change between two questions about the page would have it laid out anew for each.
  for (const { label } of boxes) label.classList.toggle('covered', covered.has(label));
}
