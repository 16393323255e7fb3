import { expect, test } from 'vitest';
import { addRoute, chooseMeasured, choosePlanned, type RouteRecord } from './routeRecord';

const route = (key: string, fields: Partial<RouteRecord> = {}): RouteRecord => ({
  key,
  coords: '1.0000,2.0000;3.0000,4.0000',
  from: 'drawn',
  ...fields,
});
const planned = { view: 'boat', isPutAway: true };
const measured = { isMeasured: true, isPutAway: true };

test.each<[shown: string | undefined, kept: RouteRecord[]]>([
  [undefined, []],
  ['planned', [route('measured', measured), route('planned', planned)]],
  ['planned', [route('file', { ...planned, from: 'file' }), route('planned', planned)]],
  ['file', [route('file', { ...planned, from: 'file', isPutAway: false }), route('planned', planned)]],
  ['file', [route('measured', measured), route('file', { ...planned, from: 'file' })]],
  ['link', [route('link', { ...planned, from: 'link', isChanged: true }), route('planned', planned)]],
  ['measured', [route('measured', measured), route('found', { ...measured, from: 'search' })]],
])('the planner goes on with the %s route', (shown, kept) => {
  expect(choosePlanned(kept)?.key).toBe(shown);
});

test.each<[shown: string | undefined, kept: RouteRecord[], inView: string[]]>([
  ['open', [route('open', { isMeasured: true }), route('near', measured)], ['near']],
  ['near', [route('far', measured), route('near', measured)], ['near']],
  ['planned', [route('far', measured), route('planned', planned)], ['planned']],
  ['link', [route('link', { ...planned, from: 'link', isChanged: true })], ['link']],
  ['near', [route('planned', planned), route('near', measured)], ['planned', 'near']],
  ['file', [route('far', measured), route('file', { ...planned, from: 'file', isChanged: true })], ['file']],
  [undefined, [route('file', { ...planned, from: 'file' })], ['file']],
  [
    undefined,
    [route('place', { ...planned, isMeasured: true, isPutAway: false, coords: '1.0000,2.0000' })],
    ['place'],
  ],
  [
    'planned',
    [route('found', { ...measured, from: 'search' }), route('planned', planned)],
    ['found', 'planned'],
  ],
])('who measures at a place goes on with the %s path', (shown, kept, inView) => {
  expect(chooseMeasured(kept, ({ key }) => inView.includes(key))?.key).toBe(shown);
});

test('where there is no room for more routes, the oldest path that was only measured goes', () => {
  let routes: RouteRecord[] = [];
  for (let index = 0; index < 100; index++) {
    routes = addRoute(routes, route(String(index), index % 10 ? measured : planned));
  }
  expect(routes.filter(({ view }) => view)).toHaveLength(10);
  expect(routes.length).toBeLessThan(100);
  expect(routes[0]?.key).toBe('99');
});

test('files, which can be opened again, make room before any path of the user', () => {
  let routes = [route('own', measured)];
  for (let index = 0; index < 100; index++) {
    routes = addRoute(routes, route(String(index), { ...planned, from: 'file' }));
  }
  expect(routes.length).toBeLessThan(100);
  expect(routes.at(-1)?.key).toBe('own');
});
