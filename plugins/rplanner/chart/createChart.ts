import { utils } from '@kovraCore';
import type { RouteView } from '../../shared/routes/route-line/index';
import type { RouteData } from '../model/loadRouteData';
import { isFlyingView, loadingHeights } from '../model/views';

/** A route's data with the geometry in which all rows draw them. Sizes are CSS pixels, y runs down from the top. */
export interface Chart extends RouteData {
  w: number;
  h: number;
  columns: number;
  tdWidth: number;
  /** From metres along the route to x. */
  rpX: utils.Scale;
  /** From metres above the sea to y. */
  rpY: utils.Scale;
  /** Where the area of terrain and air ends; narrow bands may follow below. */
  groundY: number;
  /** Where wind symbols show the direction of travel: 90 to the right, 0 up; null leaves north up. */
  dirCorrection: number | null;
}

const narrowestColumnPx = 30;
/** Free above the terrain of the elevation view, for the axis and the names of the summits. */
const terrainOffsetPx = 40;

/** Free on both sides of a flight, for the altitudes of its levels. */
export const getSidePx = (view: RouteView): number => (isFlyingView(view) ? 58 : 0);

/** Height of the narrow bands below a flight. */
export const bandPx = 16;

/** The metres at which the cross-sections draw each pressure level, by hPa. */
export const levelAltitudes: Record<number, number> = {
  1000: 100,
  950: 600,
  925: 750,
  900: 900,
  850: 1500,
  800: 2000,
  700: 3000,
  600: 4200,
  500: 5500,
  400: 7000,
  300: 9000,
  250: 10000,
  200: 11700,
  150: 13500,
};

/** Where the chart of instrument flight ends, in metres. */
export const topAltitude = 15_000;

/** Levels in hPa whose wind, clouds and dangers a flight shows, from the ground up. */
export const flightLevels = {
  vfr: [950, 900, 850, 800, 700],
  ifr: [900, 800, 700, 600, 500, 400, 300, 250, 200, 150],
};

export const getLevelY = ({ rpY }: Chart, level: number): number =>
  Math.round(rpY.get(levelAltitudes[level]!));

export const getColumnX = ({ tdWidth }: Chart, column: number): number => (column + 0.5) * tdWidth;

/** The height of the ground at each column. */
export const readTerrain = ({ forecast, elevation }: Chart): number[] | undefined =>
  elevation &&
  forecast?.distances.map((column) => {
    const sample = elevation.distances.findIndex((distance) => distance >= column);
    return elevation.elevations.at(sample)!;
  });

/** The share of the route, from 0 to 1, at an x of the chart. */
export const getFraction = ({ w, tdWidth }: Chart, x: number): number =>
  utils.clamp((x - tdWidth / 2) / (w - tdWidth), 0, 1);

function getAltitudeRange({ view, elevation }: RouteData): [low: number, high: number] {
  if (view === 'vfr') return [0, 3750];
  if (view === 'ifr' || !elevation) return [0, topAltitude];
  const { min, max } = elevation;
  // Flat land runs through the middle, the sea along the bottom.
  return min < max ? [min, max] : [min && min - 50, max + 50];
}

/** `width` is the room for the columns; a chart with many of them is wider. */
export function createChart(data: RouteData, width: number, dirCorrection: number | null): Chart {
  const { view, route, forecast } = data;
  const columns = forecast?.distances.length ?? Math.max(width / narrowestColumnPx, 2);
  const tdWidth = Math.max(width / columns, narrowestColumnPx);
  const [w, h] = [Math.floor(columns * tdWidth), loadingHeights[view]];
  const groundY = h - bandPx * (view === 'vfr' ? 4 : view === 'ifr' ? 1 : 0);
  const rpX = utils.scaleLinear({ domain: [0, route.totalDistance], range: [tdWidth / 2, w - tdWidth / 2] });
  const rpY = utils.scaleLinear({
    domain: getAltitudeRange(data),
    range: [groundY, view === 'elevation' ? terrainOffsetPx : 0],
  });
  return { ...data, w, h, columns, tdWidth, rpX, rpY, groundY, dirCorrection };
}

/** Metres along the route of the axis' ticks: round numbers in a unit of `unitM` metres, 70 px apart or more. */
export function listTicks({ rpX, route }: Chart, unitM: number): number[] {
  const metres = rpX.invert(70) - rpX.invert(0);
  const fives = 5 * 10 ** (String(Math.round(metres)).length - 1);
  const step = (unitM * Math.ceil(metres / fives) * fives) / 1000;
  return Array.from({ length: Math.ceil(route.totalDistance / step) || 0 }, (_, index) => index * step);
}
