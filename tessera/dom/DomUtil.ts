/*
 * Creates page elements and places them with CSS transforms. `setPosition` keeps the point beside
 * the style, so that `getPosition` need not parse it back.
 */
import { PointTSR } from '../geometry/PointTSR';
import { splitWords } from '../base/text';

export type PageElement = HTMLElement | SVGElement;

/**
 * Weak keys, so that a remembered position doesn't keep a discarded element in memory.
 */
const positions = new WeakMap<Element, PointTSR>();

function create<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  className?: string,
  parent?: Element | null,
): HTMLElementTagNameMap[K];
function create(tag: string, className?: string, parent?: Element | null): HTMLElement;
function create(tag: string, className = '', parent?: Element | null): HTMLElement {
  const element = document.createElement(tag);
  element.className = className;
  parent?.appendChild(element);
  return element;
}

function setTransform(element: PageElement, offset?: { x: number; y: number } | null, scale?: number): void {
  const { x, y } = offset ?? { x: 0, y: 0 };
  // Offset (10, 20) with scale 2 gives `translate3d(10px,20px,0) scale(2)`; a missing or zero
  // scale is left out.
  element.style.transform = `translate3d(${x}px,${y}px,0)${scale ? ` scale(${scale})` : ''}`;
}

/** Places the element and remembers where. */
function setPosition(element: PageElement, point: PointTSR): void {
  // Holds the point itself, not a copy: changing it later changes what `getPosition` gives.
  positions.set(element, point);
  setTransform(element, point);
}

function getPosition(element: Element): PointTSR {
  return positions.get(element) ?? new PointTSR(0, 0);
}

function addClass(element: Element, names: string): void {
  element.classList.add(...splitWords(names));
}

export const DomUtil = { create, setTransform, setPosition, getPosition, addClass };
