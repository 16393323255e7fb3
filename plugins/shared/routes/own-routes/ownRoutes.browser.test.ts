import { store } from '@kovraCore';
import { afterEach, expect, test } from 'vitest';
import {
  beginChange,
  createRoute,
  findRoute,
  getRoute,
  keepFoundRoute,
  keepRoute,
  listRoutes,
  noteAboutRoute,
  removeRoute,
} from './index';

const signIn = (id: number) => store.set('user', { id } as never);
const listCoords = () => listRoutes().map(({ coords }) => coords);

afterEach(() => (['user', 'ownRoutes', 'drawnRoute'] as const).forEach((key) => void store.remove(key)));

test('a drawn route waits for whoever has drawn it, and outlasts the next user of the device', () => {
  const [first, second] = [createRoute('drawn', '47.0000,8.0000'), createRoute('drawn', '1.0000,2.0000')];
  keepRoute(first);
  signIn(1);
  expect(listCoords()).toEqual([first.coords]);
  keepRoute(first);
  signIn(2);
  expect(listCoords()).toEqual([]);
  keepRoute(second);
  removeRoute(first);
  signIn(1);
  expect(listCoords()).toEqual([first.coords]);
});

test('what another tab has kept, changed or removed meanwhile stays so', () => {
  const [old, moved, removed] = ['1.0000,2.0000', '3.0000,4.0000', '5.0000,6.0000'].map((coords) =>
    createRoute('drawn', coords),
  ) as [ReturnType<typeof createRoute>, ReturnType<typeof createRoute>, ReturnType<typeof createRoute>];
  for (const route of [old, moved, removed]) keepRoute(route);
  const newer = createRoute('drawn', '7.0000,8.0000');
  const saved = [newer, { ...moved, coords: '3.0000,5.0000' }, old];
  localStorage.setItem('settings_ownRoutes', JSON.stringify(saved));
  for (const { key } of [removed, moved]) noteAboutRoute(key, { isPutAway: true });
  expect(listCoords()).toEqual(saved.map(({ coords }) => coords));
  expect(getRoute(moved.key)?.isPutAway).toBe(true);
});

test.each([
  ['another tab has changed', 1, '3.0000,5.0000'],
  ['another user has left', 2, '3.0000,4.0000'],
])('what %s is neither changed nor removed with the route that this tab still shows', (_, id, coords) => {
  signIn(1);
  const shown = createRoute('drawn', '3.0000,4.0000');
  keepRoute(shown);
  const kept = { ...shown, coords, userId: 1 };
  localStorage.setItem('settings_ownRoutes', JSON.stringify([kept]));
  signIn(id);
  removeRoute(shown);
  keepRoute({ ...beginChange(shown), coords: '7.0000,8.0000' });
  expect(listCoords()).toContain('7.0000,8.0000');
  signIn(1);
  expect(listRoutes()).toContainEqual(kept);
});

test.each([
  ['drawn', { view: 'vfr', isPutAway: true }],
  ['search', { isFound: true }],
])('the only route that a former build kept is taken over once: %s', (from, fields) => {
  const coords = '47.0000,8.0000;46.0000,9.0000';
  localStorage.setItem('settings_drawnRoute', JSON.stringify({ coords, ...fields }));
  for (const _ of [1, 2]) expect(listRoutes()).toMatchObject([{ coords, from, isPutAway: true }]);
});

test('a file without a route is none, also where a former build has kept it', () => {
  keepRoute(createRoute('file'));
  expect(store.get('ownRoutes')).toEqual([]);
  store.set('ownRoutes', [createRoute('file'), createRoute('drawn', '1.0000,2.0000')]);
  expect(listCoords()).toEqual(['1.0000,2.0000']);
});

test('a route is found by its places, also where two in a row read the same', () => {
  const coords = '47.0000,8.0000;47.0000,8.0000;46.0000,9.0000';
  const route = createRoute('drawn', coords);
  keepRoute(route);
  for (const asked of [coords, '47,8;46,9']) expect(findRoute(asked)?.key).toBe(route.key);
});

test('a route from the search gives way to the next one only', () => {
  keepRoute(createRoute('drawn', '1.0000,2.0000'));
  keepFoundRoute('47,8;46,9');
  keepFoundRoute('46.91351,7.5;46,9');
  expect(listCoords()).toEqual(['1.0000,2.0000', '46.9135,7.5000;46.0000,9.0000']);
  keepRoute({ ...findRoute('46.9135,7.5;46,9')!, coords: '5.0000,6.0000', isChanged: true });
  keepFoundRoute('47,8;46,9');
  expect(listCoords()).toEqual(['5.0000,6.0000', '1.0000,2.0000', '47.0000,8.0000;46.0000,9.0000']);
});
