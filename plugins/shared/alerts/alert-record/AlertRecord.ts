import type { LatLon, ProductIdent, rootScope, userAlertsEnums } from '@kovraCore';

type Direction = userAlertsEnums.Direction;

export interface Range {
  from: number;
  to: number;
}

export type PollenKey = keyof typeof rootScope.pollenProducts;

interface ConditionFields {
  aqi: { rangeAqi: Range };
  cloudiness: { cloudCoverage: userAlertsEnums.CloudCoverage[] };
  /** Within three days. */
  freshSnow: { rangeCentimeters: Range };
  pollen: { pollens: Partial<Record<PollenKey, { enabled: boolean }>> };
  /** Added up over `hours`. */
  rainfall: { rangeMillimeters: Range; hours: number };
  swell: { rangeSwellMeters: Range; directions: Direction[] };
  temperature: { rangeKelvin: Range };
  /** When the others must hold. Day 1 of `rangeDays` is the first of the forecast. */
  time: { days: userAlertsEnums.Weekday[]; hours: Range[]; minDurationHours: number; rangeDays: Range };
  wind: { rangeWindMetersPerSecond: Range; directions: Direction[] };
}

export type ConditionKind = userAlertsEnums.AlertConditionType;

export type AlertCondition<Kind extends ConditionKind = ConditionKind> = {
  [Each in Kind]: { type: Each } & ConditionFields[Each];
}[Kind];

export type LiveServiceKey = 'storms' | 'rain' | 'tc' | 'cap';

export type LiveServices = Partial<Record<LiveServiceKey, { enabled: boolean }>>;

/** A watch over one point: for conditions in the forecast, or for what live services see there. */
export type AlertRecord = LatLon & {
  id: string;
  type: 'forecast' | 'live';
  locationName?: string;
  /** The text of the notification. */
  description?: string;
  hasCustomDescription?: boolean;
  /** Higher ones stand first in the list. */
  priority?: number;
  suspended?: boolean;
  userInterest?: string;
  favToDeleteId?: string;
  /** Of forecast alerts. */
  conditions?: AlertCondition[];
  /** Of forecast alerts; null for the best one of the place. */
  model?: ProductIdent | null;
  /** Of live alerts. */
  services?: LiveServices;
};
