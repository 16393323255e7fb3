import { minLongLength } from './longFiles';
import { readLongFile } from './readLongFile';

const condensedPositions = new WeakMap<Document, Float64Array>();
/** A file with such a mark of its own could ask for any number of positions. */
const foreignMark = /\scondensed\s*=/;

/** Parsers want the declaration first of all, and the text needs none. */
const lateDeclaration = /^(\s+)<\?xml\s[^>]*>/;
const ownDeclarations = /<!DOCTYPE(?:[^"'[>]|"[^"]*"|'[^']*')*\[/iy;

/** Whether the document type, before which comments and instructions may stand, declares something itself. */
function declaresOwn(text: string): boolean {
  const anything = /\S/g;
  for (let next = anything.exec(text); next; next = anything.exec(text)) {
    const { index } = next;
    const end = text.startsWith('<!--', index) ? '-->' : text.startsWith('<?', index) ? '?>' : undefined;
    if (!end) {
      ownDeclarations.lastIndex = index;
      return ownDeclarations.test(text);
    }
    const endIndex = text.indexOf(end, index + (end === '-->' ? 4 : 2));
    if (endIndex < 0) return false;
    anything.lastIndex = endIndex + end.length;
  }
  return false;
}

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
  if (declaresOwn(text)) refuse(kind, 'it declares entities of its own');
  const xml = new DOMParser().parseFromString(text.replace(lateDeclaration, '$1'), 'text/xml');
  assertWellFormed(xml, kind);
  return xml;
}

/**
 * Like `parseXML`, without holding up the page for a long track. Most positions of such a document stand beside it,
 * where `GPX`, `KML` and `mapCondensed` find them.
 */
export async function parseLongXML(text: string, kind?: string, signal?: AbortSignal): Promise<Document> {
  if (text.length < minLongLength || foreignMark.test(text)) return parseXML(text, kind);
  const { text: rest, positions } = await readLongFile('xml', text, signal);
  const xml = parseXML(rest, kind);
  condensedPositions.set(xml, positions);
  return xml;
}

/** Makes something of each position for which an element of a condensed document stands. */
export function mapCondensed<T>(
  element: Element,
  make: (lat: number, lng: number, timeMs: number) => T,
): T[] | undefined {
  const positions = condensedPositions.get(element.ownerDocument);
  const range = positions && element.getAttribute('condensed')?.split(' ').map(Number);
  if (!range) return undefined;
  const made: T[] = [];
  for (let offset = 3 * range[0]!; offset < 3 * range[1]!; offset += 3)
    made.push(make(positions[offset]!, positions[offset + 1]!, positions[offset + 2]!));
  return made;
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
