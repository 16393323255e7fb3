/*
 * Changes an element's place among its siblings, its focus ring, and whether the page's text can
 * be selected. One element at a time has its ring hidden; its former style is kept here until a
 * key press or the next `preventOutline` puts it back.
 */
import { DomEvent } from './DomEvent';

export function toFront(element: Element): void {
  const parent = element.parentNode;
  // Appending the last child again would needlessly take it out of the page and put it back.
  if (parent && parent.lastChild !== element) parent.appendChild(element);
}

export function toBack(element: Element): void {
  const parent = element.parentNode;
  if (parent && parent.firstChild !== element) parent.insertBefore(element, parent.firstChild);
}

let outlined: HTMLElement | null = null;
let outlineStyle = '';

/** Hides the focus ring that a press would leave on the element, until the user types. */
export function preventOutline(pressed: EventTarget | null): void {
  let element = pressed as HTMLElement | null;
  // Climbs past what can't be reached with the Tab key; at the document, which has no `style`, the
  // search ends without a result.
  while (element?.tabIndex === -1) element = element.parentNode as HTMLElement | null;
  if (!element?.style) return;
  // Must come before the style is read: on a second press of the same element, `none` would be
  // saved as its former style.
  restoreOutline();
  outlined = element;
  outlineStyle = element.style.outlineStyle;
  element.style.outlineStyle = 'none';
  DomEvent.on(window, 'keydown', restoreOutline);
}

function restoreOutline(): void {
  if (!outlined) return;
  outlined.style.outlineStyle = outlineStyle;
  outlined = null;
  outlineStyle = '';
  DomEvent.off(window, 'keydown', restoreOutline);
}

export function hasClass(element: Element, name: string): boolean {
  return element.classList.contains(name);
}

type SelectionStyle = Record<'userSelect' | 'WebkitUserSelect', string>;

/** Sets whether the page's text can be selected and gives the style it had before. */
export function setUserSelect(value: string): string {
  const style = document.documentElement.style as CSSStyleDeclaration & SelectionStyle;
  const property = 'userSelect' in style ? 'userSelect' : 'WebkitUserSelect';
  const before = style[property];
  style[property] = value;
  return before;
}
