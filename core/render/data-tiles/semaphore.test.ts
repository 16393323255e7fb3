/*
 * Checks the order in which `Semaphore` admits its visitors, the capacities it refuses and what an
 * emptied `LinkedQueue` does.
 */
import { expect, test } from 'vitest';
import { LinkedQueue, Semaphore } from './semaphore';

test('lets as many in as fit and the others in their order', async () => {
  const semaphore = new Semaphore(2);
  const inside: number[] = [];
  for (const visitor of [1, 2, 3, 4]) void semaphore.enter().then(() => inside.push(visitor));
  // `enter` answers by promise, so those who got in are noted only after a turn of the microtask
  // queue.
  await Promise.resolve();
  expect(inside).toEqual([1, 2]);
  semaphore.exit();
  semaphore.exit();
  await Promise.resolve();
  expect(inside).toEqual([1, 2, 3, 4]);
  semaphore.exit();
  semaphore.exit();
  // The four exits above match the four entries, so a fifth has nobody to let out.
  expect(() => semaphore.exit()).toThrow('inside count is 0');
});

test.each([0, 2.5])('refuses the capacity %s', (capacity) => {
  expect(() => new Semaphore(capacity)).toThrow(`must be a positive integer, got: ${capacity}`);
});

test('an empty queue says so', () => {
  const queue = new LinkedQueue<number>();
  queue.enqueue(1);
  queue.enqueue(2);
  expect([queue.front, queue.dequeue(), queue.dequeue(), queue.empty]).toEqual([1, 1, 2, true]);
  expect(() => queue.front).toThrow('Cannot peek');
  expect(() => queue.dequeue()).toThrow('Cannot dequeue');
});
