import { overlays, rootScope, store, trans, type OverlayIdent } from '@kovraCore';
import { defaultOverlayOrder } from './overlayGroups';

export interface OverlayMenuItem {
  ident: OverlayIdent;
  icon: string;
  name: string;
  /** Empty until the texts of the descriptions are loaded. */
  description: string;
  onClick: () => void;
  promoBadge?: string;
  promoBadgeColor?: string;
  thumbnail: string;
}

export function overlayMenuItem(ident: OverlayIdent): OverlayMenuItem | undefined {
  const overlay = overlays[ident];
  if (!overlay) return undefined;
  return {
    ident,
    icon: overlay.menuIcon ?? overlay.icon ?? '',
    name: overlay.getMenuName(),
    description: (trans.t as Record<string, string | undefined>)[ident] ?? '',
    onClick: () => overlay.onClick(),
    promoBadge: overlay.promoBadge === 'NEW' ? trans.t.NEW : overlay.promoBadge,
    promoBadgeColor: overlay.promoBadgeColor,
    thumbnail: overlay.getMenuImagePath(),
  };
}

export function overlayMenuItems(idents: readonly OverlayIdent[]): OverlayMenuItem[] {
  return idents.map(overlayMenuItem).filter((item) => item !== undefined);
}

const menuOverlays = rootScope.overlays.filter((ident) => {
  const overlay = overlays[ident];
  return overlay?.icon && overlay.trans && !overlay.partOf;
});

const menuOrder = [...new Set([...defaultOverlayOrder, ...menuOverlays])];

/** Every overlay that stands in a menu, the most used first, in the language of now. */
export function allOverlayMenuItems(): OverlayMenuItem[] {
  return overlayMenuItems(menuOrder);
}

/** The user's own choice for the menu. */
export function favOverlays(): OverlayIdent[] {
  return store.get(rootScope.isMobileOrTablet ? 'favOverlaysMobile' : 'favOverlaysDesktop') as OverlayIdent[];
}

export function sortedFavOverlays(): OverlayIdent[] {
  const favourites = [...favOverlays()];
  if (rootScope.isMobileOrTablet) favourites.sort((a, b) => menuOrder.indexOf(a) - menuOrder.indexOf(b));
  return favourites;
}

/** The user's favourites, then all others, each once. */
export function completeOverlayList(): OverlayIdent[] {
  return [...new Set([...sortedFavOverlays(), ...menuOrder])];
}
