import type { LatLng, LatLngForm } from '../geometry/LatLng';

/** Positions as callers write them: one line, or lists of lines, of rings, of polygons. */
export type LatLngsForm = readonly (LatLngForm | LatLngsForm)[];

/** Positions as shapes keep them. */
export type LatLngs = LatLng[] | LatLng[][] | LatLng[][][];

/** Whether the list holds positions, and not lists of them. A list that begins with an empty one is not flat. */
export function isLatLngArrayFlat(list: LatLngsForm): list is readonly LatLngForm[] {
  const first: unknown = list[0];
  return !Array.isArray(first) || (first[0] != null && typeof first[0] !== 'object');
}

/** Whether the list's first element is flat, as for the rings of one polygon. */
export function isLatLngArraySinglyNested(list: LatLngsForm): boolean {
  return !list.length || isLatLngArrayFlat(list[0] as LatLngsForm);
}

/** The first flat list on the way down the first elements. */
export function findFirstFlatList(list: LatLngsForm): readonly LatLngForm[] {
  let found = list;
  while (!isLatLngArrayFlat(found)) found = found[0] as LatLngsForm;
  return found;
}
