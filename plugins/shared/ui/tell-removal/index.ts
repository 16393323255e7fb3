import { topMessage } from '@kovraCore';

/** The row after it, else the one before; also in the list around its own, which it may take with it. */
function findNeighbour(row: Element): Element | undefined {
  const item = row.closest('li');
  if (!item) return undefined;
  return item.nextElementSibling ?? item.previousElementSibling ?? findNeighbour(item.parentElement!);
}

/** Says that the row of a list is removed, right before it goes. The keys that were in it go on in the next one. */
export function tellRemoval(row: Element | undefined, text: string): void {
  void topMessage.displayTopMessage({ html: text, type: 'success', timeout: 5000 });
  const focused = document.activeElement;
  // What was pressed may be gone already.
  if (!row?.isConnected || (focused !== document.body && !row.contains(focused))) return;
  const next =
    findNeighbour(row)?.querySelector<HTMLElement>('button') ?? row.closest<HTMLElement>('[tabindex="-1"]');
  // It moves up to where the row was.
  next?.focus({ preventScroll: true });
}
