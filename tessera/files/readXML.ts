/** Raised for a file that is no well-formed XML; the message is fit to be shown to its owner. */
function refuse(kind: string, reason: string): never {
  throw new Error(`${kind}: the file can't be read as XML (${reason}). Check or export the file again.`);
}

/**
 * Browsers mark a damaged document instead of failing, and keep what came before the damage. Half a track
 * must not pass for the whole.
 */
export function assertWellFormed(xml: Document, kind: string): void {
  const [failure] = xml.getElementsByTagName('parsererror');
  if (!failure) return;
  const text = failure.getElementsByTagName('div')[0]?.textContent ?? failure.textContent ?? '';
  refuse(kind, text.trim().split('\n', 1)[0] || 'no reason given');
}

export function parseXML(text: string, kind: string): Document {
  const xml = new DOMParser().parseFromString(text, 'text/xml');
  assertWellFormed(xml, kind);
  return xml;
}

/** The elements of that name inside, whatever their prefix. */
export function findElements(parent: Element | Document, name: string): Element[] {
  return Array.from(parent.getElementsByTagNameNS('*', name));
}

export function findElement(parent: Element | Document, name: string): Element | undefined {
  return parent.getElementsByTagNameNS('*', name)[0];
}

export function findChildren(parent: Element | Document, name: string): Element[] {
  return Array.from(parent.children).filter((child) => child.localName === name);
}

export function getText(element: Element | null | undefined): string {
  return element?.textContent?.trim() ?? '';
}

/** The element's own children of that name, or else those anywhere inside it. */
export function findOwnElements(parent: Element | Document, name: string): Element[] {
  const own = findChildren(parent, name);
  return own.length ? own : findElements(parent, name);
}
