const beforeRoot = /^[^]*?(?=<[\p{L}_])/u;

function refuse(kind: string, reason: string): never {
  throw new Error(`${kind}: the file can't be read (${reason}). Export it again and open the new file.`);
}

/**
 * Browsers mark a damaged document instead of failing, and keep what stood before the damage. Half a track
 * must not pass for the whole.
 */
export function assertWellFormed(xml: Document, kind: string): void {
  const [failure] = xml.getElementsByTagName('parsererror');
  if (!failure) return;
  const reason = (failure.getElementsByTagName('div')[0] ?? failure).textContent ?? '';
  refuse(kind, reason.trim().split('\n', 1)[0] || 'it is no XML');
}

/**
 * Reads XML that somebody else wrote. Fails with a message for the file's owner when it is damaged, or when it
 * declares entities: a few lines of them can keep the browser busy for minutes.
 */
export function parseXML(text: string, kind = 'XML'): Document {
  if (/<!ENTITY/i.test(beforeRoot.exec(text)?.[0] ?? '')) refuse(kind, 'it declares entities of its own');
  const xml = new DOMParser().parseFromString(text, 'text/xml');
  assertWellFormed(xml, kind);
  return xml;
}

/** All elements of that name inside, whatever their prefix. */
export function findElements(parent: Element | Document, name: string): Element[] {
  return Array.from(parent.getElementsByTagNameNS('*', name));
}

export function findElement(parent: Element | Document, name: string): Element | undefined {
  return parent.getElementsByTagNameNS('*', name)[0];
}

export function findChildren(parent: Element | Document, name: string): Element[] {
  return Array.from(parent.children).filter((child) => child.localName === name);
}

export function getText(element: Element | undefined): string {
  return element?.textContent?.trim() ?? '';
}

/** The name and the descriptions that belong to the element itself, else the first ones inside it. */
export function readDescription(element: Element | Document, descriptionTag: string) {
  const ownName = findChildren(element, 'name')[0];
  const ownDescriptions = findChildren(element, descriptionTag);
  const descriptions = ownDescriptions.length ? ownDescriptions : findElements(element, descriptionTag);
  return {
    name: getText(ownName ?? findElement(element, 'name')),
    description: descriptions.map(getText).join(''),
  };
}
