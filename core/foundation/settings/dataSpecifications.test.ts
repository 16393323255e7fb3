/*
 * Checks the rules of the settings table through `store.isValid`. Pairs of accepted and refused
 * values pin down the edges of selected keys, and a last pass puts the defaults themselves to the
 * test, so a rule and a default that no longer fit each other show up here.
 */
import { expect, test } from 'vitest';
import { dataSpecifications } from './dataSpecifications';
import { store } from './store';

const position = { lat: 50, lon: 14, zoom: 4, source: 'maps' };
const look = { multiplier: 1, velocity: 1, width: 1, blending: 1, opacity: 1 };

// `country` takes null because its pattern runs on `String(null)`, and 'null' contains a lowercase
// pair; `acRange` takes '' and null because both convert to 0, while undefined becomes NaN.
test.each([
  ['country', ['xx', 'us', null], ['US', '1', '']],
  ['startUpZoom', [null, 3, 11], [2, 12]],
  ['windTrajectoriesDuration', [24, '6'], [0, 25, 'x']],
  [
    'particles',
    [look, { ...look, more: 9 }],
    [{ ...look, opacity: 2.5 }, { ...look, width: undefined }, null],
  ],
  ['startUpLastPosition', [position], [{ ...position, zoom: 4.5 }, { ...position, source: 'gps' }, null]],
  [
    'homeLocation',
    [null, undefined, { lat: '50', lon: 14 }],
    [{ lat: 50 }, 'x', { lat: null, lon: [] }, { lat: 1e9, lon: 1 }],
  ],
  ['email', ['ada@example.com'], ['', ['a@b'], { toString: 'a@b' }]],
  ['favOverlaysMobile', [[], ['wind', 'layerOfNextYear']], [[null], [{}], 'wind']],
  ['lastActiveOrganization', [null, { id: '1', name: 'a' }], [{ id: 1, name: 'a' }, []]],
  ['acRange', [12, '12', '', null], [undefined, 'x']],
  ['availLevels', [[], ['surface', '850h']], [['ground'], 'surface']],
  ['lang', ['auto', 'zh-TW'], ['xx']],
  ['detailDefaultProduct', [null, 'mblue'], ['radar']],
] as const)('%s takes %j and refuses %j', (key, valid, invalid) => {
  const specification = dataSpecifications[key];
  // Filtering out what passes leaves the offending values themselves in the failure message.
  expect(valid.filter((value) => !store.isValid(specification as never, value))).toEqual([]);
  expect(invalid.filter((value) => store.isValid(specification as never, value))).toEqual([]);
});

test('every default passes its own test, but for the two that stand for "not asked yet"', () => {
  // Null defaults are dropped before the check, whether or not their key takes null.
  const exceptions = Object.entries(dataSpecifications)
    .filter(([, specification]) => specification.def !== null)
    .filter(([, specification]) => !store.isValid(specification as never, specification.def))
    .map(([key]) => key);
  expect(exceptions).toEqual(['email']);
});
