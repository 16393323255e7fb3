import { Color, utils } from '@kovraCore';
import * as v from 'valibot';
import {
  forecastRows,
  scaleTablePx,
  type WeatherRenderingData,
} from '../../shared/forecast/create-weather-rendering-data/index';
import { timestampToTableX } from '../../shared/forecast/forecast-table/index';
import { lenient } from '../../shared/state/answer-shapes/index';
import { monotoneControlPoints, type CurvePoint } from '../../shared/forecast/image-renderers/index';

const tideTypes = ['High', 'Low', 'Ebb', 'Flood', 'Slack'] as const;

export type TideType = (typeof tideTypes)[number];

/** What the data node tells of the water at a place: its height in m or, where it streams, its speed. */
const answerShape = v.object({
  header: lenient(v.object({ copyright: lenient(v.string()) })),
  data: v.pipe(
    v.object({
      hours: v.array(v.number()),
      heights: v.array(v.number()),
      types: v.array(v.fallback(v.nullable(v.picklist(tideTypes)), null)),
    }),
    v.check(({ hours, heights }) => hours.length === heights.length),
  ),
});

export type TideAnswer = v.InferOutput<typeof answerShape>;

/** Nothing where the place has no tides: that answer is empty. */
export const tideShape = v.pipe(
  v.unknown(),
  v.transform((answer) => answer || null),
  v.nullable(answerShape),
);

export interface TideMoment extends CurvePoint {
  ts: number;
  type: TideType;
  value: number;
}

export interface TideCurve {
  /** The line from left to right, as an SVG path. */
  path: string;
  /** The turns that have room for a label. */
  moments: TideMoment[];
  /** The water's speed in place of its height. */
  isStream: boolean;
  /** Height of a value in the row. */
  getY: (value: number) => number;
}

const streamTypes: readonly (TideType | null | undefined)[] = ['Ebb', 'Flood', 'Slack'];

/** By the water's height in m. */
export const tideGraphColors = new Color({
  ident: 'tideGraphColors',
  default: [
    [-20, 'rgb(236,179,239)'],
    [-10, 'rgb(199,191,247)'],
    [-3, 'rgb(178,191,248)'],
    [-1, 'rgb(170,214,244)'],
    [0, 'rgb(158,223,248)'],
    [1, 'rgb(158,248,175)'],
    [3, 'rgb(153,241,135)'],
    [10, 'rgb(249,201,157)'],
    [20, 'rgb(244,246,111)'],
  ],
});

export const tideRowPx = forecastRows.tides!.height;

function toPath(points: readonly CurvePoint[]): string {
  const commands = ['M', 'S', 'C'];
  return monotoneControlPoints(points)
    .map((segment) => commands[segment.length - 1] + segment.map(({ x, y }) => `${x} ${y}`).join(' '))
    .join('');
}

/** Places the tides along the table's columns. Great tides swing wider than small ones. */
export function createTideCurve(
  { hours, heights, types }: TideAnswer['data'],
  rendered: WeatherRenderingData,
): TideCurve {
  const [min, max] = [Math.min(...heights), Math.max(...heights)];
  const range = max - min;
  const margin = scaleTablePx(utils.clamp(27 - 2 * range, 21, 27));
  const pxPerUnit = (tideRowPx - 2 * margin) / (range || 1);
  // Water that stands still is a line through the middle.
  const getY = (value: number) => tideRowPx / 2 + ((max + min) / 2 - value) * pxPerUnit;
  const points = hours.map((ts, i) => ({
    ts,
    type: types[i],
    value: heights[i]!,
    x: timestampToTableX(rendered, ts),
    y: getY(heights[i]!),
  }));
  // Times beyond the table lie on its edges: one on each side belongs to the line.
  const line = points.filter(({ x }, i) =>
    x > 0 ? x > (points[i - 1]?.x ?? -1) : (points[i + 1]?.x ?? 0) > 0,
  );
  const moments = points
    .filter((point): point is TideMoment => Boolean(point.type))
    .slice(0, -2)
    .filter(({ x }) => x > 0);
  return {
    path: toPath(line),
    moments,
    isStream: types.some((type) => streamTypes.includes(type)),
    getY,
  };
}
