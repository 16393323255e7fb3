/*
 * Checks the METAR decoder from whole reports down to single groups: the English paragraph, the
 * values beside it, the flight rules and the times. Reports name only a day of the month, so each
 * result with a date depends on the faked clock, which some tests move. Most tables use
 * toMatchObject and so check just the fields they name. The last two tests cover text that can't
 * be decoded properly.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { decodeMetar, formatValidityPeriod, windInKnots, zuluToTimestamp } from './index';

// A Monday.
beforeEach(() => void vi.useFakeTimers({ now: Date.UTC(2025, 6, 21, 11, 40) }));
// Also drops a time set by setSystemTime, so that it can't reach the next test.
afterEach(() => void vi.useRealTimers());

/**
 * Puts a fixed header before the groups, issued ten minutes before the faked time.
 */
const decodeGroups = (groups: string) => decodeMetar(`LKPR 211130Z ${groups}`);

test('a whole report gives its values and its paragraph', () => {
  expect(
    decodeMetar('METAR LKPR 211130Z 24012G25KT 200V280 9999 -SHRA FEW030CB BKN045 12/08 Q1013 NOSIG='),
  ).toMatchObject({
    icao: 'LKPR',
    issued: Date.UTC(2025, 6, 21, 11, 30),
    issuedString: '211130Z',
    wind: { dir: 240, speed: 12, speedMPS: 6, gustMPS: 12.86, deviation: { from: 200, to: 280 } },
    visibility: 9999,
    lowestClouds: 4500,
    weather: 'Light shower rain',
    weatherRaw: '-SHRA',
    flyingConditions: 'V',
    translated:
      'Wind 240° 12kt, gusting 25kt, varying from 200° to 280°. Visibility 10km or more. Light shower rain. ' +
      'Clouds few 3000ft cumulonimbus, broken 4500ft. Temperature 12°C, dew point 8°C. QNH 1013hPa. ' +
      'No significant change.',
  });
});

// Rows with an empty paragraph hold groups that must be passed over without a word. The visibility
// kept is the least one, so 4000NE wins over 9999, and miles are stored as metres: 1.5 × 1609 =
// 2413.5. In R24/290195 the digits split into deposit 2, extent 9, depth 01 and braking 95. Runway
// 74 is 24R, because right-hand runways are written 50 higher. A trend fills a record of its own,
// which is why the weather stays empty after TEMPO.
test.each([
  ['9999 4000NE', 'Visibility 10km or more, 4000m at north-east direction.', { visibility: 4000 }],
  [
    '9999 R24/P1500N 4000',
    'Visibility 10km or more. RVR runway 24 is greater than 1500m with no change.',
    {},
  ],
  ['1 1/2SM', 'Visibility 1.5sm.', { visibility: 2413.5 }],
  ['M1/4SM', 'Visibility less than 0.25sm.', {}],
  ['1/0SM', '', {}],
  ['CAVOK', 'Ceiling and visibility OK.', { visibility: 9999 }],
  ['VV///', 'Vertical visibility unknown.', { isCeilingUnknown: true }],
  ['///12 R24L/////', '', {}],
  ['VRB09G14MPS', 'Wind variable 9mps, gusting 14mps.', { wind: { dir: 'VRB', gustMPS: 14 } }],
  ['090105G130KT', 'Wind 090° 105kt, gusting 130kt.', { wind: { speed: 105 } }],
  ['00000KT', 'Wind calm.', { wind: { calm: true } }],
  ['A2992 QFE750', 'Altimeter 29.92inHg. QFE 750.', { qnh: 1013, qfe: 1000 }],
  ['Q1002/29.59', 'QNH 1002hPa.', { qnh: 1002 }],
  ['QNH998', 'QNH 998hPa.', { qnh: 998 }],
  ['Q29.59', 'Altimeter 29.59inHg.', { qnh: 1002 }],
  ['M00/M03', 'Temperature 0°C, dew point -3°C.', { temperature: 0, dewPoint: -3 }],
  ['R06L/2000VP6000FT/U', 'RVR runway 06L from 2000 to more than 6000ft with improvement.', { rvr: [609.6] }],
  ['R24/290195', 'Runway 24 wet, 51% to 100% contamination up to 1mm, braking action good.', {}],
  [
    'R88/CLRD62 74//////',
    'All runways clear, friction coeficient 62%. Runway 24R clearance in progress.',
    {},
  ],
  [
    'VCSH FEW010 RERA',
    'Shower in the vicinity, recent rain. Clouds few 1000ft.',
    { weatherRaw: 'VCSH RERA' },
  ],
  ['24010KT 2000 SA WS R24', 'Wind 240° 10kt. Visibility 2000m. Sand. Wind shear on runway 24.', {}],
  ['TEMPO 3000 BR', 'temporarily: Visibility 3000m. Mist.', { weather: '' }],
  ['BECMG FM1100 TL1200 SCT020', 'becoming from 11:00Z until 12:00Z: Clouds scattered 2000ft.', {}],
  ['BECMG NSW TEMPO FG', 'becoming: No significant weather. temporarily: Fog.', {}],
  ['BECMG', 'Becoming.', {}],
  ['COR AUTO CAVOK RMK AO2', 'Ceiling and visibility OK.', { rmk: 'AUTO COR AO2' }],
])('%s', (groups, translated, values) => {
  expect(decodeGroups(groups)).toMatchObject({ translated, ...values });
});

