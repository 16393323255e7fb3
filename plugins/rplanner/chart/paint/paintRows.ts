/*
 * Paints rows of the forecast chart on a canvas: cells coloured by value, and a smooth profile of
 * the rain. Both paint from the chart's forecast, one value or null for each column, and place
 * themselves by the row's `top` and `height`. Neither keeps state between calls.
 */
import { utils, type Color } from '@kovraCore';
import { readField } from '../../model/forecastRecord';
import type { PlacedRow } from '../chartRows';
import { getColumnX, readTerrain, type Chart } from '../createChart';

const readValues = ({ forecast }: Chart, field: string) => readField(forecast!, field);

/** Of heights above the sea: a pilot may fly by sight where there is room over the ground. */
export function readHeightsOverGround(chart: Chart, field: string): (number | null)[] {
  const terrain = readTerrain(chart);
  return readValues(chart, field).map((m, column) => (m === null || !terrain ? null : m - terrain[column]!));
}

/** Paints a cell in the colour of each value; it blends into its neighbours, unless they have none. */
export const paintCells =
  (colors: Pick<Color, 'color'>, read = readValues) =>
  (ctx: CanvasRenderingContext2D, chart: Chart, { field, top, height }: PlacedRow): void => {
    const { tdWidth } = chart;
    // `readHeightsOverGround` fits as `read` too; the cells are then coloured by height over the
    // ground.
    const values = read(chart, field!);
    values.forEach((value, column) => {
      if (value === null) return;
      // Neighbours round the same edge, so no seam shows: at a `tdWidth` of 10.4, column 1 spans
      // 10 to 21 and column 2 starts at 21.
      const [left, right] = [Math.round(column * tdWidth), Math.round((column + 1) * tdWidth)];
      const gradient = ctx.createLinearGradient(left, 0, right, 0);
      // At a shared edge both cells take the colour of the mean: 4 between 2 and 8 runs through
      // the colours of 3, 4 and 6.
      [values[column - 1], value, values[column + 1]].forEach((beside, stop) =>
        gradient.addColorStop(stop / 2, colors.color(beside ? (value + beside) / 2 : value)),
      );
      ctx.fillStyle = gradient;
      ctx.fillRect(left, top, right - left, height);
    });
  };

/** Light rain takes more of the row than its amount would. */
function getRainShare(mm: number): number {
  // The pieces meet at 3 mm (0.25), 10 mm (0.5) and 20 mm (0.75); from 38 mm on the share stays at
  // 0.9.
  if (mm < 3) return mm / 12;
  if (mm < 10) return 0.25 + (mm - 3) / 28;
  return mm < 20 ? 0.5 + (mm - 10) / 40 : Math.min(0.75 + (mm - 20) / 120, 0.9);
}

export function paintRainProfile(
  ctx: CanvasRenderingContext2D,
  chart: Chart,
  { field, top, height }: PlacedRow,
): void {
  const heights = readField(chart.forecast!, field!).map((mm) => height * getRainShare(mm ?? 0));
  // The loop below would run once even without samples, and find no height.
  if (!heights.length) return;
  const at = (column: number) => heights[utils.clamp0X(column, heights.length)]!;
  const bottom = top + height;
  ctx.beginPath();
  ctx.moveTo(0, bottom);
  // From half a column before the first sample to half a column after the last: for 3 columns from
  // -0.5 to 2.5.
  for (let tenths = -5; tenths <= 10 * heights.length - 5; tenths++) {
    const column = Math.floor(tenths / 10);
    const rise = utils.spline(
      at(column - 1),
      at(column),
      at(column + 1),
      at(column + 2),
      tenths / 10 - column,
    );
    // A spline can swing below zero beside a dry column; the profile must not sink under its row.
    ctx.lineTo(getColumnX(chart, tenths / 10), bottom - Math.max(rise, 0));
  }
  ctx.lineTo(chart.w, bottom);
  ctx.fillStyle = '#cef1fa';
  ctx.fill();
}
