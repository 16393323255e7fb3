import { expect, test } from 'vitest';
import { parseRouteString, writeRouteString } from './routeText';

test.each([
  ['50.1,14.2;;abc;51,15,99;95,10;10,181;;', '50.1000,14.2000;51.0000,15.0000'],
  [' -90 , 180 ;5, ;,5', '-90.0000,180.0000'],
  ['1;2', ''],
  ['', ''],
])('"%s" keeps the places "%s"', (text, expected) => {
  const points = parseRouteString(text).map(({ lat, lon }) => ({ lat, lng: lon }));
  expect(writeRouteString(points, 4)).toBe(expected);
});

test('names stay with their points when others are dropped', () => {
  expect(parseRouteString('x;1,2;3,4', ['lost', 'LSZB', ''])).toEqual([
    { lat: 1, lon: 2, name: 'LSZB' },
    { lat: 3, lon: 4 },
  ]);
});
