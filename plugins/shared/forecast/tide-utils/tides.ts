import { format, trans, utils } from '@kovraCore';

export type TideEntry = readonly [seconds: number, event: string, value: number];

const { t } = trans;

export const tideTypeLabels: Readonly<Record<string, string>> = {
  HT: t.TIDE_HIGH,
  LT: t.TIDE_LOW,
  ME: t.MAX_EBB,
  MF: t.MAX_FLOOD,
  NE: t.MIN_EBB,
  NF: t.MIN_FLOOD,
  SE: t.SLACK_EBB,
  SF: t.SLACK_FLOOD,
  FT: t.FLOOD_TIDE,
  ET: t.EBB_TIDE,
};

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
