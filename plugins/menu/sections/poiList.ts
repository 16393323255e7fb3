import { rootScope, type PoiIdent } from '@kovraCore';

const baseOrder: readonly PoiIdent[] = [
  'favs',
  'cities',
  'stations',
  'metars',
  'cams',
  'pgspots',
  'kitespots',
  'surfspots',
  'tide',
  'firespots',
  'airq',
  'radiosonde',
];

export const pinnedPoisKey = rootScope.isMobileOrTablet ? 'favPoisMobile' : 'favPois';

const groups = rootScope.poiGroups as Partial<Record<PoiIdent, readonly PoiIdent[]>>;

export const getMembers = (ident: PoiIdent): readonly PoiIdent[] => groups[ident] ?? [];

const members = Object.values(groups).flat();

/** On phones a group can't be pinned, on desktops only the group can. */
export const isPinnable = (ident: PoiIdent): boolean =>
  rootScope.isMobileOrTablet ? getMembers(ident).length === 0 : !members.includes(ident);

/** The empty map, then the pinned layers, then the others. */
export function orderPois(pinned: readonly PoiIdent[]): PoiIdent[] {
  const isPinned = (ident: PoiIdent) => pinned.includes(ident);
  return ['empty', ...baseOrder.filter(isPinned), ...baseOrder.filter((ident) => !isPinned(ident))];
}

export function togglePinnedPoi(pinned: readonly PoiIdent[], ident: PoiIdent): PoiIdent[] {
  if (pinned.includes(ident)) return pinned.filter((other) => other !== ident);
  const next = [ident, ...pinned];
  return rootScope.isMobileOrTablet ? next : next.slice(0, rootScope.maxFavPoisDesktop);
}