describe('a report never looks better than it is', () => {
  // Values on a limit count for the better class: 5SM with OVC030 is V. 11/2SM has to be read as
  // one and a half miles, since 5.5 would not give I. Without a visibility the best runway range
  // stands in, so R34L/0400N gives L. An overcast of unknown height makes good weather unknown,
  // but VV002 beside it still proves L. Trends don't count: TEMPO 0600 leaves the Moscow report at
  // I.
  test.each([
    ['KJFK 211151Z 04016G24KT 5SM BR OVC030 08/07 A2992 RMK AO2 SLP132 T00830067', 'V'],
    ['KDEN 211153Z 35028G41KT 1/16SM R35L/0600V1200FT +SN BLSN M09/M10 A2971 RMK AO2 PK WND 35044/1120', 'L'],
    ['KSFO 211156Z 28006KT 11/2SM BR FEW004 12/11 A3001', 'I'],
    ['CYYT 211100Z 14022KT 10SM OVC000 04/04 A2968 RMK FG8 SLP056', 'L'],
    ['LFPG 211130Z 00000KT 1400SW 6000N BCFG NSC 02/02 Q1031 NOSIG', 'L'],
    ['EGLL 211120Z AUTO 24004KT 9999 VV000 03/03 Q1024', 'L'],
    ['VIDP 210030Z 00000KT 0000 R28/0050 R29/M0050 FG NSC 08/08 Q1018', 'L'],
    ['UUEE 211130Z VRB09G14MPS 3000 -SHSN BKN014CB M04/M06 Q0998 R24L/590230 TEMPO 0600 +SHSN', 'I'],
    ['ZBAA 211130Z 34008G15MPS 7000 SA NSC 18/M09 Q1006 NOSIG', 'M'],
    ['ENZV 211120Z AUTO 19018KT 9999NDV FEW002/// //////CB BKN004/// 07/06 Q0991', 'L'],
    ['SBGR 211100Z 13005KT 9999 FEW003 CB BKN008 18/17 Q1019', 'I'],
    ['YSSY 211130Z 17022G34KT CAVOK 19/12 Q1016 INTER 1200/1500 3000 SHRA BKN008', 'V'],
    ['FAOR 211130Z AUTO /////KT //// // ////// 22/// Q1026', 'U'],
    ['NZSP 211150Z 02012KT 9999 OVC/// M52/ A2811', 'U'],
    ['DNMM 211130Z NIL', 'U'],
    ['RJTT 211130Z 36008KT //// R34L/0400N ////// 09/09 Q1011', 'L'],
    ['OMDB 211130Z 31014KT 9999 BKN100 38/22 Q0998', 'V'],
    ['KJFK 211151Z AUTO 24004KT M02/M02 A2992 RMK AO2 $', 'U'],
    ['KBOS 211154Z AUTO 24004KT 10SM M02/M02 A2992 RMK AO2 $', 'U'],
    ['KBOS 211154Z AUTO 24004KT CLR M02/M02 A2992 RMK AO2 $', 'U'],
    ['KBOS 211154Z AUTO 24004KT 10SM CLR M02/M02 A2992 RMK AO2', 'V'],
    ['KBOS 211154Z AUTO 24004KT OVC007 M02/M02 A2992 RMK AO2 $', 'I'],
    ['EGLL 211120Z 24004KT 9999 NSC 03/03 Q1024', 'V'],
    ['LSZS 211120Z AUTO 24004KT 9999 FEW/// 03/03 Q1024', 'V'],
    ['EGLL 211120Z AUTO 24004KT 9999 VV/// 03/03 Q1024', 'U'],
    ['EGLL 211120Z AUTO 24004KT 9999 FEW010 OVC/// 03/03 Q1024', 'U'],
    ['EGLL 211120Z AUTO 24004KT 9999 VV002 OVC/// 03/03 Q1024', 'L'],
    ['EGLL 211120Z 24004KT 3000 BR 03/03 Q1024', 'I'],
  ])('%s is %s', (text, flyingConditions) => {
    expect(decodeMetar(text)).toMatchObject({ icao: text.slice(0, 4), flyingConditions });
  });

  test('a wind that was not measured is not calm', () => {
    // Compared with toEqual, because toMatchObject would let an added speed or calm pass.
    expect(decodeGroups('/////KT 9999').wind).toEqual({ dir: 0, speedMPS: 0 });
  });
});

