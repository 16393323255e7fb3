const stops = 'a[href], button:enabled, input:enabled, select:enabled, textarea:enabled, [tabindex="0"]';

/** Tab goes round in what darkens the page around it: behind that nobody would see the focus. */
export function keepTabInside(event: KeyboardEvent, node: HTMLElement): void {
  if (event.key !== 'Tab' || event.defaultPrevented || !node.matches('.plugin-popup--with-background'))
    return;
  const shown = [...node.querySelectorAll<HTMLElement>(stops)].filter((stop) => stop.getClientRects().length);
  const index = shown.indexOf(event.target as HTMLElement);
  // Backwards also from the heading, which comes before the first.
  const isAtEnd = event.shiftKey ? index <= 0 : index === shown.length - 1;
  if (!isAtEnd) return;
  event.preventDefault();
  shown.at(event.shiftKey ? -1 : 0)?.focus();
}
