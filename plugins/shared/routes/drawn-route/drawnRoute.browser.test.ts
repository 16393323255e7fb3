/*
 * Checks who gets a kept route back and which route may replace another, using the real store.
 * Each test removes its keys at the end, as a route left behind would decide what the next one may
 * keep.
 */
import { store } from '@kovraCore';
import { expect, onTestFinished, test } from 'vitest';
import { getDrawnRoute, keepDrawnRoute, keepFoundRoute } from './index';

const signIn = (id: number) => store.set('user', { id } as never);

test('a drawn route waits for whoever has drawn it, not for the next user of the device', () => {
  onTestFinished(() => ['user', 'drawnRoute'].forEach((key) => store.remove(key as 'user')));
  const path = { coords: '47.0000,8.0000;46.0000,9.0000' };
  keepDrawnRoute(path);
  signIn(1);
  expect(getDrawnRoute()).toMatchObject(path);
  // Keeping it again while signed in ties the route to user 1; before, it had no owner.
  keepDrawnRoute(path);
  signIn(2);
  expect(getDrawnRoute()).toBeNull();
  signIn(1);
  expect(getDrawnRoute()).toMatchObject(path);
});

test('a route from the search is kept, too, but takes the place of none that was drawn', () => {
  onTestFinished(() => void store.remove('drawnRoute'));
  keepFoundRoute('47,8;46,9');
  keepFoundRoute('46.91351,7.5;46,9');
  const found = '46.9135,7.5000;46.0000,9.0000';
  expect(getDrawnRoute()).toMatchObject({ coords: found });
  // The coordinates are unchanged, so the route still counts as found and the next search replaces
  // it.
  keepDrawnRoute({ coords: found, view: 'vfr' });
  keepFoundRoute('47,8;46,9');
  // Other coordinates make it a drawn route, which the search after it leaves alone.
  keepDrawnRoute({ coords: '47.0000,8.0000;46.0000,9.0000;45.0000,9.0000' });
  keepFoundRoute('1,2;3,4');
  expect(getDrawnRoute()?.coords).toBe('47.0000,8.0000;46.0000,9.0000;45.0000,9.0000');
});
