/*
 * Checks the translation tables of all supported languages against the English ones. The tables
 * are read from disk once, when the module loads, and the tests share them without changing them.
 * One test compares the list of groups, one looks for flaws in each language, one scans the app's
 * sources for labels, and one compares the languages in pairs. The last three gather their
 * findings in a list and expect it to be empty, so a failure prints every offending language and
 * key at once.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { supportedLanguages } from '../core/foundation/page/rootScope';
import { supportedLangFiles } from '../core/foundation/texts/trans';
import { findFlaws, flatten, isSentence } from './findFlaws';
import { groups, readTables } from './readTables';

/**
 * Read before any test runs, as the reference for the flaw check and for choosing which keys hold
 * sentences.
 */
const english = readTables('en');
/**
 * English is left out because it is the reference. The const assertion keeps each entry a
 * [language, tables] pair, which test.each later spreads into its two parameters.
 */
const translations = supportedLanguages
  .filter((language) => language !== 'en')
  .map((language) => [language, readTables(language)] as const);

/** Near relatives write some short sentences alike, letter for letter. */
const relatives = ['cs sk', 'da nb sv', 'ca es it pt', 'hr sl', 'bg ru sr uk', 'zh zh-TW'].map((row) =>
  row.split(' '),
);
/**
 * Share of the sentences that two related languages may have in common. With 200 sentences the
 * allowance is 0.12 * 200 = 24, so 24 equal ones pass and 25 fail.
 */
const largestSharedPart = 0.12;

// Both sides are sorted, so order does not matter, but a missing, extra or repeated group fails.
// The main table is added by hand because it is expected beside the supportedLangFiles entries.
// The shared groups array is sorted as a copy; the right side is a fresh array and may be sorted
// in place.
test('every group has its English table', () => {
  expect(groups.toSorted()).toEqual(['main', ...supportedLangFiles].sort());
});

// Runs once per language, with %s filled by the language code, so a broken table is named in the
// test title and does not hide the results of the others.
test.each(translations)('%s is whole and well-formed', (language, tables) => {
  expect(findFlaws(language, tables, english)).toEqual([]);
});

// Finds the labels by searching the source text itself. The folder names are relative, so the test
// has to run from the directory that holds core and plugins.
test('a text before a value leaves the colon to the screen', () => {
  const sources = ['core', 'plugins'].flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' })
      .filter((path) => /\.(ts|svelte)$/.test(path))
      .map((path) => readFileSync(join(folder, path), 'utf8')),
  );
  // Picks the key out of calls such as writeLabel(t.WARNINGS_LANGUAGES), also when t is reached
  // through another object. The closing bracket must follow the key directly, so a call with a
  // second argument or a computed key is not found. The empty slot in the destructuring skips the
  // full match and keeps the captured key.
  const labels = sources.flatMap((source) =>
    [...source.matchAll(/writeLabel\([\w.]*\bt\.(\w+)\)/g)].map(([, key]) => key!),
  );
  // Guards against an empty pass: if the pattern or the folders stopped matching, labels would be
  // empty and the check below would succeed without testing anything. If this label leaves the
  // screens, put another one in use here.
  expect(labels).toContain('WARNINGS_LANGUAGES');
  // The tables of a language are flattened first, so that a key can be looked up without knowing
  // its group.
  const flaws = translations.flatMap(([language, tables]) => {
    const texts = flatten(tables);
    // Catches a final colon, full-width colon, en dash or em dash, even with spaces after it. A
    // text like "Keine Daten:" would be reported if its key were passed to writeLabel; a colon in
    // the middle of a text is fine.
    return labels.filter((key) => /[:：–—]\s*$/.test(texts[key]!)).map((key) => `${language} ${key}`);
  });
  expect(flaws).toEqual([]);
});

// Identical sentences in two unrelated languages suggest that one table was filled from the other.
test('no language has its sentences from another one', () => {
  // The English text decides which keys count as sentences, so the same keys are compared for
  // every pair. Returning an empty array from flatMap drops a key.
  const sentences = Object.entries(flatten(english)).flatMap(([key, text]) => (isSentence(text) ? key : []));
  // Flattened once per language, before the pairs are formed, to avoid repeating that work for
  // each pair.
  const all = translations.map(([language, tables]) => ({ language, texts: flatten(tables) }));
  // Slicing from index + 1 compares each pair once and no language with itself: three languages
  // give three pairs.
  const copies = all.flatMap((first, index) =>
    all.slice(index + 1).flatMap((second) => {
      // The comparison is exact, so a difference in one letter or in punctuation makes two
      // sentences distinct.
      const shared = sentences.filter((key) => first.texts[key] === second.texts[key]);
      // Both languages must stand in the same row. Croatian and Serbian, for example, are in
      // different rows here and get no allowance.
      const areRelated = relatives.some(
        (row) => row.includes(first.language) && row.includes(second.language),
      );
      // Unrelated languages may share nothing, so a single equal sentence is reported for them.
      const allowed = areRelated ? largestSharedPart * sentences.length : 0;
      // The message lists all shared keys, including those within the allowance, since the code
      // cannot tell which of them were copied.
      return shared.length > allowed ? `${first.language} and ${second.language}: ${shared.join(' ')}` : [];
    }),
  );
  expect(copies).toEqual([]);
});
