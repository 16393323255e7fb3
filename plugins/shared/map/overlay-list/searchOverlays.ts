import { utils } from '@kovraCore';
import { allOverlayMenuItems, type OverlayMenuItem } from './overlayMenuItems';

/** Scripts that write words without blanks between them: there, a match may begin anywhere. */
const scriptsWithoutSpaces = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]/u;

/** Says where a long word may be broken. */
const softHyphen = /\u00ad/g;

/** Overlays whose name, or else description or ident, has a word that begins with the query; the best first. */
export function searchOverlays(query: string, includeDescriptions = true): OverlayMenuItem[] {
  const wanted = utils.removeDiacritics(query.trim());
  const wordStart = scriptsWithoutSpaces.test(wanted) ? '' : '(?<![\\p{L}\\p{N}_])';
  // `escapeRegExp` escapes no character that the Unicode mode would refuse.
  const pattern = new RegExp(wordStart + utils.escapeRegExp(wanted), 'iu');

  return allOverlayMenuItems()
    .map((item) => {
      const name = utils.removeDiacritics(item.name).replace(softHyphen, '');
      const nameScore = pattern.test(name) ? 4 + wanted.length / name.length : 0;
      const isDescribed = includeDescriptions && pattern.test(`${item.description} ${item.ident}`);
      return { item, score: nameScore + (isDescribed ? 1 : 0) };
    })
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score)
    .map(({ item }) => item);
}
