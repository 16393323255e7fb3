/*
 * Checks the event emitter: the order of its listeners, changes to them during an emit, their
 * removal by callback and context, and the log of recent emits. Each test creates its own
 * emitters, but that log belongs to the module and is shared by all of them.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { describeRecentEmits, Evented } from './Evented';

interface Events {
  move: [x: number];
  say: [text: string];
}

const create = (options = {}) => new Evented<Events>({ ident: 'test', ...options });

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

describe('Evented', () => {
  test('runs listeners from the last to the first, past one that throws', () => {
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    const emitter = create();
    const calls: string[] = [];
    // Ids start at 2, because latestId is 1 at first and is raised before use.
    expect(emitter.on('move', (x) => calls.push(`a${x}`))).toBe(2);
    emitter.once('move', () => {
      calls.push('b');
      throw new Error('no');
    });
    emitter.on('move', () => calls.push('c'));
    emitter.emit('move', 7);
    expect(calls).toEqual(['c', 'b', 'a7']);
    expect(logged).toHaveBeenCalledExactlyOnceWith('Evented', 'Failed to call move', expect.any(Error), {
      extra: { data: [7] },
    });
    // A once listener that failed gets another chance.
    emitter.emit('move', 8);
    // The once listener is removed only after its callback returns; the throw skipped that, so 'b'
    // is heard again.
    expect(calls.slice(3)).toEqual(['c', 'b', 'a8']);
  });

  test('an emit reaches exactly those who were subscribed before it and still are', () => {
    const emitter = create();
    const calls: string[] = [];
    const first = emitter.on('move', () => calls.push('first'));
    emitter.on('move', () => calls.push('second'));
    emitter.once('move', () => {
      calls.push('third');
      emitter.off(first);
      emitter.on('move', () => calls.push('late'));
    });
    // The emit walks a copy in reverse and checks each listener against the current list: 'first'
    // is skipped as already removed, and 'late' is missing from the copy. By the second emit
    // 'third' has gone too, as it was subscribed once.
    emitter.emit('move', 1);
    expect(calls).toEqual(['third', 'second']);
    emitter.emit('move', 2);
    expect(calls.slice(2)).toEqual(['late', 'second']);
  });

  test('off removes a callback under one context or under all', () => {
    const emitter = create();
    const [one, two] = [{ seen: 0 }, { seen: 0 }];
    const callback = function (this: { seen: number }) {
      this.seen += 1;
    };
    const subscribe = () => [one, two].forEach((context) => emitter.on('move', callback, context));
    subscribe();
    emitter.off('move', callback, one);
    emitter.emit('move', 1);
    expect([one.seen, two.seen]).toEqual([0, 1]);
    // The list now holds `two`, `one`, `two`; the off without a context takes out all three, so
    // both counts stay as they were.
    subscribe();
    emitter.off('move', callback);
    emitter.emit('move', 1);
    expect([one.seen, two.seen]).toEqual([0, 1]);
  });

  test('reports the last five emits of a second, without the arguments of an emitter that hides them', () => {
    vi.useFakeTimers({ now: 100_000 });
    const open = create();
    const secret = create({ ident: 'safe', hideArguments: true });
    // Six emits in all, so the first move drops out of the five that are kept. A move's number is
    // left out of its line, since only a string as first argument is written.
    for (let x = 0; x < 4; x += 1) open.emit('move', x);
    open.emit('say', 'hello');
    vi.advanceTimersByTime(10);
    secret.emit('say', 'token');
    const lines = describeRecentEmits(Date.now())!.split('\n');
    expect(lines).toHaveLength(5);
    expect(lines.slice(-2)).toEqual([
      'test: say hello (10ms ago at 100000)',
      'safe: say (0ms ago at 100010)',
    ]);
    // The last emit was at 100010 and the limit is now exactly 100010; an emit must be later than
    // that to count.
    expect(describeRecentEmits(Date.now() + 1000)).toBeUndefined();
  });
});
