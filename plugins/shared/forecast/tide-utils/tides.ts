import { format, trans, utils } from '@kovraCore';

export type TideEntry = readonly [seconds: number, event: string, value: number];

const eventNames = {
  HT: 'TIDE_HIGH',
  LT: 'TIDE_LOW',
  ME: 'MAX_EBB',
  MF: 'MAX_FLOOD',
  NE: 'MIN_EBB',
  NF: 'MIN_FLOOD',
  SE: 'SLACK_EBB',
  SF: 'SLACK_FLOOD',
  FT: 'FLOOD_TIDE',
  ET: 'EBB_TIDE',
} as const;

/** Nothing for an event that has no name. */
export const getTideEventName = (event: string): string | undefined =>
  trans.t[eventNames[event as keyof typeof eventNames]];

/** The entry since which the tide runs at that time, or -1. */
export const findCurrentTideIndex = (entries: readonly TideEntry[], seconds: number): number =>
  entries.findIndex(([start], index) => start <= seconds && seconds < (entries[index + 1]?.[0] ?? -Infinity));

export function formatTideTime(ts: number, offsetHours: number, formatHours: format.HourFormatter): string {
  const { h, m } = utils.toLocalTime(ts, offsetHours);
  return formatHours(h, m);
}

/** Heights come in metres, currents in knots. */
export const formatTideValue = (value: number, isHeight: boolean): string =>
  isHeight ? `${format.m2feetFormatted(value)}ft, ${value}m` : `${value}kt`;
