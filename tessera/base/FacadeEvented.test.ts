/*
 * Pins down which listeners a firing reaches and in what order: duplicates, changes made during a
 * firing, listeners for one time, and the way up through event parents.
 */
import { expect, test, vi } from 'vitest';
import { FacadeEvented } from './FacadeEvented';

test('listeners run in the order of their adding, each once', () => {
  const calls: string[] = [];
  const first = () => calls.push('first');
  const object = new FacadeEvented();
  object.on('a b', first).on('a', () => calls.push('second'));
  // The object as its own context counts as no context, so this repeats the first listener and is
  // dropped.
  object.on('a', first, object);
  object.fire('a').fire('b');
  expect(calls).toEqual(['first', 'second', 'first']);
});

test('a listener removed or added during a firing is not called in it', () => {
  const object = new FacadeEvented();
  const removed = vi.fn();
  const added = vi.fn();
  // Runs while `removed` is still ahead in the list, so the firing must skip it.
  object.on('a', () => object.off('a', removed).on('a', added));
  object.on('a', removed);
  object.fire('a');
  expect(removed).not.toHaveBeenCalled();
  expect(added).not.toHaveBeenCalled();
  object.fire('a');
  expect(added).toHaveBeenCalledOnce();
});

test('a listener for one time that fires the event again is called once', () => {
  const object = new FacadeEvented();
  // Fires from within itself: unless the listener is taken off before its call, this would never
  // end.
  const listener = vi.fn(() => void object.fire('a'));
  object.once('a', listener).fire('a');
  expect(listener).toHaveBeenCalledOnce();
  expect(object.listens('a')).toBe(false);
});

test('parents get the events of their children with their origin', () => {
  const [child, parent, grandparent] = [new FacadeEvented(), new FacadeEvented(), new FacadeEvented()];
  child.addEventParent(parent);
  parent.addEventParent(grandparent);
  const listener = vi.fn();
  grandparent.on('a', listener);
  child.fire('a', { value: 1 });
  expect(listener).not.toHaveBeenCalled();
  child.fire('a', { value: 1 }, true);
  // `layer` stays the child that fired, not the parent in between, while `target` is the object
  // whose listeners run.
  expect(listener).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ value: 1, target: grandparent, layer: child, sourceTarget: child }),
  );
});
