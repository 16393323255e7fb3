import { store } from '@kovraCore';
import { expect, onTestFinished, test } from 'vitest';
import { getDrawnRoute, keepDrawnRoute } from './index';

const signIn = (id: number) => store.set('user', { id } as never);

test('a drawn route waits for whoever has drawn it, not for the next user of the device', () => {
  onTestFinished(() => ['user', 'drawnRoute'].forEach((key) => store.remove(key as 'user')));
  const path = { coords: '47.0000,8.0000;46.0000,9.0000' };
  keepDrawnRoute(path);
  signIn(1);
  expect(getDrawnRoute()).toMatchObject(path);
  keepDrawnRoute(path);
  signIn(2);
  expect(getDrawnRoute()).toBeNull();
  signIn(1);
  expect(getDrawnRoute()).toMatchObject(path);
});
