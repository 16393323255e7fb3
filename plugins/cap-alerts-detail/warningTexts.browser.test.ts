/*
 * Checks how warning records become a choice of language, paragraphs, times and words for
 * certainty, and that the card's text can be selected. Most records are built small, with just the
 * fields that a case needs. Store settings outlive a test: one leaves `zuluMode` on, so the later
 * tests about time turn it off before they start.
 */
import { store, trans } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, test } from 'vitest';
import type { CapAlertRecord } from '../shared/hazards/cap-utils/index';
import CapAlertCard from './CapAlertCard.svelte';
import { chooseLanguage, describeCertainty, describeTime, describeWarning } from './warningTexts';

/**
 * Each language's event is its own code, so a result shows which language it was taken from.
 */
const inLanguages = (...languages: string[]): CapAlertRecord => ({
  severity: 'M',
  languages,
  info: Object.fromEntries(languages.map((code) => [code, { event: code }])),
});

// The wanted language wins, then English, then the first one published.
test.each([
  ['de', ['fr', 'en'], 'en'],
  ['fr', ['en', 'fr'], 'fr'],
  ['de', ['fr', 'it'], 'fr'],
])('wanted %s, published in %s: %s', (wanted, languages, language) => {
  expect(chooseLanguage([inLanguages(...languages)], wanted)).toMatchObject({
    languages,
    language,
    list: [{}],
  });
});

test('a warning without languages is shown with what is known of it', () => {
  const bare = { severity: 'E', event: 'Flood', author: 'River office' };
  expect(chooseLanguage([bare], 'de').list).toEqual([bare]);
  // The French record goes, as an English one of the same severity is there. The one without
  // languages stays.
  expect(chooseLanguage([inLanguages('en'), inLanguages('fr'), bare], 'en').list).toEqual([
    inLanguages('en'),
    bare,
  ]);
  expect(describeWarning(bare, 'de')).toEqual({ event: 'Flood', sender: 'River office', paragraphs: [] });
});

// The Italian record has severity E, which no English one has, so it stays in the list and is told
// in Italian.
test('a danger of which only another language tells is not left out', () => {
  const flood = { ...inLanguages('it'), severity: 'E' };
  const { list } = chooseLanguage([inLanguages('en', 'it'), flood], 'en');
  expect(list.map((record) => describeWarning(record, 'en').event)).toEqual(['en', 'it']);
});

// Pins the limits: a headline of 10 characters and an instruction of 50 are dropped, while 11 and
// 51 stay. In a description line breaks become spaces and a starred name before three dots becomes
// a label, but the last star stays within its text.
test.each([
  [{ headline: 'x'.repeat(10), instruction: 'y'.repeat(50) }, []],
  [
    { headline: 'x'.repeat(11), instruction: 'y'.repeat(51) },
    [{ text: 'x'.repeat(11) }, { label: 'Instructions', text: 'y'.repeat(51) }],
  ],
  [
    { description: 'Gale\nahead. * WHAT...Gusts. *\nWind 2...Calm * not...this' },
    [
      { text: 'Gale ahead.' },
      { label: 'WHAT', text: 'Gusts.' },
      { label: 'Wind 2', text: 'Calm * not...this' },
    ],
  ],
])('the body of %j', (en, paragraphs) => {
  expect(describeWarning({ severity: 'M', info: { en } }, 'en').paragraphs).toEqual(paragraphs);
});

test('times are those of the area, or UTC', () => {
  // The two times disagree on purpose, Monday 06:00 UTC against Sunday 8 local, so the text shows
  // which was used. The local one needs its hour; without it UTC is told, and without either only
  // the day.
  const times = [Date.UTC(2026, 7, 3, 6), { weekday: 'SUN', day: 2, hour: '08' }] as const;
  store.set('hourFormat', '12h');
  expect(describeTime(...times)).toBe('Sunday 2, 8:00 AM');
  const withoutHour = { weekday: 'SUN', day: 2, hour: '' };
  expect(describeTime(times[0], withoutHour)).toBe('Monday 3, 06:00Z');
  expect(describeTime(undefined, withoutHour)).toBe('Sunday 2');
  store.set('zuluMode', true);
  expect(describeTime(...times)).toBe('Monday 3, 06:00Z');
});

// Minutes come from the moment in UTC: 17:27 is 23:12 in Kathmandu, 5:45 ahead. One second before
// the hour, 22:59:59 in Zurich, gives the 23:00 of the local hour. The unparsable time is NaN and
// leaves that hour alone.
test.each([
  ['Europe/Zurich', '21:59', '23:59'],
  ['Asia/Kathmandu', '17:27', '23:12'],
  // The service has rounded it.
  ['Europe/Zurich', '20:59:59', '23:00'],
  // No time at all.
  ['Europe/Zurich', '99:99', '23:00'],
])('in %s a warning until %s UTC ends at %s', (TZname, utc, text) => {
  store.set('zuluMode', false);
  store.set('hourFormat', '24h');
  const local = { weekday: 'SUN', day: 2, hour: '23' };
  expect(describeTime(Date.parse(`2026-08-02T${utc}Z`), local, { TZname })).toBe(`Sunday 2, ${text}`);
});

// India is 5:30 ahead of UTC, but without a moment there are no minutes to derive, so it is 5:00
// and not 5:30.
test('a warning that tells only the hour of its end has no minutes', () => {
  store.set('zuluMode', false);
  store.set('hourFormat', '24h');
  const local = { weekday: 'SUN', day: 2, hour: '05' };
  expect(describeTime(undefined, local, { TZname: 'Asia/Kolkata' })).toBe('Sunday 2, 5:00');
});

test('the official text can be copied, as little else on the screen', async () => {
  // With selection off for the whole body, the value 'text' can only come from the card's own
  // styles. It is reset at the end, as the body is shared with later tests.
  document.body.style.userSelect = 'none';
  const cap = { severity: 'E', event: 'Flood' } as const;
  const card = mount(CapAlertCard, { target: document.body, props: { cap, lang: 'en', alertCount: 1 } });
  expect(getComputedStyle(document.querySelector('h2')!).userSelect).toBe('text');
  await unmount(card);
  document.body.style.userSelect = '';
});

test("the standard's words for the certainty are told in the user's language", async () => {
  store.set('lang', 'de');
  // The words must be loaded for the new language before any is asked for. A word outside the
  // standard's list comes back as it was.
  await trans.init();
  const words = ['Observed', 'Likely', 'Possible', 'Unlikely', 'Unknown', 'Rather certain'];
  expect(words.map(describeCertainty)).toEqual([
    'Beobachtet',
    'Wahrscheinlich',
    'Möglich',
    'Unwahrscheinlich',
    'Unbekannt',
    'Rather certain',
  ]);
});
