/*
 * Checks the wind along and across each end of a runway, the split of an airport's strips into
 * runways and helipads, and the text of their size. The winds come from whole METARs, so the
 * decoder is tested along with the arithmetic.
 */
import { expect, test } from 'vitest';
import { decodeMetar } from '../../shared/places/metar-parser/index';
import type { AirportSharedRecord, RunwayRecord } from '../airportRecord';
import { computeRunwayWinds } from './computeRunwayWinds';
import { describeSize, listHelipads, listRunways, metresPerFoot } from './strips';

/**
 * Without true headings the designators count: 09 gives 90° and 27 gives 270°.
 */
const runway: RunwayRecord = { closed: false, lighted: true, le_ident: '09', he_ident: '27' };

// A wind from 120° at 20 kt meets runway 09 at 30°: 20 × cos 30° is 17 ahead, 20 × sin 30° is 10
// from the right. True headings, where given, win over designators, and an end such as "W" with
// neither is left out. On a tie 27 stays first, as the sort is stable.
test.each([
  ['12020KT', runway, ['09 17 10', '27 -17 -10']],
  ['09010MPS', runway, ['09 19 0', '27 -19 0']],
  ['27020KT', { ...runway, le_heading_degT: 120, he_heading_degT: 300 }, ['27 17 -10', '09 -17 10']],
  ['090105KT', { ...runway, he_ident: 'W' }, ['09 105 0']],
  ['VRB09G14MPS', runway, ['27 17 0 variable', '09 17 0 variable']],
  ['00000KT', runway, ['27 0 0 calm', '09 0 0 calm']],
  ['/////KT', runway, []],
])('head- and crosswind at %s', (group, strip, expected) => {
  const rows = computeRunwayWinds([strip], decodeMetar(`LKPR 211130Z ${group} 9999`).wind);
  const texts = rows.map(({ id, headwind, crosswind, windCalm, windVariable }) =>
    `${id} ${headwind} ${crosswind} ${windCalm ? 'calm' : windVariable ? 'variable' : ''}`.trim(),
  );
  expect(texts).toEqual(expected);
});

test('closed strips are left out and helipads told from runways', () => {
  const rwys = [
    runway,
    { ...runway, closed: true },
    { closed: false, lighted: false, le_ident: 'H', length_ft: 100 },
  ];
  const airport = { lat: 50, lon: 14, info: {}, rwys } as AirportSharedRecord;
  expect(listRunways(airport)).toEqual([runway]);
  expect(listHelipads(airport)).toEqual([{ lat: 50, lon: 14, length: 30.48, lighted: false }]);
  expect(listRunways({ ...airport, info: { ...airport.info, type: 'heliport' } })).toEqual([]);
});

test('sizes in feet and metres', () => {
  const strip = { ...runway, length_ft: 12_000, width_ft: 150 };
  expect([describeSize(strip), describeSize(strip, metresPerFoot)]).toEqual(['12.000 x 150', '3.658 x 46']);
});
