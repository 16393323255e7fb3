import { matchWordStart } from './matchWordStart';
import { allOverlayMenuItems, type OverlayMenuItem } from './overlayMenuItems';

/** Overlays whose name, or else description or ident, has a word that begins with the query; the best first. */
export function searchOverlays(query: string, includeDescriptions = true): OverlayMenuItem[] {
  const matches = matchWordStart(query);

  return allOverlayMenuItems()
    .map((item) => {
      const nameScore = matches(item.name) ? 4 + query.trim().length / item.name.length : 0;
      const isDescribed = includeDescriptions && matches(`${item.description} ${item.ident}`);
      return { item, score: nameScore + (isDescribed ? 1 : 0) };
    })
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score)
    .map(({ item }) => item);
}
