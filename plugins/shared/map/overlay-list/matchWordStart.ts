import { utils } from '@kovraCore';

/** Scripts that write words without blanks between them: there, a match may begin anywhere. */
const scriptsWithoutSpaces = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]/u;

/** Says where a long word may be broken. */
const softHyphen = /\u00ad/g;

/** A test whether a name has a word that begins with the query, in any script, whatever its case and accents. */
export function matchWordStart(query: string): (name: string) => boolean {
  const wanted = utils.removeDiacritics(query.trim());
  const wordStart = scriptsWithoutSpaces.test(wanted) ? '' : '(?:^|[^\\p{L}\\p{N}_])';
  // `escapeRegExp` escapes no character that the Unicode mode would refuse.
  const pattern = new RegExp(wordStart + utils.escapeRegExp(wanted), 'iu');
  return (name) => pattern.test(utils.removeDiacritics(name).replace(softHyphen, ''));
}
