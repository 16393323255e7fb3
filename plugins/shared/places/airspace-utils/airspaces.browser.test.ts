/*
 * Checks how codes of airspaces become texts and colours, and which entries of an answer pass the
 * shape.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { airspacesShape } from './getAirspacesAt';
import { formatAirspaceLimit, getAirspaceInfo } from './index';

// Only datum 0 adds AGL, and a zero there reads GND whatever its unit.
test.each([
  [{ value: 0, unit: 1, referenceDatum: 0 }, 'GND'],
  [{ value: 1500, unit: 1, referenceDatum: 0 }, '1,500ft AGL'],
  [{ value: 95, unit: 6, referenceDatum: 2 }, 'FL95'],
  [{ value: 2000, unit: 0, referenceDatum: 1 }, '2000m'],
])('the limit %j reads %s', (limit, text) => {
  expect(formatAirspaceLimit(limit)).toBe(text);
});

// Class 4 has a name of its own, so its type is ignored. Class 7 has none, so the type decides,
// and 99 lies beyond the table.
test.each([
  [4, 0, 'E', 'Airspace class E'],
  [8, 4, 'SUA', 'CTR'],
  [7, 99, 'SUA', 'Other'],
])('class %d of type %d is called %s, %s', (icaoClass, type, descShort, descLong) => {
  expect(getAirspaceInfo(icaoClass, type)).toMatchObject({ descShort, descLong });
});

test('an airspace of an unknown kind does not look as harmless as a free one', () => {
  expect(getAirspaceInfo(8, 99).color).toEqual(getAirspaceInfo(8, 2).color);
});

test('an outline that nobody can draw costs only its own airspace, and one that is sent twice is listed once', () => {
  const limit = { value: 0, unit: 1, referenceDatum: 0 };
  const properties = { _id: 'a', icaoClass: 3, type: 4, name: 'Bern', lowerLimit: limit, upperLimit: limit };
  const geometry = {
    type: 'Polygon',
    coordinates: [
      [
        [7, 46],
        [8, 46],
        [8, 47],
        [7, 46],
      ],
    ],
  };
  const zone = { type: 'Feature', geometry, properties };
  // An unknown geometry type, coordinates that are no list, and no geometry at all.
  const broken = [{ ...geometry, type: 'Blob' }, { ...geometry, coordinates: 7 }, null];
  const answer = [...broken.map((geometry) => ({ ...zone, geometry })), zone, zone];
  // Of five entries the three broken ones drop out, and the two equal ones leave one.
  expect(v.parse(airspacesShape, answer)).toEqual([zone]);
});
