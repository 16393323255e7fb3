import { Color, utils } from '@kovraCore';
import { readField } from '../model/forecastRecord';
import { getColumnX, type Chart } from './createChart';

const knotsPerMs = 1.94384;
const crossWindDegrees = 120;

/** By the angle between where the wind comes from and where the trip goes: red ahead, green behind. */
const directionColors = new Color({
  ident: 'direction',
  steps: 512,
  default: [
    [0, 'rgb(241,5,21)'],
    [20, 'rgb(232,133,58)'],
    [40, 'rgb(207,119,84)'],
    [120, 'rgb(98,98,98)'],
    [140, 'rgb(60,154,129)'],
    [180, 'rgb(4,164,114)'],
    [220, 'rgb(60,154,129)'],
    [240, 'rgb(98,98,98)'],
    [320, 'rgb(207,119,84)'],
    [340, 'rgb(232,133,58)'],
    [360, 'rgb(241,5,21)'],
  ],
});

/** How the chart shows what comes from a direction at a column: turned into the frame of the trip, or north up. */
export function orientSymbol({ forecast, dirCorrection }: Chart, column: number, direction: number) {
  if (dirCorrection === null) return { angle: direction, color: directionColors.color(crossWindDegrees) };
  const fromAhead = (direction - forecast!.bearings[column]! + 720) % 360;
  return { angle: (fromAhead + dirCorrection) % 360, color: directionColors.color(fromAhead) };
}

/** The wind of a pressure level at each column that has one: m/s, and the degrees from which it blows. */
export function readWinds(chart: Chart, level: number) {
  const northward = readField(chart.forecast!, `wind_v-${level}h`);
  return readField(chart.forecast!, `wind_u-${level}h`).flatMap((u, column) => {
    const v = northward[column] ?? null;
    if (u === null || v === null) return [];
    const direction = (Math.atan2(u, v) * 180) / Math.PI + 180;
    return [{ column, x: getColumnX(chart, column), speed: Math.hypot(u, v), direction }];
  });
}

function getHeadwindColor(knots: number): string {
  const end = knots < 0 ? [0, 160, 60] : [220, 30, 30];
  const channels = utils.lerpColor256([200, 200, 0], end, Math.min(Math.abs(knots) / 50, 1));
  // The plain yellow can't be read on white.
  return `rgb(${channels.map((channel) => Math.round(0.75 * channel)).join()})`;
}

/** The part of a level's wind that blows along the route, in knots, where it is worth naming. */
export function listHeadwinds(chart: Chart, level: number, minKnots: number) {
  return readWinds(chart, level).flatMap(({ column, x, speed, direction }) => {
    const against =
      speed * Math.cos(utils.deg2rad(direction - chart.forecast!.bearings[column]!)) * knotsPerMs;
    const knots = Math.round(Math.abs(against));
    return knots < minKnots ? [] : [{ x, knots, isHeadwind: against > 0, color: getHeadwindColor(against) }];
  });
}