// A direction of -1 means variable or not reported. A varying wind takes the middle of its sector,
// counted clockwise: 330V050 is 80° wide, so 330 + 40 = 370, which is 10. For 010V210 the middle
// is 110, not the reported 100.
test.each([
  ['12020KT', { dir: 120, speedKt: 20 }],
  ['09010MPS', { dir: 90, speedKt: 19 }],
  ['VRB03KT', { dir: -1, speedKt: 3 }],
  ['///12KT', { dir: -1, speedKt: 12 }],
  ['00000KT', { dir: 0, speedKt: 0 }],
  ['36008KT 330V050', { dir: 10, speedKt: 8 }],
  ['10008KT 010V210', { dir: 110, speedKt: 8 }],
])('the wind %s in knots', (groups, wind) => {
  expect(windInKnots(decodeGroups(groups).wind)).toEqual(wind);
});

test('pieces of a TAF tell local times', () => {
  const translate = (text: string, tzOffset: number) =>
    decodeMetar(text, { isTAF: true, tzOffset }).translated;
  expect(translate('PROB30 TEMPO 2112/2118 TSRA', 0)).toBe(
    'With 30% probability, temporarily from Monday 12:00 till 18:00: Thunderstorm rain.',
  );
  // The offset can carry a time into the next day: 19:00Z on Monday plus 5.5 hours is 0:30 on
  // Tuesday.
  expect(translate('BECMG 2117/2119 TNM02/2204Z', 5.5)).toBe(
    'Becoming from Monday 22:30 till Tuesday 0:30: Minimum temperature -2°C at Tuesday 9:30.',
  );
});

