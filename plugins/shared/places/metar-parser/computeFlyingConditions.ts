import type { DecodedMetar, FlightRules } from './DecodedMetar';

export const metresPerMile = 1609;

export type SkyAndVisibility = Pick<
  DecodedMetar,
  | 'visibility'
  | 'rvr'
  | 'lowestClouds'
  | 'verticalVisibility'
  | 'isCeilingUnknown'
  | 'clouds'
  | 'skyCondition'
>;

/**
 * One value can prove bad weather, but good weather takes both: who tells nothing of the sky or of the visibility is
 * unknown. A value on a limit belongs to the better class.
 */
export function computeFlyingConditions(report: SkyAndVisibility): FlightRules {
  const { visibility, lowestClouds, verticalVisibility, rvr, isCeilingUnknown, clouds, skyCondition } =
    report;
  const ceiling = Math.min(lowestClouds ?? Infinity, verticalVisibility ?? Infinity);
  const metres = visibility ?? (rvr?.length ? rvr.reduce((most, range) => Math.max(most, range)) : Infinity);
  const miles = metres / metresPerMile;
  if (miles < 1 || ceiling < 500) return 'L';
  if (miles < 3 || ceiling < 1000) return 'I';
  if (miles < 5 || ceiling < 3000) return 'M';
  const tellsSky = !isCeilingUnknown && (clouds || skyCondition || ceiling < Infinity);
  return tellsSky && miles < Infinity ? 'V' : 'U';
}
