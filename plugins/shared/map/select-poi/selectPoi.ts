import { rootScope, store } from '@kovraCore';

type Group = keyof typeof rootScope.poiGroups;

/** Shows a layer of places, or of a group the member that was shown last. */
export function selectPoi(ident: string): void {
  const groups = rootScope.poiGroups as Record<string, readonly string[]>;
  const remembered = store.get('subPois') as Partial<Record<Group, string>> | null;
  const group = Object.keys(groups).find((name) => name === ident || groups[name]?.includes(ident)) as
    Group | undefined;
  const members = group && groups[group];
  const poi =
    members && ident === group ? (members.find((name) => name === remembered?.[group]) ?? members[0]) : ident;
  if (group && poi !== remembered?.[group]) store.set('subPois', { ...remembered, [group]: poi } as never);
  // Those of a link are shown already, but for this run only.
  store.set('pois', poi as never, { forceChange: true });
}
