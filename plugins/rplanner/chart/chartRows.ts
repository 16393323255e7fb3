import { metrics, type TextKey } from '@kovraCore';
import type { RouteView } from '../../shared/routes/route-line/index';
import { additionalColors } from '../../shared/map/additional-colors/index';
import { glyphs } from '../../shared/ui/glyph/index';
import { extraHeight } from '../model/views';
import { bandPx, type Chart } from './createChart';
import { paintCells, paintRainProfile, readHeightsOverGround } from './paint/paintRows';

/** A quantity of the chart: its line of the legend and, of a band, all that is drawn in it. */
export interface ChartRow {
  name: TextKey;
  height: number;
  /** Its unit stands in the legend, else the sign. */
  metric?: keyof typeof metrics;
  icon?: string;
  /** Of the forecast; the large areas draw several, each in its own way. */
  field?: string;
  paint?: (ctx: CanvasRenderingContext2D, chart: Chart, row: PlacedRow) => void;
  figures?: {
    write: (value: number) => string | number;
    fontSize: number;
    fill?: string;
    /** Stands for a value that is missing. */
    gapText?: string;
    /** Pixels below the middle of the row. */
    shift?: number;
  };
  arrow?: {
    /** Degrees from which it comes. */
    field: string;
    glyph: string;
    fontSize: number;
    /** Without one the colour tells what comes from ahead. */
    fill?: string;
    shift?: number;
  };
}

export interface PlacedRow extends ChartRow {
  /** Pixels from the top of the chart. */
  top: number;
}

const { windDetail, wavesDetail, altitudeDetail, visibilityDetail } = additionalColors;

const shortThousands = (value: number) => (value < 10_000 ? value : `${Math.floor(value / 1000)}k`);

const writeAltitudeBelow = (limitM: number) => (metres: number) =>
  metres < limitM ? shortThousands(metrics.altitude.convertNumber(metres)) : '--';

const writeWind = (speed: number) => metrics.wind.convertNumber(speed);

function writeVisibility(metres: number): number {
  const value = metrics.visibilityNoRules.convertNumber(metres);
  return value > 5 ? Math.round(value) : value;
}

const warnings: ChartRow = { name: 'WX_WARNINGS', height: bandPx, icon: glyphs.warning };

/** From the top down; they end with the chart. */
export const chartRows: Record<RouteView, readonly ChartRow[]> = {
  elevation: [],
  boat: [
    {
      name: 'TEMP',
      height: 18,
      metric: 'temp',
      field: 'temp',
      figures: { write: (kelvin) => `${metrics.temp.convertNumber(kelvin)}°`, fontSize: 13.2 },
    },
    {
      name: 'RAIN',
      height: 22,
      metric: 'rain',
      field: 'precip',
      paint: paintRainProfile,
      figures: { write: (mm) => metrics.rain.convertNumber(mm) || '', fontSize: 9.6, fill: '#042ca5' },
    },
    {
      name: 'WIND',
      height: 18,
      metric: 'wind',
      field: 'wind',
      paint: paintCells(windDetail),
      figures: { write: writeWind, fontSize: 12 },
    },
    {
      name: 'GUST',
      height: 16,
      metric: 'wind',
      field: 'gust',
      paint: paintCells(windDetail),
      figures: { write: writeWind, fontSize: 9.6 },
    },
    {
      name: 'WIND_DIR',
      height: 21,
      icon: glyphs.windsock,
      arrow: { field: 'windDir', glyph: glyphs.arrowDown, fontSize: 14 },
    },
    {
      name: 'WAVES',
      height: 30,
      metric: 'waves',
      field: 'waves',
      paint: paintCells(wavesDetail),
      figures: {
        write: (metres) => (metres ? metrics.waves.convertNumber(metres) : '--'),
        fontSize: 10.8,
        gapText: '--',
        shift: 6.5,
      },
      arrow: { field: 'wavesDir', glyph: glyphs.waveArrow, fontSize: 10, fill: '#565656', shift: -7 },
    },
  ],
  vfr: [
    { name: 'CLOUDS', height: 70 + extraHeight, metric: 'rain' },
    warnings,
    {
      name: 'CTOP',
      height: bandPx,
      metric: 'altitude',
      field: 'ctop',
      paint: paintCells(altitudeDetail),
      figures: { write: writeAltitudeBelow(15_000), fontSize: 9 },
    },
    {
      name: 'CLOUD_ALT',
      height: bandPx,
      metric: 'altitude',
      field: 'cbase',
      paint: paintCells(altitudeDetail, readHeightsOverGround),
      figures: { write: writeAltitudeBelow(5000), fontSize: 9 },
    },
    {
      name: 'SURFACE_VISIBILITY',
      height: bandPx,
      metric: 'visibilityNoRules',
      field: 'vis',
      paint: paintCells(visibilityDetail),
      figures: { write: writeVisibility, fontSize: 9 },
    },
  ],
  ifr: [{ name: 'ISA_DIFFERENCE', height: 157 + extraHeight, metric: 'temp' }, warnings],
  airgram: [{ name: 'TEMP', height: 190 + extraHeight, metric: 'temp' }],
};

/** The rows of a chart, each beside its line of the legend. */
export function placeRows({ view, h }: Pick<Chart, 'view' | 'h'>): PlacedRow[] {
  let top = h - chartRows[view].reduce((sum, { height }) => sum + height, 0);
  return chartRows[view].map((row) => ({ ...row, top: (top += row.height) - row.height }));
}
