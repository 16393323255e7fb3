import { findControlBoxes } from './findControlBoxes';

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

/** Whether two boxes overlap or have less than the gap between them. */
const touch = (one: DOMRect, other: DOMRect) =>
  one.left < other.right + gap &&
  one.right > other.left - gap &&
  one.top < other.bottom + gap &&
  one.bottom > other.top - gap;

/** A name of which a button leaves only the ends is no name. */
const isHiddenBehind = ({ left, top, width, height }: DOMRect, controls: DOMRect[]) =>
  [0.2, 0.5, 0.8].some((part) => {
    const [x, y] = [left + part * width, top + height / 2];
    return controls.some((box) => x > box.left && x < box.right && y > box.top && y < box.bottom);
  });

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
    const isCovered = shown.some((other) => touch(box, other));
    if (isCovered || isHiddenBehind(box, controls)) covered.add(label);
    if (!isCovered) shown.push(box);
  }
  // All at once: a change between two questions about the page would have it laid out anew for each.
  for (const { label } of boxes) label.classList.toggle('covered', covered.has(label));
}
