export { computeFlyingConditions, type SkyAndVisibility } from './computeFlyingConditions';
export type { DecodedMetar, FlightRules, MetarWind } from './DecodedMetar';
export { decodeMetar, splitRemarks } from './decodeMetar';
export { windInKnots, type WindInKnots } from './windInKnots';
export { formatValidityPeriod, formatZuluWeekdayTime, type TzOffset, zuluToTimestamp } from './zuluTimes';
