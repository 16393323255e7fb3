/**
 * Names the fixed strings for alert states, conditions, directions, weekdays and cloud cover. Each
 * constant shares its name with a union type of its values, so Weekday.Monday is 'mon', and the
 * type takes 'mon' but not 'Monday'.
 */
export const AlertStatus = { Triggered: 'triggered', Normal: 'normal', Suspended: 'suspended' } as const;
export type AlertStatus = (typeof AlertStatus)[keyof typeof AlertStatus];

export const AlertConditionType = {
  Aqi: 'aqi',
  Cloudiness: 'cloudiness',
  FreshSnow: 'freshSnow',
  Pollen: 'pollen',
  Rainfall: 'rainfall',
  Swell: 'swell',
  Temperature: 'temperature',
  Time: 'time',
  Wind: 'wind',
} as const;
export type AlertConditionType = (typeof AlertConditionType)[keyof typeof AlertConditionType];

export const Direction = { N: 'N', NE: 'NE', E: 'E', SE: 'SE', S: 'S', SW: 'SW', W: 'W', NW: 'NW' } as const;
/**
 * Built from the keys, not the values, which comes to the same only while each key equals its
 * value.
 */
export type Direction = keyof typeof Direction;

export const Weekday = {
  Monday: 'mon',
  Tuesday: 'tue',
  Wednesday: 'wed',
  Thursday: 'thu',
  Friday: 'fri',
  Saturday: 'sat',
  Sunday: 'sun',
} as const;
export type Weekday = (typeof Weekday)[keyof typeof Weekday];

export const CloudCoverage = {
  SkyClear: 'SKC',
  Few: 'FEW',
  Scattered: 'SCT',
  Broken: 'BKN',
  Overcast: 'OVC',
} as const;
export type CloudCoverage = (typeof CloudCoverage)[keyof typeof CloudCoverage];
