import { trans, type TextKey } from '@kovraCore';

/** What each picture of the weather shows, by its number from 1 on. */
const pictures: readonly (readonly TextKey[])[] = [
  ['ALERT_CLOUDS_SKC'],
  ['ALERT_CLOUDS_FEW'],
  ['ALERT_CLOUDS_BKN'],
  ['ALERT_CLOUDS_OVC'],
  ['JUST_RAIN', 'ALERT_CLOUDS_FEW'],
  ['JUST_RAIN', 'ALERT_CLOUDS_BKN'],
  ['JUST_RAIN', 'ALERT_CLOUDS_OVC'],
  ['SNOW', 'ALERT_CLOUDS_FEW'],
  ['SNOW', 'ALERT_CLOUDS_BKN'],
  ['SNOW', 'ALERT_CLOUDS_OVC'],
  ['RA_SN', 'ALERT_CLOUDS_FEW'],
  ['RA_SN', 'ALERT_CLOUDS_BKN'],
  ['RA_SN', 'ALERT_CLOUDS_OVC'],
  ['THUNDER', 'JUST_RAIN'],
  ['THUNDER', 'SNOW'],
  ['THUNDER', 'RA_SN'],
  ['FOG'],
  ['JUST_RAIN', 'ALERT_CLOUDS_FEW'],
  ['JUST_RAIN', 'ALERT_CLOUDS_BKN'],
  ['JUST_RAIN', 'ALERT_CLOUDS_OVC'],
  ['THUNDER', 'JUST_RAIN', 'ALERT_CLOUDS_BKN'],
  ['FOG', 'ALERT_CLOUDS_SKC'],
];

/** The picture of the weather in words; none for a number that has no picture. */
export function describeIcon(icon: number): string {
  return (pictures[icon - 1] ?? []).map((key) => trans.t[key]).join(', ');
}
