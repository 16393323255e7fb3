import { logError } from '../network/errors';

/** Event names with the list of their arguments. */
export type EventMap<Events> = { [Name in keyof Events]: unknown[] };

type Callback<Args extends unknown[]> = (...args: Args) => unknown;

interface Listener {
  id: number;
  callback: Callback<never>;
  context: unknown;
  once: boolean;
}

interface RecentEmit {
  ts: number;
  txt: string;
}

const recentEmits: RecentEmit[] = [];
const mostRecentEmits = 5;

export interface EventedOptions {
  ident: string;
  /** The arguments may hold secrets: keep them out of error reports. */
  hideArguments?: boolean;
}

/**
 * The app's event emitter. Listeners run from the last subscribed to the first, and one that throws does
 * not stop the others.
 */
export class Evented<Events extends EventMap<Events>> {
  latestId = 1;
  _eventedCache = new Map<keyof Events, Listener[]>();
  listenAllMethod: ((name: keyof Events & string, ...args: unknown[]) => void) | undefined;
  readonly ident: string;
  readonly trigger = this.emit;
  readonly fire = this.emit;
  private readonly hidesArguments: boolean;

  constructor({ ident, hideArguments = false }: EventedOptions) {
    this.ident = ident;
    this.hidesArguments = hideArguments;
  }

  emit<Name extends keyof Events & string>(name: Name, ...args: Events[Name]): void {
    this.recordEmit(name, args);
    const listeners = [...(this._eventedCache.get(name) ?? [])];
    for (const listener of listeners.reverse()) {
      // An earlier listener may have removed this one.
      if (!this._eventedCache.get(name)?.includes(listener)) continue;
      try {
        listener.callback.apply(listener.context, args as never);
        if (listener.once) this.off(listener.id);
      } catch (error) {
        const additionalInfo = this.hidesArguments ? undefined : { extra: { data: args } };
        logError('Evented', `Failed to call ${name}`, error, additionalInfo);
      }
    }
    this.listenAllMethod?.(name, ...args);
  }

  /** Yields the id by which `off` removes this listener. */
  on<Name extends keyof Events & string>(
    name: Name,
    callback: Callback<Events[Name]>,
    context: unknown = this,
    once = false,
  ): number {
    const id = ++this.latestId;
    const listener: Listener = { id, callback, context: context ?? this, once };
    const listeners = this._eventedCache.get(name);
    if (listeners) listeners.push(listener);
    else this._eventedCache.set(name, [listener]);
    return id;
  }

  once<Name extends keyof Events & string>(
    name: Name,
    callback: Callback<Events[Name]>,
    context?: unknown,
  ): number {
    return this.on(name, callback, context, true);
  }

  off(id: number): void;
  /** Without a context the callback is removed under every context. */
  off<Name extends keyof Events & string>(
    name: Name,
    callback: Callback<Events[Name]>,
    context?: unknown,
  ): void;
  off(idOrName: number | (keyof Events & string), callback?: Callback<never>, context?: unknown): void {
    if (typeof idOrName === 'number') {
      for (const name of this._eventedCache.keys()) this.keep(name, ({ id }) => id !== idOrName);
    } else if (callback) {
      this.keep(
        idOrName,
        (listener) => listener.callback !== callback || (context != null && listener.context !== context),
      );
    }
  }

  offAll(): void {
    this._eventedCache = new Map();
  }

  /** Hears every emit after its listeners; one hook at a time, none when called without a function. */
  listenAll(hook?: (name: keyof Events & string, ...args: unknown[]) => void): void {
    this.listenAllMethod = hook;
  }

  private keep(name: keyof Events, test: (listener: Listener) => boolean): void {
    const listeners = this._eventedCache.get(name);
    if (!listeners) return;
    const kept = listeners.filter(test);
    if (kept.length) this._eventedCache.set(name, kept);
    else this._eventedCache.delete(name);
  }

  private recordEmit(name: string, args: unknown[]): void {
    const [first] = args;
    const detail = typeof first === 'string' && !this.hidesArguments ? ` ${first}` : '';
    recentEmits.push({ ts: Date.now(), txt: `${this.ident}: ${name}${detail}` });
    if (recentEmits.length > mostRecentEmits) recentEmits.shift();
  }
}

/** What was emitted in the second before `nowMs`, one line an emit; undefined when nothing was. */
export function describeRecentEmits(nowMs: number): string | undefined {
  const lines = recentEmits
    .filter(({ ts }) => ts > nowMs - 1000)
    .map(({ ts, txt }) => `${txt} (${nowMs - ts}ms ago at ${ts})`);
  return lines.length ? lines.join('\n') : undefined;
}
