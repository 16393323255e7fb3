import { extendObject } from './options';
import { falseFn, stamp } from './stamp';
import { splitWords } from './text';
import type { FacadeLayer } from './FacadeLayer';
import type { PointTSR } from '../geometry/PointTSR';

/** What listeners get: the data given to `fire` and these fields. */
export interface FacadeEvent {
  type: string;
  /** The object whose listeners run. */
  target: FacadeEvented;
  /** The object that fired first. */
  sourceTarget: unknown;
  /** The layer that passed the event on to this target. */
  layer?: FacadeLayer;
  propagatedFrom?: FacadeEvented;
  [field: string]: unknown;
}

/** A page event on the map or on one of its layers. */
export interface FacadePointerEvent extends FacadeEvent {
  originalEvent: MouseEvent;
  /** A plain record on the bare map; pass it through `latLng` where a `LatLng` is needed. */
  latlng: { lat: number; lng: number };
  containerPoint: PointTSR;
  layerPoint: PointTSR;
}

/** Declared as a method, so that a listener may ask for the event type that it knows it gets. */
export type FacadeListener = { call(event: FacadeEvent): void }['call'];
export type FacadeListenerMap = Record<string, FacadeListener | null | undefined>;

interface ListenerRecord {
  listener: FacadeListener;
  context: unknown;
  once: boolean;
}

/** The event base of the facade. Listeners run in the order in which they were added. */
export class FacadeEvented {
  _events: Record<string, ListenerRecord[]> = {};
  _firingCount = 0;
  _eventParents = new Map<number, FacadeEvented>();

  on(types: FacadeListenerMap, context?: unknown): this;
  on(types: string, listener: FacadeListener, context?: unknown): this;
  on(types: string | FacadeListenerMap, second?: unknown, third?: unknown): this {
    return this._onEach(types, second, third, false);
  }

  once(types: FacadeListenerMap, context?: unknown): this;
  once(types: string, listener: FacadeListener, context?: unknown): this;
  once(types: string | FacadeListenerMap, second?: unknown, third?: unknown): this {
    return this._onEach(types, second, third, true);
  }

  /** Without a listener, every listener of the types goes; without types, every listener. */
  off(types?: string): this;
  off(types: FacadeListenerMap, context?: unknown): this;
  off(types: string, listener?: FacadeListener, context?: unknown): this;
  off(types?: string | FacadeListenerMap, second?: unknown, third?: unknown): this {
    if (types === undefined) {
      for (const type of Object.keys(this._events)) this._offAll(type);
    } else if (typeof types === 'string') {
      for (const type of splitWords(types)) {
        if (second) this._off(type, second as FacadeListener, third);
        else this._offAll(type);
      }
    } else {
      for (const type in types) {
        const listener = types[type];
        if (listener) this._off(type, listener, second);
      }
    }
    return this;
  }

  /** With `propagate`, the event goes on to the event parents, which see this object as its `layer`. */
  fire(type: string, data?: object | null, propagate = false): this {
    if (!this.listens(type, propagate)) return this;
    const event: FacadeEvent = extendObject({} as FacadeEvent, data, {
      type,
      target: this,
      sourceTarget: (data as { sourceTarget?: unknown } | null | undefined)?.sourceTarget ?? this,
    });
    const listeners = this._events[type];
    if (listeners) {
      // Listeners added meanwhile join the same list, but wait for the next firing.
      const { length } = listeners;
      this._firingCount++;
      try {
        for (let index = 0; index < length; index++) {
          const record = listeners[index] as ListenerRecord;
          const { listener } = record;
          if (record.once) this._off(type, listener, record.context);
          listener.call(record.context || this, event);
        }
      } finally {
        this._firingCount--;
      }
    }
    if (propagate) {
      for (const parent of [...this._eventParents.values()]) {
        parent.fire(type, extendObject({ layer: event.target, propagatedFrom: event.target }, event), true);
      }
    }
    return this;
  }

  listens(type: string, propagate?: boolean): boolean;
  listens(type: string, listener?: FacadeListener, context?: unknown, propagate?: boolean): boolean;
  listens(type: string, second?: FacadeListener | boolean, context?: unknown, propagate = false): boolean {
    const listener = typeof second === 'function' ? second : undefined;
    const asksParents = typeof second === 'boolean' ? second : propagate;
    const listeners = this._events[type];
    if (listeners?.length && (!listener || this._find(type, listener, context))) return true;
    if (!asksParents) return false;
    for (const parent of this._eventParents.values()) {
      if (parent.listens(type, listener, context, true)) return true;
    }
    return false;
  }

  addEventParent(parent: FacadeEvented): this {
    this._eventParents.set(stamp(parent), parent);
    return this;
  }

  removeEventParent(parent: FacadeEvented): this {
    this._eventParents.delete(stamp(parent));
    return this;
  }

  private _onEach(types: string | FacadeListenerMap, second: unknown, third: unknown, once: boolean): this {
    if (typeof types === 'string') {
      for (const type of splitWords(types)) this._on(type, second as FacadeListener, third, once);
    } else {
      for (const type in types) {
        const listener = types[type];
        if (listener) this._on(type, listener, second, once);
      }
    }
    return this;
  }

  private _on(type: string, listener: FacadeListener, context: unknown, once: boolean): void {
    if (typeof listener !== 'function') {
      console.warn(`wrong listener type: ${typeof listener}`);
      return;
    }
    if (this._find(type, listener, context)) return;
    (this._events[type] ??= []).push({ listener, context: context === this ? undefined : context, once });
  }

  private _off(type: string, listener: FacadeListener, context: unknown): void {
    const record = this._find(type, listener, context);
    if (!record) return;
    const listeners = this._events[type] as ListenerRecord[];
    if (this._firingCount > 0) {
      // A firing in progress goes on through the old list and must find nothing to call there.
      record.listener = falseFn;
      this._events[type] = listeners.filter((other) => other !== record);
    } else {
      listeners.splice(listeners.indexOf(record), 1);
    }
  }

  private _offAll(type: string): void {
    if (this._firingCount > 0) {
      for (const record of this._events[type] ?? []) record.listener = falseFn;
    }
    delete this._events[type];
  }

  private _find(type: string, listener: FacadeListener, context: unknown): ListenerRecord | undefined {
    const own = context === this ? undefined : context;
    return this._events[type]?.find(
      (record) => record.listener === listener && (record.context ?? undefined) === (own ?? undefined),
    );
  }
}
