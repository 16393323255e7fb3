/*
 * Registers listeners on several kinds of sources and stores, for each, a function that undoes
 * exactly that registration. Sources with `on` and `off` share one private path, while DOM
 * targets, component stores and observers add their own undo functions. `removeListeners` runs
 * whatever has been collected.
 */
import type { Readable } from 'svelte/store';
import { broadcast } from '../../foundation/events/broadcast';
import type { BusEvents } from '../../foundation/events/busEvents';
import type { Evented } from '../../foundation/events/Evented';
import { store, type StoreEvents } from '../../foundation/settings/store';
import { subscribeToChange } from '../../foundation/utils';
import { getEngineMap } from './mapInstance';

/**
 * Parameters of type `never` let functions with any parameter list be assigned here.
 */
type Callback = (...args: never[]) => unknown;

interface Emitter {
  on: Function;
  off: Function;
}

/** Collects the listeners of a component or layer, so that one call releases them all. */
export class EventManager {
  /**
   * One entry for each registration, in the order in which they were made.
   */
  private unsubscribers: (() => void)[] = [];

  addDOMListener<Name extends keyof HTMLElementEventMap>(
    element: EventTarget,
    topic: Name,
    callback: (event: HTMLElementEventMap[Name]) => unknown,
  ): void;
  addDOMListener(element: EventTarget, topic: string, callback: (event: Event) => unknown): void;
  addDOMListener(element: EventTarget, topic: string, callback: (event: never) => unknown): void {
    element.addEventListener(topic, callback as EventListener);
    // Removal needs the same function object that was added, so the closure keeps `callback`
    // itself and no wrapper.
    this.unsubscribers.push(() => element.removeEventListener(topic, callback as EventListener));
  }

  addEngineListener(engineObject: Emitter, topic: string, callback: Callback): void {
    this.subscribe(engineObject, topic, callback);
  }

  addStoreListener<Key extends keyof StoreEvents>(
    key: Key,
    callback: (...args: StoreEvents[Key]) => unknown,
  ): void {
    this.subscribe(store, key, callback as Callback);
  }

  addEventedListener<Events extends Record<keyof Events, unknown[]>, Name extends keyof Events & string>(
    emitter: Evented<Events>,
    topic: Name,
    callback: (...args: Events[Name]) => unknown,
  ): void {
    this.subscribe(emitter, topic, callback as Callback);
  }

  addBroadcastListener<Name extends keyof BusEvents & string>(
    topic: Name,
    callback: (...args: BusEvents[Name]) => unknown,
  ): void {
    this.subscribe(broadcast, topic, callback as Callback);
  }

  /** Listens to the engine behind the app's map. */
  addMapListener(topic: string, callback: Callback): void {
    // The engine map is looked up once, at this call; the listener is later taken off that same
    // object.
    this.subscribe(getEngineMap(), topic, callback);
  }

  /** With `changesOnly` the callback does not hear the value that the component store has now. */
  addComponentStoreListener<Value>(
    componentStore: Readable<Value>,
    callback: (value: Value) => void,
    changesOnly = false,
  ): void {
    // Both ways of subscribing return the function that ends the subscription.
    this.unsubscribers.push(
      changesOnly ? subscribeToChange(componentStore, callback) : componentStore.subscribe(callback),
    );
  }

  addMutationObserverListener(
    element: Node,
    options: MutationObserverInit,
    callback: MutationCallback,
  ): void {
    const observer = new MutationObserver(callback);
    observer.observe(element, options);
    this.unsubscribers.push(() => observer.disconnect());
  }

  addResizeObserverListener(element: Element, callback: ResizeObserverCallback): void {
    const observer = new ResizeObserver(callback);
    // Observing an element that has a size also reports it once at the start, so the callback runs
    // without any resize.
    observer.observe(element);
    this.unsubscribers.push(() => observer.disconnect());
  }

  /** The manager can collect new listeners afterwards. */
  removeListeners(): void {
    // The list is swapped before it is run, so a listener added during the release waits for the
    // next call, and a second call undoes nothing twice.
    const unsubscribers = this.unsubscribers;
    this.unsubscribers = [];
    for (const unsubscribe of unsubscribers) unsubscribe();
  }

  private subscribe(emitter: Emitter, topic: string, callback: Callback): void {
    emitter.on(topic, callback);
    // Holds on to the emitter, so that `off` reaches the object that `on` was called on.
    this.unsubscribers.push(() => emitter.off(topic, callback));
  }
}
