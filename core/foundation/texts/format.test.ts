/*
 * Pins the formatters' output as exact strings. Tables cover the simple formatters and the age
 * texts, then come countdowns and the settings for clock and direction. Inputs taken from the real
 * clock carry some slack. The last test writes to the shared store, and the expected words are the
 * English core texts.
 */
import { describe, expect, test } from 'vitest';
import * as format from './format';
import { store } from '../settings/store';

const minute = 60_000;
const hour = 60 * minute;

describe('format', () => {
  // 22.5 is where NE begins: (22.5 + 22.5) / 45 gives index 1. 400 gives 9, past the end of the
  // compass keys, hence the dash. An offset of -0.001 hours rounds to 0 minutes and so loses its
  // minus.
  test.each<[string, string]>([
    [format.thousands(1234567), '1,234,567'],
    [format.thousands(-1234), '-1,234'],
    [format.thousands(1234.5678), '1,234.5678'],
    [format.thousands(null), ''],
    [format.m2feetFormatted(1000), '3,281'],
    [format.m2feetFormatted(1000, true), '3,300'],
    [format.utcOffsetStr(2), '+02:00'],
    [format.utcOffsetStr(5.5), '+05:30'],
    [format.utcOffsetStr(-3.5), '-03:30'],
    [format.utcOffsetStr(-0.001), '+00:00'],
    [format.stringDir(350), 'N'],
    [format.stringDir(22.5), 'NE'],
    [format.stringDir(270), 'W'],
    [format.stringDir(400), '-'],
    [format.stringDir(NaN), '-'],
    [format.stringDir(null), '-'],
    [format.DD2DMS(50.0833, 14.4167), `N50°4'59", E14°25'0"`],
    [format.DD2DMS(-14.1, -0.25), `S14°6'0", W0°15'0"`],
    [format.hourMinuteUTC(Date.UTC(2026, 0, 1, 7, 5)), '07:05Z'],
    [format.seoUrlString('SO₂ and O₃, Europe'), 'SO2-and-O3-Europe'],
    [format.seoString('a//b'), 'a-b'],
    [format.formatElapsedMs(90 * minute), '1h 30m'],
    [format.formatElapsedMs(2 * hour), '2h'],
    [format.formatElapsedMs(40_000), '1m'],
  ])('%s', (actual, expected) => expect(actual).toBe(expected));

  // The `ts` row is built before its test runs: 10 seconds short of 5 hours is about -299.8
  // minutes, floored to -300, and stays so for nearly 50 seconds.
  test.each<[format.HowOldOptions, string]>([
    [{ diffMin: 0, translate: true }, 'Now'],
    [{ diffMin: 125, translate: true }, '2h 5m ago'],
    [{ diffMin: -30, translate: true }, 'in 30m'],
    [{ diffMin: -30, translate: true, useFuture: false }, 'Now'],
    [{ diffMin: 3000, useAgo: true }, '2d ago'],
    [{ ts: Date.now() + 5 * hour - 10_000, useAgo: true }, 'in 5h 0m'],
    [{ ux: Date.now() / 1000 - 90 }, '1m'],
    [{ translate: true }, ''],
    [{ ts: NaN, translate: true }, ''],
  ])('tells the age of %o', (options, expected) => expect(format.howOld(options)).toBe(expected));

  test('counts down to a time', () => {
    // The extra 500 ms keep the floored units from dropping by one while the call runs.
    const nearly = (ms: number) => Date.now() + ms + 500;
    expect(format.countdown(nearly(30_000))).toBe('1m');
    expect(format.countdown(nearly(30_000), { showSeconds: true })).toBe('30s');
    expect(format.countdown(nearly(26 * hour))).toBe('1 days 2h 0m');
  });

  test("follows the user's clock and direction style", () => {
    // The style is chosen when the formatter is asked for, so this one keeps the 24-hour clock
    // after the switch below.
    const earlier = format.getHoursFunction();
    store.set('hourFormat', '12h');
    const usTime = format.getHoursFunction();
    expect([usTime(0), usTime(12, 5), usTime(13, 5)]).toEqual(['12 AM', '12:05 PM', '1:05 PM']);
    expect([earlier(9), earlier(13, 5)]).toEqual(['9:00', '13:05']);
    expect(format.getDirFunction()(90)).toBe('E');
    store.set('numDirection', true);
    expect(format.getDirFunction()(90)).toBe('90°');
  });
});
