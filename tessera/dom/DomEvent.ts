/*
 * Adds and removes listeners on page elements, translating the event types that need help:
 * touches, double taps and the pointer's entering or leaving. `on` and `off` break their arguments
 * into single registrations; `addOne` wraps the listener, picks the platform event and files the
 * wrapper in a table on the element, where the removing functions find it again. The other helpers
 * stop events or mark them and their elements, and take plain objects as well as page events.
 */
import { browserFlags } from './browserFlags';
import { createTapCounter } from './doubleTap';
import { createTouchHandler, toPointerType, trackPointers } from './pointerTouches';
import { falseFn, stamp } from '../base/stamp';
import { splitWords } from '../base/text';

/** Declared as a method, so that a listener may ask for the event type that it knows it gets. */
export type DomListener = { call(event: Event): void }['call'];

/**
 * What `removeEventListener` will need: one function, or for `dblclick` the pair that listens to
 * `dblclick` and to `click`.
 */
type Registered = DomListener | { dblclick: DomListener; simDblclick: DomListener };

interface ElementFields {
  /**
   * Keyed by `getListenerId`; null stands for a listener that was removed.
   */
  _tessera_events?: Record<string, Registered | null>;
  /** The map ignores clicks at or inside the element. */
  _tessera_disable_click?: boolean;
  /** The map ignores every event whose target is the element. */
  _tessera_disable_events?: boolean;
}

export type ListeningElement = EventTarget & ElementFields;

/** What the map's dispatch looks at, or what a plain object offers in place of a page event. */
type StoppableEvent =
  Event | { originalEvent?: Event & { _stopped?: boolean }; cancelBubble?: boolean; returnValue?: boolean };

type ListenerMap = Record<string, DomListener>;

function on(element: EventTarget, types: ListenerMap, context?: unknown): void;
function on(element: EventTarget, types: string, listener: DomListener, context?: unknown): void;
/**
 * With a record of listeners, `second` is the context; with a string of types, it is the listener
 * and `third` the context.
 */
function on(element: EventTarget, types: string | ListenerMap, second?: unknown, third?: unknown): void {
  if (typeof types === 'string') {
    for (const type of splitWords(types)) addOne(element, type, second as DomListener, third);
  } else {
    for (const type in types) addOne(element, type, types[type] as DomListener, second);
  }
}

/** Without a listener, every listener of the types goes; without types, every listener of the element. */
function off(element: EventTarget, types?: string): void;
function off(element: EventTarget, types: ListenerMap, context?: unknown): void;
function off(element: EventTarget, types: string, listener?: DomListener, context?: unknown): void;
function off(element: EventTarget, types?: string | ListenerMap, second?: unknown, third?: unknown): void {
  if (typeof types === 'object') {
    for (const type in types) removeOne(element, type, types[type] as DomListener, second);
  } else if (typeof types === 'string') {
    const names = splitWords(types);
    if (second) for (const type of names) removeOne(element, type, second as DomListener, third);
    else removeAll(element, names);
  } else {
    // Has to come before the table is deleted, since the wrappers that the browser must be given
    // are found only there.
    removeAll(element);
    delete (element as ListeningElement)._tessera_events;
  }
}

function getListenerId(type: string, listener: DomListener, context: unknown): string {
  // A `wheel` listener stamped 7 with a context stamped 12 gives `wheel7_12`; without a context,
  // `wheel7`. `removeAll` takes everything before the first digit as the type, so a type must not
  // contain digits.
  return `${type}${stamp(listener)}${context ? `_${stamp(context as object)}` : ''}`;
}

function servesTouchesFromPointers(type: string): boolean {
  // Asked when a listener is added and again when it is removed; if the flags changed in between,
  // the removal would look under the wrong platform type.
  return browserFlags.pointer && !browserFlags.touchNative && type.startsWith('touch');
}

function toPlatformType(type: string): string {
  if (type === 'mouseenter') return 'mouseover';
  if (type === 'mouseleave') return 'mouseout';
  return type;
}

