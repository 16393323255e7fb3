/*
 * Checks a language's texts against the English ones and returns each flaw as a line of text.
 * findFlaws walks the English groups, reports missing and surplus keys itself and hands the other
 * texts to findFlaw, which names the first flaw it meets. It then compares the texts of each scale
 * with one another. An empty list means that nothing was found.
 */
import type { Table, Tables } from './readTables';

/**
 * Languages not named here are held to Latin letters.
 */
const scripts: Record<string, string> = {
  ...{ ar: 'Arabic', fa: 'Arabic', he: 'Hebrew', el: 'Greek', hi: 'Devanagari', bn: 'Bengali' },
  ...{ bg: 'Cyrillic', ru: 'Cyrillic', sr: 'Cyrillic', uk: 'Cyrillic', ta: 'Tamil', th: 'Thai' },
  ...{ ja: 'Han Hiragana Katakana', ko: 'Hangul', zh: 'Han', 'zh-TW': 'Han' },
};

/** These become the titles of a dashboard's items. */
const titleKeys = /^DASHBOARDS_(COLOR_PALETTE|FAV|FAV_TITLE_\w+|EXT_PLUGIN|(DYNAMIC_)?UPLOAD)$/;
const longestTitle = 40;

/** Texts that stand side by side, and must be told apart. */
const scales = [
  /^AIRQ_RANGE_/,
  /^AVAL_/,
  /^CERTAINTY_/,
  /^DIRECTION_/,
  /^ICING_\w+2$/,
  /^TURBULENCE_\w+2$/,
  /^UV_(?!HIGHEST)/,
  /^INTERSUCHO_AWP_\d/,
  /^INTERSUCHO_FWI_\d/,
  /^INTERSUCHO_(40|100)$/,
  /^ALERT_CLOUDS_/,
  /^(MON|TUE|WED|THU|FRI|SAT|SUN)$/,
  /^(MON|TUE|WED|THU|FRI|SAT|SUN)2$/,
  /^SMON\d/,
  /^PICKER_(WARNINGS|FORECAST|DISTANCE|SOUNDING|SUN_MOON|WIND_TRAJECTORIES|SHARE|SETTINGS|ABOUT)$/,
];

/**
 * Catches {{num}}, {userName}, [word] and tags. Being global, it suits match and replace, but test
 * would carry its position over to the next call.
 */
const markOf = /\{\{?.*?\}?\}|\[\w+\]|<[^>]*>/g;

/**
 * Finds a tag holding only blanks or full stops, as in <b> </b>, or a named entity such as &amp;.
 */
const hollow = /<(\w+)[^>]*>[\s.]*<\/\1>|&\w+;/;

/** What a translation takes over as it stands: placeholders and tags, each as often. */
const readMarks = (text: string) => (text.match(markOf) ?? []).sort().join(' ');

/** Three words or more in small letters: no name, unit or abbreviation. */
export const isSentence = (english: string): boolean =>
  (
    english
      .replace(markOf, '')
      .replace(/https?:\S+/g, '')
      .match(/\b[a-z]{3,}\b/g) ?? []
  ).length >= 3;

/**
 * A key found in several groups keeps the text of the last one.
 */
export const flatten = (tables: Tables): Table => Object.assign({}, ...Object.values(tables)) as Table;

function findFlaw(key: string, text: string, english: string, language: string): string | undefined {
  // Builds the inside of a character class: for Japanese
  // \p{scx=Han}\p{scx=Hiragana}\p{scx=Katakana}.
  const own = (scripts[language] ?? 'Latin').replace(/\w+ ?/g, (name) => `\\p{scx=${name.trim()}}`);
  // Without its marks, so that the Latin letters of tags and placeholders don't count as words.
  const words = text.replace(markOf, '');
  if (!text.trim() || text !== text.trim() || /\n|\t| {2}/.test(text)) return 'is empty or has stray blanks';
  // The marks are sorted, so {{icao}} may move within the sentence but not vanish or double.
  if (readMarks(text) !== readMarks(english)) return `must have just these marks: ${readMarks(english)}`;
  if (hollow.test(text) && !hollow.test(english)) return 'has an empty tag or an entity';
  // A zero-width non-joiner is refused only at the end, since Persian needs it within words.
  if (/[\u200b\u202a-\u202e\u2066-\u2069\ufeff]|\u200c$/.test(text)) return 'has an invisible character';
  // Latin letters pass in every language, and μ too, so a unit such as μg is fine.
  if (new RegExp(`(?![${own}\\p{sc=Latin}\\p{sc=Common}μ])\\p{L}`, 'u').test(words))
    return 'has foreign letters';
  // A blank takes each mark's place, so two scripts parted by a tag don't count as one word.
  if (/\p{sc=Cyrillic}\p{sc=Latin}|\p{sc=Latin}\p{sc=Cyrillic}/u.test(text.replace(markOf, ' '))) {
    return 'mixes two scripts in a word';
  }
  if (language === 'he' && /\p{sc=Hebrew}"\p{sc=Hebrew}/u.test(words))
    return 'needs U+05F4 in its abbreviation';
  if (titleKeys.test(key) && text.length > longestTitle) return `is longer than ${longestTitle} characters`;
  // A full stop that ends a sentence passes, but one with a letter right after it reads as a web
  // address.
  if (english.includes('Kovra') && /Kovra\.\w/.test(text)) return 'gives the name a domain';
  // Short labels may equal the English: 'Helipads' is right in German too.
  if (!isSentence(english)) return undefined;
  return text === english || !new RegExp(`[${own}]`, 'u').test(words) ? 'is not translated' : undefined;
}

/** All that a script can tell to be wrong with a language, a line each. */
export function findFlaws(language: string, tables: Tables, english: Tables): string[] {
  const flaws: string[] = [];
  const texts = flatten(tables);
  for (const [group, source] of Object.entries(english)) {
    const table = tables[group] ?? {};
    // Keys of both tables, so that missing and surplus ones are both found.
    for (const key of new Set([...Object.keys(source), ...Object.keys(table)])) {
      const [text, original] = [table[key], source[key]];
      let flaw: string | undefined;
      if (text === undefined) flaw = 'is missing';
      else if (original === undefined) flaw = 'is not in the English table';
      else if (key.endsWith('_BROWSER_TITLE') && text !== texts[key]) flaw = 'differs between its groups';
      else flaw = findFlaw(key, text, original, language);
      if (flaw) flaws.push(`${group} ${key} ${flaw}`);
    }
  }
  for (const scale of scales) {
    const steps = Object.keys(texts).filter((key) => scale.test(key));
    // Names every step that shares its text with another, so the line shows the whole clash: "MON
    // and TUE must differ".
    const twins = steps.filter((key) => steps.some((other) => other !== key && texts[other] === texts[key]));
    if (twins.length) flaws.push(`${twins.join(' and ')} must differ`);
  }
  return flaws;
}
