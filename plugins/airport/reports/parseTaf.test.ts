/*
 * Checks how `parseTaf` cuts a TAF into segments and change groups, which flight rules it gives
 * each of them, and how it tells their times. A TAF names only days of the month and UTC hours, so
 * the results depend on the clock. Each test therefore starts from a faked one, which some then
 * move to a date of their own.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createOffsetReader } from '../../shared/time/zone-offset/index';
import { parseTaf } from './parseTaf';

// A Monday.
beforeEach(() => void vi.useFakeTimers({ now: Date.UTC(2025, 6, 21, 11, 40) }));
afterEach(() => void vi.useRealTimers());

// With an offset of 2 hours, 2112 reads as Monday 14:00 and FM212200 as Tuesday 0:00. Line breaks
// and the closing "=" are dropped before the header is matched, and the text after RMK goes to
// `remarks`.
test('a TAF is cut into segments and change groups', () => {
  const text = `TAF AMD LKPR 211100Z 2112/2212 24010KT 9999 SCT030
    TEMPO 2114/2118 4000 SHRA BKN012
    FM212200 30005KT CAVOK RMK NXT FCST BY 211800Z=`;
  expect(parseTaf(text, 2)).toEqual({
    icao: 'LKPR',
    issued: Date.UTC(2025, 6, 21, 11),
    isAmended: true,
    raw: 'TAF AMD LKPR 211100Z 2112/2212',
    remarks: 'NXT FCST BY 211800Z',
    segments: [
      {
        translated: 'From Monday 14:00 till Tuesday 14:00:',
        raw: '24010KT 9999 SCT030',
        subSegments: [
          expect.objectContaining({ flyingConditions: 'V', raw: '24010KT 9999 SCT030' }),
          {
            flyingConditions: 'I',
            raw: 'TEMPO 2114/2118 4000 SHRA BKN012',
            translated:
              'Temporarily from Monday 16:00 till 20:00: Visibility 4000m. Shower rain. Clouds broken 1200ft.',
          },
        ],
      },
      {
        translated: 'From Tuesday 0:00:',
        raw: 'FM212200 30005KT CAVOK',
        subSegments: [expect.objectContaining({ flyingConditions: 'V', raw: '30005KT CAVOK' })],
      },
    ],
  });
});

// One letter for each piece, with a space between segments. BECMG carries over to later pieces,
// while TEMPO and INTER do not. PROB carries over only what is worse: after PROB40 with 1700 m, a
// wind change keeps 1700 and stays "I", but a possible SCT020CB does not lift the 800 ft of
// BKN008. A piece silent about the sky keeps the former ceiling, as "9999 NSW" does after VV001.
test.each([
  ['9999 FEW030 BECMG 2116/2118 0800 FG BECMG 2120/2122 27010KT', 'VLL'],
  ['9999 FEW030 TEMPO 2116/2118 0800 FG BECMG 2120/2122 27010KT', 'VLV'],
  ['9999 FEW030 PROB30 TEMPO 2118/2120 1000 TSRA BECMG 2120/2122 27010KT', 'VLV'],
  ['9999 FEW030 PROB40 2118/2120 1700 BR BECMG 2120/2122 27010KT', 'VII'],
  ['9999 BKN008 PROB30 2118/2120 SCT020CB BECMG 2120/2122 27010KT', 'IVI'],
  ['9999 BKN008 BECMG 2116/2118 CAVOK', 'IV'],
  ['9999 BKN008 BECMG 2116/2118 SCT020 TEMPO 2118/2120 RA', 'IVV'],
  ['0200 FG VV001 BECMG 2116/2118 9999 NSW BECMG 2118/2120 NSC', 'LLV'],
  ['9999 BKN008 TEMPO 2116/2118 VV///', 'II'],
  ['9999 FEW030 INTER 2116/2118 OVC000 FM212000 P6SM SKC', 'VL V'],
  ['9999 FEW030 TEMPO 2116/2118 OVC/// BECMG 2120/2122 27010KT', 'VUV'],
  ['9999 FEW030 BECMG 2116/2118 0200 FG VV/// BECMG 2118/2120 9999 BECMG 2120/2122 SCT030', 'VLUV'],
  ['24010KT BECMG 2116/2118 9999 BECMG 2118/2120 SCT020', 'UUV'],
  ['9999 VV/// BECMG 2116/2118 27010KT', 'UU'],
  ['CNL', 'U'],
])('%s has the flight rules %s', (body, rules) => {
  const { segments } = parseTaf(`TAF LKPR 211100Z 2112/2212 ${body}`, 0)!;
  const letters = segments.map(({ subSegments }) =>
    subSegments.map((piece) => piece.flyingConditions).join(''),
  );
  expect(letters.join(' ')).toBe(rules);
});

test('a TAF tells the time of clocks that change before it ends', () => {
  // Prague goes from UTC+1 to UTC+2 at 01:00 UTC on 30 March, within this validity: 2918 reads as
  // 19:00, but 3018 as 20:00.
  vi.setSystemTime(Date.UTC(2025, 2, 29, 18));
  const readOffset = createOffsetReader({ TZname: 'Europe/Prague', TZoffset: 1 });
  const taf = parseTaf('TAF LKPR 291700Z 2918/3018 CAVOK TEMPO 3000/3002 FG FM300600 CAVOK', readOffset)!;
  expect(taf.segments.map(({ translated }) => translated)).toEqual([
    'From Saturday 19:00 till Sunday 20:00:',
    'From Sunday 8:00:',
  ]);

  // The airport was opened before that night, and still tells its offset of then.
  const openedAt = Date.now();
  vi.setSystemTime(Date.UTC(2025, 2, 30, 6));
  expect(createOffsetReader({ TZname: 'Europe/Prague', TZoffset: 1 }, openedAt)(Date.now())).toBe(2);
  // The group spans the change itself: 00 UTC is 1:00, and 02 UTC is already 4:00.
  expect(taf.segments[0]!.subSegments[1]!.translated).toContain('from Sunday 1:00 till 4:00');
});

test("yesterday's TAF is not of the future on the first of a month", () => {
  // Day 31 read on 1 August has to fall in July. Hour 24 of day 01 is midnight at the start of
  // Saturday.
  vi.setSystemTime(Date.UTC(2025, 7, 1, 3));
  expect(parseTaf('TAF LKPR 312300Z 0100/0124 CAVOK', 0)).toMatchObject({
    issued: Date.UTC(2025, 6, 31, 23),
    segments: [{ translated: 'From Friday 0:00 till Saturday 0:00:' }],
  });
  vi.setSystemTime(Date.UTC(2025, 6, 30, 12));
  // On 30 July, day 05 means the 5th of July, 25 days back, and not the coming 5th of August.
  expect(parseTaf('TAF LKPR 050500Z 0506/0606 CAVOK', 0)?.issued).toBe(Date.UTC(2025, 6, 5, 5));
});
