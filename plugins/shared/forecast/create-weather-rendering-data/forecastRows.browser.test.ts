/*
 * Renders single rows of the forecast table into real table cells and checks their texts, classes,
 * pictures and colours, then the heights of stacked rows. Units and the hour format live in shared
 * state, so tests that change them must leave the usual ones behind for the next.
 */
import { metrics, store } from '@kovraCore';
import { afterEach, expect, test } from 'vitest';
import { forecastRows, getRowOffset, getRowsHeight } from './forecastRows';
import type { Column, ForecastColumns } from './PointForecastResponse';

/**
 * The default hours pass midnight after the second column; a test may bring its own.
 */
const columns = (values: Record<string, Column>) =>
  ({ ts: [], hour: [22, 23, 0], ...values }) as ForecastColumns;

function renderCells(ident: string, values: Record<string, unknown>): HTMLTableCellElement[] {
  const row = document.createElement('tr');
  row.innerHTML = forecastRows[ident]!.renderTableRow(columns(values as Record<string, Column>), {});
  return [...row.cells];
}

afterEach(() => {
  store.set('hourFormat', '24h');
  metrics.wind.setMetric('kt');
});

// Rain shows each branch: 0.1 is too little, 0.4 stays, 7.6 is above 5 and gets rounded, and 2
// with 1.5 of snow is mostly snow. The # is the arrow's glyph: a direction of 0 draws it, a
// missing one does not.
test.each([
  { ident: 'temp', values: { temperature: [273.15, null, 283.4] }, texts: ['0°', '', '10°'] },
  { ident: 'tempCombined', values: { temperature: [283.15], dewPoint: [278.15] }, texts: ['10°5°'] },
  { ident: 'cbase', values: { cloudBase: [null, 12_000, 300] }, texts: ['--', '12k', '300'] },
  { ident: 'hourZulu', values: { ts: [Date.UTC(2026, 0, 1, 6)] }, texts: ['06Z'] },
  {
    ident: 'rain',
    values: { precipAmount: [0.1, 0.4, 7.6, 2, 0], precipSnowAmount: [0, 0, 0, 1.5, null] },
    texts: ['', '0.4', '8', '2cm', ''],
  },
  {
    ident: 'windCombined',
    values: { wind: [10, 5, 5], windGust: [15, null, null], windDir: [90, 0, null] },
    texts: ['#1929', '#10-', '10-'],
  },
  { ident: 'waves', values: { waves: [1, 2], wavesDir: [null, 0] }, texts: ['1', '#2'] },
])('the row "$ident" shows $texts', ({ ident, values, texts }) => {
  if (ident === 'cbase') metrics.altitude.setMetric('m');
  expect(renderCells(ident, values).map((cell) => cell.textContent)).toEqual(texts);
});

test('rain that rounds to nothing in inches leaves its cell empty', () => {
  metrics.rain.setMetric('in');
  // 0.12 mm passes the limit of 0.1 but is 0.005 in, which converts to 0; 0.2 mm becomes 0.01.
  const texts = renderCells('rain', { precipAmount: [0.12, 0.2] }).map((cell) => cell.textContent);
  // Set back before the check, so that a failure does not leave inches to later tests.
  metrics.rain.setMetric('mm');
  expect(texts).toEqual(['', '0.01']);
});

test('hours follow the clock that the user has chosen', () => {
  store.set('hourFormat', '12h');
  const texts = renderCells('hour', { hour: [0, 11, 12, 23] }).map((cell) => cell.textContent);
  expect(texts).toEqual(['0AM', '11AM', '12PM', '11PM']);
});

test('the last column of a day and the first of a second model carry their marks', () => {
  const cells = renderCells('hour', { 'hour:mergedModelName': [null, null, '<b>"ECMWF"'] });
  expect(cells.map((cell) => cell.className)).toEqual(['', 'day-end', 'secondary-model']);
  // The parser gives back the very name, so its quotes and brackets did not break out of the
  // attribute.
  expect(cells[2]!.dataset.model2).toBe('<b>"ECMWF"');
});

test('a cell blends into its neighbours, but not into a gap', () => {
  const row = forecastRows.wind!;
  const color = (value: number) => row.colorize(value)!;
  const background = (values: Column, i: number) => row.get3colors(values[i]!, values, i);
  // The left edge takes the colour of the mean of 5 and 10; at the gap on the right the cell keeps
  // its own.
  expect(background([5, 10, null], 1)).toBe(
    `linear-gradient(to right,${color(7.5)},${color(10)},${color(10)})`,
  );
  expect(background([5], 0)).toBe(color(5));
});

test('the picture of a column that is mostly night shows the moon', () => {
  // Of these shares, -0.2, 0.7 and 0 count as night and -0.8 as day.
  const cells = renderCells('icon', {
    icon: [1, 1, 1, 1],
    isDay: [-0.2, -0.8, 0.7, 0],
    moonPhase: [3, 3, 3, 3],
  });
  const names = cells.map((cell) => cell.querySelector('img')!.getAttribute('src')!.replace(/.*\//, ''));
  expect(names).toEqual(['1_night_3.png', '1.png', '1_night_3.png', '1_night_3.png']);
});

test('rows stack up below the row of days', () => {
  const rows = ['hour', 'icon', 'temp'];
  expect(getRowsHeight(rows)).toBe(23 + 30 + 22 + 28);
  expect(getRowOffset('temp', rows)).toBe(53);
  // A row that is not in the list gets the end of all rows, 23 + 30 + 22.
  expect(getRowOffset('wind', rows)).toBe(75);
});
