/*
 * Runs the kept-text functions against the core's storage and store, with one form key, `draft`,
 * and users who come and go. Reading and typing both go through `findPlace`, so that each also
 * moves whatever a former build or a signed-out user has left. Who is signed in at the first read
 * therefore decides who gets the text.
 */
import { storage, store } from '@kovraCore';
import { beforeEach, expect, test } from 'vitest';
import { findPlace, forgetText, keepText, readText } from './index';

const signInAs = (id: number) => store.set('user', { id } as never);
const read = () => readText(findPlace('draft'));
const type = (text: string) => keepText(findPlace('draft'), text);

beforeEach(() => {
  storage.listKeys('draft').forEach(storage.remove);
  store.remove('user');
});

test.each([
  ['signed out', () => type('mine')],
  ['in a former build', () => void storage.put('draft', 'mine')],
  ['signed out in a former build', () => void storage.put('draft', { text: 'mine', userId: 0 })],
])('what was typed %s belongs to the first user who finds it', (_, leave) => {
  leave();
  expect(read()).toBe('mine');
  signInAs(1);
  expect(read()).toBe('mine');
  // The session ends by itself.
  store.remove('user');
  expect(read()).toBe('');
  signInAs(2);
  expect(read()).toBe('');
  signInAs(1);
  expect(read()).toBe('mine');
});

test('what each user has left stays theirs, whatever others type, send or leave signed out', () => {
  // The first `findPlace` moves this to user 1's own place although user 2 is signed in, who
  // therefore reads nothing.
  storage.put('draft', { text: 'of a former build', userId: 1 });
  signInAs(2);
  expect(read()).toBe('');
  type('second');
  store.remove('user');
  type('signed out');
  signInAs(2);
  expect(read()).toBe('second\n\nsigned out');
  forgetText(findPlace('draft'), read());
  expect(read()).toBe('');
  signInAs(1);
  expect(read()).toBe('of a former build');
});
