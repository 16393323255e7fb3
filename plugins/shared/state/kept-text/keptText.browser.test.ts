import { storage, store } from '@kovraCore';
import { expect, test } from 'vitest';
import { keepText, readText } from './index';

const signInAs = (id: number) => store.set('user', { id } as never);

test.each([
  ['signed out', () => keepText('draft', 'mine')],
  ['in a former build', () => void storage.put('draft', 'mine')],
])('what was typed %s belongs to the first user who finds it', (_, type) => {
  store.remove('user');
  type();
  expect(readText('draft')).toBe('mine');
  signInAs(1);
  expect(readText('draft')).toBe('mine');
  // The session ends by itself.
  store.remove('user');
  signInAs(2);
  expect(readText('draft')).toBe('');
  signInAs(1);
  expect(readText('draft')).toBe('mine');
});