test('days beyond the turn of the month lie in the neighbouring one', () => {
  vi.setSystemTime(Date.UTC(2025, 7, 1, 2));
  expect(zuluToTimestamp('312300')).toBe(Date.UTC(2025, 6, 31, 23));
  // Hour 24 of the 1st, a Friday, is midnight at the start of Saturday.
  expect(formatValidityPeriod('3122/0124', 0)).toBe('Thursday 22:00 till Saturday 0:00');
  vi.setSystemTime(Date.UTC(2025, 11, 31, 23, 59));
  expect(decodeMetar('LKPR 010000Z').issued).toBe(Date.UTC(2026, 0, 1));
  vi.setSystemTime(Date.UTC(2025, 6, 20, 23, 57));
  // Three minutes ahead is still taken as this month, but the 22nd would be a day ahead and so
  // goes back to June.
  expect(['210000Z', '202350Z', '220000Z'].map((time) => decodeMetar(`LKPR ${time}`).issued)).toEqual([
    Date.UTC(2025, 6, 21),
    Date.UTC(2025, 6, 20, 23, 50),
    Date.UTC(2025, 5, 22),
  ]);
  // A device's clock may be slow.
  vi.setSystemTime(Date.UTC(2025, 6, 14, 23, 20));
  expect(decodeMetar('LKPR 150020Z').issued).toBe(Date.UTC(2025, 6, 15, 0, 20));
  // An airport that has fallen silent keeps its last report.
  vi.setSystemTime(Date.UTC(2025, 6, 30, 12));
  expect(decodeMetar('LKPR 051130Z').issued).toBe(Date.UTC(2025, 6, 5, 11, 30));
  vi.setSystemTime(Date.UTC(2025, 6, 1, 23, 30));
  // June has no 31st, so the search goes back to May.
  expect(decodeMetar('LKPR 312300Z').issued).toBe(Date.UTC(2025, 4, 31, 23));
  vi.setSystemTime(Date.UTC(2025, 5, 15));
  // Again 31 May, as June lacks that day, whereas 3022 below is 30 June. Both periods end on the
  // 1st of the month after their start.
  expect(formatValidityPeriod('3122/0106', 0)).toBe('Saturday 22:00 till Sunday 6:00');
  expect(formatValidityPeriod('3022/0106', 0)).toBe('Monday 22:00 till Tuesday 6:00');
  expect(() => zuluToTimestamp('123')).toThrow('Invalid Zulu time format: 123');
});

test('a trend that cannot be put into words leaves the raw text and the observed values', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const text = 'LKPR 211130Z 0800 FG FM211200 9999';
  // The groups before the trend are already in the record when the trend fails, so 0800, about
  // half a mile, still gives L.
  expect(decodeMetar(text)).toMatchObject({
    translated: text,
    flyingConditions: 'L',
    error: expect.stringContaining('Parsing error'),
  });
  log.mockRestore();
});

test('no text makes it throw, hang or talk nonsense', () => {
  // The names constructor and __proto__ would find inherited members in a phrase table that is
  // looked up carelessly.
  const pieces = `TEMPO BECMG FM1200 R24/ / // 9999 1 1/2 SM KT VRB 240 G V BKN VV 000 CB RMK = + TS WS Q M
    constructor __proto__ 2112/2118 TX CLRD`.split(/\s+/);
  let seed = 1;
  // A generator with a fixed seed, so each run builds the same texts and a failure can be
  // repeated. The product stays below 2^53 and is therefore exact.
  const pick = (count: number) => (seed = (seed * 48271) % 2147483647) % count;
  const texts = Array.from({ length: 3000 }, () =>
    Array.from({ length: 12 }, () => pieces[pick(pieces.length)] + (pick(2) ? ' ' : '')).join(''),
  );
  // Long repetitions would expose a pattern that backtracks heavily or a recursion for each trend.
  texts.push('', 'TEMPO FG '.repeat(20_000), `1${' '.repeat(100_000)}x`, '/'.repeat(100_000));
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Both modes are tried, because they select different rules.
  const paragraphs = texts.flatMap((text) =>
    [false, true].map((isTAF) => decodeMetar(text, { isTAF }).translated),
  );
  log.mockRestore();
  // None of the pieces contains these words, so a match comes from the decoder even where it falls
  // back to the raw text.
  expect(paragraphs.filter((words) => /undefined|NaN|function|object/.test(words))).toEqual([]);
});
