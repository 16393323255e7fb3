/** Brings the chosen one of a row of buttons into its middle, without moving the page; yields what calls it off. */
export function centerChosen(row: HTMLElement): () => void {
  // With the frame that shows it: asked any earlier, the page would be laid out twice.
  const frame = requestAnimationFrame(() => {
    const chosen = row.querySelector('[aria-checked="true"], [aria-pressed="true"]');
    if (!chosen) return;
    const [outer, inner] = [row.getBoundingClientRect(), chosen.getBoundingClientRect()];
    row.scrollLeft += inner.left + inner.width / 2 - (outer.left + outer.width / 2);
  });
  return () => cancelAnimationFrame(frame);
}