function addOne(element: ListeningElement, type: string, listener: DomListener, context: unknown): void {
  const table = (element._tessera_events ??= {});
  const id = getListenerId(type, listener, context);
  // A null left by a removal doesn't stop the listener from being registered again.
  if (table[id]) return;
  // Each registration gets a new function, so the browser could not find it by the caller's
  // listener. Without a context, `this` is the element.
  const handler: DomListener = (event) => listener.call(context || element, event);

  if (servesTouchesFromPointers(type)) {
    const pointerType = toPointerType(type);
    // The tracker listens on the document in the capture phase, so its list of fingers is up to
    // date before a handler on the element reads it.
    if (type === 'touchstart') trackPointers();
    // An unknown touch type gets an entry in the table but no listener on the element.
    const touchHandler = pointerType ? createTouchHandler(handler) : falseFn;
    if (pointerType) element.addEventListener(pointerType, touchHandler);
    table[id] = touchHandler;
  } else if (browserFlags.touch && type === 'dblclick') {
    // Two quick taps make the counter dispatch a `dblclick` at the clicked target, which reaches
    // `handler` just as the browser's own would.
    const simDblclick: DomListener = createTapCounter();
    element.addEventListener('dblclick', handler);
    element.addEventListener('click', simDblclick);
    table[id] = { dblclick: handler, simDblclick };
  } else if (type === 'mouseenter' || type === 'mouseleave') {
    // `mouseover` and `mouseout` also bubble up from children; this lets through only the
    // crossings of the element's own border.
    const crossing: DomListener = (event: MouseEvent) => {
      if (isExternalTarget(element as Node, event)) handler(event);
    };
    element.addEventListener(toPlatformType(type), crossing);
    table[id] = crossing;
  } else {
    // Browsers may take such listeners on the window, document or body as passive, and then ignore
    // `preventDefault`; an explicit `passive: false` keeps it working.
    const mayCancelScrolling = type === 'touchstart' || type === 'touchmove' || type === 'wheel';
    element.addEventListener(type, handler, mayCancelScrolling ? { passive: false } : false);
    table[id] = handler;
  }
}

function removeOne(element: EventTarget, type: string, listener: DomListener, context: unknown): void {
  removeById(element, type, getListenerId(type, listener, context));
}

function removeById(element: ListeningElement, type: string, id: string): void {
  const registered = element._tessera_events?.[id];
  if (!registered) return;
  // Only `dblclick` entries are pairs; the others are functions.
  if (typeof registered === 'object') {
    element.removeEventListener('dblclick', registered.dblclick);
    element.removeEventListener('click', registered.simDblclick);
  } else if (servesTouchesFromPointers(type)) {
    const pointerType = toPointerType(type);
    if (pointerType) element.removeEventListener(pointerType, registered);
  } else {
    element.removeEventListener(toPlatformType(type), registered);
  }
  (element._tessera_events as Record<string, Registered | null>)[id] = null;
}

function removeAll(element: ListeningElement, types?: string[]): void {
  // `Object.keys` gives ids of removed listeners too; `removeById` passes over their nulls.
  for (const id of Object.keys(element._tessera_events ?? {})) {
    // `wheel7_12` gives `wheel`. It is the type the caller used, so `mouseenter` is matched as
    // such and not as `mouseover`.
    const type = id.split(/\d/, 1)[0] as string;
    if (!types || types.includes(type)) removeById(element, type, id);
  }
}

function stopPropagation(event: StoppableEvent): void {
  // A page event ends its way here. One wrapped in a plain object is only marked, and goes on
  // through the page.
  if (event instanceof Event) event.stopPropagation();
  else if (event.originalEvent) event.originalEvent._stopped = true;
  else event.cancelBubble = true;
}

function preventDefault(event: StoppableEvent): void {
  if (!(event instanceof Event)) event.returnValue = false;
  // Browsers complain of an attempt at what can't be prevented.
  else if (event.cancelable) event.preventDefault();
}

function stop(event: StoppableEvent): void {
  preventDefault(event);
  stopPropagation(event);
}

function disableScrollPropagation(element: EventTarget): void {
  // Only the bubbling ends; the browser's own scrolling is not prevented.
  on(element, 'wheel', stopPropagation);
}

function disableClickPropagation(element: EventTarget): void {
  // `click` is not stopped but left to the mark below, so listeners further up the page still hear
  // it.
  on(element, 'mousedown touchstart dblclick contextmenu', stopPropagation);
  (element as ListeningElement)._tessera_disable_click = true;
}

/** Whether the pointer comes from outside the element or leaves it, rather than moving within it. */
function isExternalTarget(element: Node, event: { relatedTarget?: EventTarget | null }): boolean {
  let related = event.relatedTarget as Node | null | undefined;
  if (!related) return true;
  try {
    // Climbs from the other node: it ends at the element if the pointer stayed inside, and at null
    // if not.
    while (related && related !== element) related = related.parentNode;
  } catch {
    // Browsers guard the inner elements of their own form fields.
    return false;
  }
  return related !== element;
}

export const DomEvent = {
  on,
  addListener: on,
  off,
  removeListener: off,
  stopPropagation,
  preventDefault,
  stop,
  disableScrollPropagation,
  disableClickPropagation,
  isExternalTarget,
};
