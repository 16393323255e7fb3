import type { DecodedMetar, FlightRules } from './DecodedMetar';

export const metresPerMile = 1609;

export type SkyAndVisibility = Pick<
  DecodedMetar,
  'visibility' | 'lowestClouds' | 'verticalVisibility' | 'isVerticalVisibilityUnknown' | 'rvr'
>;

/** What is not given sets no limit. A value on a limit belongs to the better class. */
export function computeFlyingConditions(report: SkyAndVisibility): Exclude<FlightRules, 'U'> {
  const { visibility, lowestClouds, rvr } = report;
  const verticalVisibility = report.isVerticalVisibilityUnknown ? undefined : report.verticalVisibility;
  const ceiling = Math.min(lowestClouds ?? Infinity, verticalVisibility ?? Infinity);
  const metres = visibility ?? (rvr?.length ? rvr.reduce((most, range) => Math.max(most, range)) : Infinity);
  const miles = metres / metresPerMile;
  if (miles < 1 || ceiling < 500) return 'L';
  if (miles < 3 || ceiling < 1000) return 'I';
  return miles < 5 || ceiling < 3000 ? 'M' : 'V';
}
