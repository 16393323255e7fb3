import { expect, test } from 'vitest';
import { decodeMetar } from '../../shared/places/metar-parser/index';
import { writeMetarWind } from './readings';

test.each([
  ['27012KT', '270 / 12 KT'],
  ['27036KMH', '270 / 36 KMH'],
  ['VRB02MPS', 'VRB / 2 MPS'],
  ['00000KT', 'Wind calm'],
  ['', ''],
])('the wind group "%s" reads "%s"', (group, text) => {
  expect(writeMetarWind(decodeMetar(`LSZH 101220Z ${group} 9999 FEW030 10/05 Q1013`).wind)).toBe(text);
});
