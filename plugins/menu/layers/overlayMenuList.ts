import { rootScope, type OverlayIdent } from '@kovraCore';
import {
  completeOverlayList,
  favOverlays,
  overlayFilterGroups,
  overlayMenuItems,
  type OverlayMenuItem,
} from '../../shared/map/overlay-list/index';

export const columnCount = rootScope.isMobile ? 3 : 4;
export const foldedTileCount = 3 * columnCount;

export type OverlayCategory = keyof typeof overlayFilterGroups | 'all';

/** The layers of a category, pinned ones first. With a limit, at least all pinned ones in full rows. */
export function getMenuItems(
  category: OverlayCategory,
  limit?: number,
  columns = columnCount,
): OverlayMenuItem[] {
  let idents = completeOverlayList();
  if (category !== 'all') {
    const group: readonly OverlayIdent[] = overlayFilterGroups[category];
    idents = idents.filter((ident) => group.includes(ident));
  }
  if (limit !== undefined) {
    const pinned = favOverlays().length;
    idents = idents.slice(0, pinned < limit ? limit : Math.ceil(pinned / columns) * columns);
  }
  return overlayMenuItems(idents);
}
