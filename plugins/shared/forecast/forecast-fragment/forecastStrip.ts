import { utils } from '@kovraCore';
import { additionalColors } from '../../map/additional-colors/index';
import { capSeverityColors, getCapSeverityRank } from '../../hazards/cap-utils/index';
import {
  readNumber,
  tableScale,
  trimSummaryToDays,
  type BlockColumns,
  type ForecastDay,
  type PointForecastFragment,
} from '../create-weather-rendering-data/index';
import { glyphs } from '../../ui/glyph/index';

/** A weather warning as far as strips show it. */
export interface StripWarning {
  severity: string;
  start: number;
  end: number;
}

/** Where the strip's moments lie; owners place their own marks with it. */
export interface RenderedStrip {
  ts: number[];
  minIndex: number;
  maxIndex: number;
  /** From a time to px of the strip. */
  x: utils.Scale;
  width: number;
}

export interface StripDay extends ForecastDay {
  dayWidth: number;
  left: number;
  iconWidth: number;
  compact: boolean;
  displayMinTemp: boolean;
  keepRightBorder: boolean;
}

export interface StripOptions {
  width: number;
  maxDays: number;
  iconSize: number;
  displayRain: boolean;
  markWidth: number;
  triggeredTimestamps?: readonly number[];
  triggeredTimestampsColor: string;
  capAlerts?: readonly StripWarning[] | null;
}

export interface ForecastStrip extends RenderedStrip {
  days: StripDay[];
  wholeDayPx: number;
  /** Text grows with that of the device as far as the days have room. */
  textScale: number;
  /** First time that shows. */
  minTs: number;
  windGradient: string;
  /** Nothing when there is nothing to warn of. */
  warningsGradient: string | undefined;
  /** The steps at which an alert of the user fires, if any of them shows. */
  triggeredGradient: string | undefined;
  marks: { x: number; icon: string }[];
}

/** Below this width of a day there is no room for marks. */
const narrowDayPx = 20;
/** What the names and temperatures of days need at the usual text size. */
const narrowestTextPx = 30;

/** By how much large text makes a strip higher: it has two lines, of 13 px each at the usual size. */
export const textGrowthPx = Math.round(2 * 13 * (tableScale - 1));

/** A first day that has begun is as wide as what is left of it. */
export function dayColumnWidth(
  x: Pick<utils.Scale, 'get'>,
  days: readonly Pick<ForecastDay, 'timestamp'>[],
  minTs: number,
  index: number,
): number {
  const { timestamp } = days[0]!;
  const nextDay = timestamp + utils.tsDay;
  if (index > 0) return x.get(nextDay) - x.get(timestamp);
  return x.get(days[1]?.timestamp ?? nextDay) - x.get(minTs);
}

/** Whether any of the times is nearer to this step than to those beside it. */
export function isNearestToAny(ts: readonly number[], index: number, times: readonly number[]): boolean {
  const step = ts[index]!;
  const [from, to] = [ts[index - 1], ts[index + 1]].map((neighbour = step) => (step + neighbour) / 2);
  return times.some((time) => time === step || (time >= from! && time < to!));
}

const toGradient = (stops: readonly string[]) => `linear-gradient(to right,${stops.join(',')})`;

/** A warning that comes and goes between two steps counts for the nearer one. */
function fitToSteps(warning: StripWarning, ts: readonly number[]): StripWarning {
  const { start, end } = warning;
  if (ts.some((time) => start <= time && time <= end)) return warning;
  const nearest = ts.find((_, index) => isNearestToAny(ts, index, [(start + end) / 2]));
  return nearest === undefined ? warning : { ...warning, start: nearest, end: nearest };
}

/** The colour of the gravest warning at each time. */
export function capAlertsGradient(
  alerts: readonly StripWarning[],
  x: Pick<utils.Scale, 'get'>,
  ts: readonly number[],
  ground: 'map' | 'detail' = 'map',
): string {
  const gravestFirst = alerts
    .map((alert) => fitToSteps(alert, ts))
    .sort((a, b) => getCapSeverityRank(b.severity) - getCapSeverityRank(a.severity));
  const stops = ts.map((time) => {
    const alert = gravestFirst.find(({ start, end }) => start <= time && time <= end);
    return `${alert ? capSeverityColors(alert.severity)[ground] : 'transparent'} ${x.get(time)}px`;
  });
  return toGradient(stops);
}

function findMark(data: BlockColumns, index: number): string | undefined {
  const amount = readNumber(data.precipAmount, index) ?? 0;
  if (readNumber(data.precipSnowAmount, index)) return amount > 0.1 ? glyphs.snow : undefined;
  return amount > 0.5 ? glyphs.rain : undefined;
}

/** Lays the strip out; nothing without days. */
export function createForecastStrip(
  { data, summary }: PointForecastFragment,
  options: StripOptions,
): ForecastStrip | undefined {
  if (!summary?.length) return undefined;
  const { width, maxDays, iconSize, capAlerts, triggeredTimestamps } = options;
  const { ts } = data;
  const { minIndex, maxIndex, minTs, maxTs, trimmedSummary } = trimSummaryToDays({ data, summary }, maxDays);
  const x = utils.scaleLinear({ domain: [minTs, maxTs], range: [0, width] });
  const widths = trimmedSummary.map((_, i) => dayColumnWidth(x, trimmedSummary, minTs, i));
  const wholeDayPx = Math.max(...widths);
  const textScale = utils.clamp(wholeDayPx / narrowestTextPx, 1, tableScale);
  const days = trimmedSummary.map((day, i): StripDay => {
    const dayWidth = widths[i]!;
    return {
      ...day,
      dayWidth,
      left: Math.max(x.get(day.timestamp), 0),
      iconWidth: dayWidth < 30 ? 15 : dayWidth < 50 ? 20 : iconSize,
      compact: dayWidth < 50,
      displayMinTemp: dayWidth >= 60 * textScale,
      keepRightBorder: i === 0 && dayWidth < 50 && (widths[1] ?? 0) >= 50,
    };
  });

  const isNarrow = width / days.length < narrowDayPx;
  const wind: string[] = [];
  const triggered: string[] = [];
  const marks: ForecastStrip['marks'] = [];
  for (let i = minIndex; i <= Math.min(maxIndex, ts.length - 1); i++) {
    const left = x.get(ts[i]!);
    if (Number.isNaN(left)) continue;
    wind.push(`${additionalColors.windDetail.color(readNumber(data.wind, i) ?? NaN)} ${left}px`);
    const icon = options.displayRain && !isNarrow ? findMark(data, i) : undefined;
    // Of hourly columns only some have room.
    if (icon && left - (marks.at(-1)?.x ?? -Infinity) >= options.markWidth) marks.push({ x: left, icon });
    if (triggeredTimestamps && isNearestToAny(ts, i, triggeredTimestamps)) {
      const [from, to] = [ts[i - 1], ts[i + 1]].map((neighbour = ts[i]!) => (left + x.get(neighbour)) / 2);
      triggered.push(
        `transparent ${from}px`,
        `${options.triggeredTimestampsColor} ${from}px ${to}px`,
        `transparent ${to}px`,
      );
    }
  }
  const triggeredGradient = triggered.length ? toGradient(triggered) : undefined;
  return {
    ts,
    minIndex,
    maxIndex,
    minTs,
    x,
    width,
    days,
    wholeDayPx,
    textScale,
    windGradient: toGradient(wind),
    warningsGradient: capAlerts?.length ? capAlertsGradient(capAlerts, x, ts) : triggeredGradient,
    triggeredGradient,
    marks,
  };
}
