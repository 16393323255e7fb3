/** Something that the user can close: a screen, a menu, a question. Each step back closes one, the latest. */
export interface Closable {
  close: () => void;
  /** What does not show counts as closed. */
  node?: Element | null;
  /** Tells the same of what still loads and has no element. */
  isComing?: () => boolean;
  /** What it is to lie over, and does not come up without. */
  opener?: Element;
  /** Leaves Escape to the window around it, which may hold what was typed there or ask for an answer. */
  ignoresKeys?: boolean;
}

/** From the first to the latest. */
const closables = new Set<Closable>();

/** A window that closes stays in the page for a while, with all that is open in it, and may come back. */
export const closingMark = 'data-closing';

/** What fades away is inert. */
const isShown = (node: Element) =>
  node.getClientRects().length > 0 && !node.closest(`[${closingMark}], [inert]`);

const isThere = ({ node, isComing }: Closable) => isComing?.() ?? Boolean(node && isShown(node));

const findLatest = (isMeant: (closable: Closable) => unknown) =>
  [...closables].findLast((closable) => isMeant(closable) && isThere(closable));

function closeOnEscape(event: KeyboardEvent): void {
  if (event.key !== 'Escape') return;
  const latest = findLatest(({ node }) => node);
  if (!latest || latest.ignoresKeys) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  latest.close();
}

/** From here on the next step back closes it, and nothing else. Yields what ends this. */
export function addClosable(closable: Closable): () => void {
  // Panes keep the keys that are pressed inside them to themselves, so they are heard on the way down.
  if (!closables.size) addEventListener('keydown', closeOnEscape, true);
  closables.add(closable);
  return () => {
    closables.delete(closable);
    if (!closables.size) removeEventListener('keydown', closeOnEscape, true);
  };
}

/**
 * An attachment for whatever opens inside a screen, on an element that is there while it is open: the phone's button back
 * closes it before the screen, and so does Escape.
 */
export const closesFirst =
  (close: () => void, options: Pick<Closable, 'ignoresKeys'> = {}) =>
  (node: Element): (() => void) =>
    addClosable({ node, close, ...options });

/** For the phone's button back. Yields whether there was anything to close. */
export function closeLatest(): boolean {
  const latest = findLatest(() => true);
  latest?.close();
  return latest !== undefined;
}

export const findLatestScreen = (): Element | undefined =>
  findLatest(({ node, ignoresKeys }) => node && ignoresKeys)?.node ?? undefined;

/** Whoever closes a window wants nothing to come up over it any more. */
export function callOffFor(window: Element): void {
  for (const { opener, close } of [...closables]) if (opener && window.contains(opener)) close();
}
