/** Brings the chosen one of a row of radio buttons into its middle, without moving the page. */
export function scrollToChecked(row: HTMLElement): () => void {
  // With the frame that shows it: asked any earlier, the page would be laid out twice.
  const frame = requestAnimationFrame(() => {
    const checked = row.querySelector('[aria-checked="true"]');
    if (!checked) return;
    const [outer, inner] = [row.getBoundingClientRect(), checked.getBoundingClientRect()];
    row.scrollLeft += inner.left + inner.width / 2 - (outer.left + outer.width / 2);
  });
  return () => cancelAnimationFrame(frame);
}
