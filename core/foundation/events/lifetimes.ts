import { tsHour, tsMinute } from '../utils';

/**
 * For how long each kind of data counts as new, in ms. Whatever shows one asks for it again once it is older: at each
 * return of the user or the line, and while it is in sight. What can't be renewed then says that it is old.
 */
export const lifetimes = {
  /** Whatever has no line of its own. */
  answer: 10 * tsMinute,
  /** METARs, stations, sensors and buoys. */
  observation: 10 * tsMinute,
  /** Reports of the station that is open: at each look, which is one a minute. */
  openStation: 0,
  taf: 10 * tsMinute,
  notams: 10 * tsMinute,
  /** Its day and its clock. */
  airport: tsHour,
  airspaces: tsHour,
  warnings: 10 * tsMinute,
  /** What the radar sees coming within the hour. */
  liveAlerts: 10 * tsMinute,
  /** The map of all warnings asks at each look, which is once a minute. */
  warningsMap: tsMinute / 2,
  avalancheBulletin: 30 * tsMinute,
  storms: 10 * tsMinute,
  /** How often newer runs of the forecast models are looked for. */
  modelRun: 30 * tsMinute,
  /** Forecasts of models whose runs nobody announces. */
  unannouncedRun: tsHour,
  webcam: 10 * tsMinute,
  news: tsHour,
  /** Balloons rise once or twice a day. */
  ascent: tsHour,
  /** The weather of the start screen. */
  greeting: tsHour,
  /** Favourites, alerts and dashboards, which others may change. */
  account: 10 * tsMinute,
} as const;

export type DataKind = keyof typeof lifetimes;
