/*
 * Checks the forecast table in a real browser, measuring laid-out pixels and reading the text and
 * labels of its cells. Tests mount a table through `showTable`, some after changing the response
 * with a callback, and compare it with the raw response or the prepared `dataPayload`. Units, the
 * hour format and the clock are shared state, so tests set what they depend on before mounting.
 * Changes to an open table are followed by `flushSync`, so that the DOM is up to date when it is
 * read.
 */
import { broadcast, metrics, store, utils } from '@kovraCore';
import { flushSync } from 'svelte';
import { expect, test, vi } from 'vitest';
import { forecastRows } from '../create-weather-rendering-data/index';
import { showTable } from './testTable';

test.each([
  { display: 'table', rows: ['hour', 'icon', 'temp', 'feelTemp', 'rain', 'wind', 'gust', 'windDir'] },
  {
    display: 'meteogram',
    rows: ['hour', 'iconSmall', 'tempCombined', 'windCombined', 'rainClouds', 'cbase'],
  },
] as const)(
  'rows of the $display lie to the pixel beside their legend and on their charts',
  async ({ display, rows }) => {
    const { target, dataPayload } = await showTable([...rows], display);
    const getTop = (element: Element) => element.getBoundingClientRect().top;
    const table = target.querySelector('table')!;
    const [days, ...tableRows] = [...table.rows];
    const legendItems = [...target.querySelectorAll('.legend-item')];
    // The canvas begins right below the row of days, which is 28 px high at the normal text size.
    expect(getTop(target.querySelector('canvas')!) - getTop(days!)).toBe(28);
    tableRows.forEach((row, i) => {
      const { height, top } = row.getBoundingClientRect();
      // The row's ident stands on both sides only so that a failed comparison tells which row has
      // the wrong height.
      expect([rows[i], height]).toEqual([rows[i], forecastRows[rows[i]!]!.height]);
      expect(top).toBe(getTop(legendItems[i]!));
    });
    expect(table.offsetWidth).toBe(dataPayload.pxWidth);
  },
);

test('a row changes its unit at its end, not at its name or those beside it', async () => {
  const { target } = await showTable(['temp', 'feelTemp', 'rain', 'rainClouds', 'cbase']);
  for (const unit of target.querySelectorAll('.legend-item button')) {
    const row = unit.closest('.legend-item')!;
    const name = document.createRange();
    name.selectNodeContents(row.querySelector('.name')!);
    // Rectangles and `elementFromPoint` both count from the viewport, so these edges can be probed
    // without conversion.
    const [text, { right, top, bottom }] = [name.getBoundingClientRect(), row.getBoundingClientRect()];
    const isHit = (x: number, y: number) => unit.contains(document.elementFromPoint(x, y));
    const middle = unit.getBoundingClientRect().top + 8;
    // The sensitive area reaches at least 35 px inwards from the row's right end, yet must not
    // cover the name, nor spill 1 px into the rows above and below.
    expect([isHit(right - 1, middle), isHit(right - 35, middle)]).toEqual([true, true]);
    expect([isHit(text.left + 1, middle), isHit(text.right - 1, middle)]).toEqual([false, false]);
    expect([isHit(right - 10, top - 1), isHit(right - 10, bottom + 1)]).toEqual([false, false]);
  }
});

test('the table says what the forecast says, in the units of the user', async () => {
  // The data holds wind in m/s, so with this unit the cells can be compared with merely rounded
  // values.
  metrics.wind.setMetric('m/s');
  const { target, response } = await showTable(['hour', 'temp', 'wind']);
  const readRow = (name: string) =>
    [...target.querySelectorAll(`.tr--${name} :is(td, th[scope=col])`)].map((cell) =>
      parseInt(cell.textContent!, 10),
    );
  const { data } = response;
  // The response may reach further than the table, so only as many values are compared as there
  // are hour cells.
  const isShown = (_: unknown, i: number) => i < readRow('hour').length;
  expect(readRow('hour')).toEqual(data.hour.filter(isShown));
  // Rounding -0.3 gives -0, which `toEqual` tells apart from 0; adding 0 turns it into a plain 0.
  expect(readRow('temp')).toEqual(
    data.temperature!.filter(isShown).map((kelvin) => Math.round(utils.kelvin2c(kelvin!)) + 0),
  );
  expect(readRow('wind')).toEqual(data.wind!.filter(isShown).map((speed) => Math.round(speed!)));
});

test('who hears the table is told the day and hour of a column, the name of a row, and what its signs show', async () => {
  metrics.wind.setMetric('kt');
  const { target } = await showTable(['hour', 'icon', 'windCombined', 'windDir'], 'table', ({ data }) => {
    // The same value in every column makes the expected words independent of the column that is
    // read.
    Object.assign(data, { icon: data.ts.map(() => 5), windDir: data.ts.map(() => 90) });
    Object.assign(data, { wind: data.ts.map(() => 5), windGust: data.ts.map(() => 10) });
  });
  const table = target.querySelector('table')!;
  const [days, ...rows] = [...table.rows];
  // Collects labels and alternative texts of the cell and its descendants. Elements without either
  // join as empty strings, and only if nothing is left does the visible text count.
  const read = (cell?: Element) =>
    [cell!, ...cell!.querySelectorAll('[aria-label], [alt]')]
      .map((element) => element.getAttribute('aria-label') ?? element.getAttribute('alt'))
      .join('') || cell!.textContent;
  // `cells[0]` is the row's name, so `cells[4]` belongs to the fourth column.
  expect(rows.map((row) => [row.cells[0]!.scope, read(row.cells[0]), read(row.cells[4])])).toEqual([
    ['row', 'Hours', String(9)],
    ['row', 'Forecasted weather', 'Rain, Few clouds'],
    ['row', 'Wind, Wind gusts kt', 'E'],
    ['row', 'Wind dir.', 'E'],
  ]);
  expect([...days!.cells].slice(1).every(({ scope, textContent }) => scope === 'col' && textContent)).toBe(
    true,
  );
  // The name cell is there for listeners only; any width would push the columns away from the
  // charts.
  expect(table.rows[1]!.cells[0]!.offsetWidth).toBe(0);
});

test('who hears an open table is told the unit that has been chosen meanwhile', async () => {
  metrics.rain.setMetric('mm');
  metrics.wind.setMetric('kt');
  const { target } = await showTable(['wind', 'rainClouds']);
  // Both units change after mounting, so the names pass only if they follow the metrics and are
  // not fixed at the start.
  metrics.rain.setMetric('in');
  metrics.wind.setMetric('m/s');
  flushSync();
  const names = [...target.querySelectorAll('th[scope=row]')].map(({ textContent }) => textContent);
  expect(names).toEqual([expect.stringMatching(/ m\/s$/), expect.stringMatching(/ in$/)]);
  metrics.rain.setMetric('mm');
});

test('an open table takes another format of the hours, and stays as it is at a return', async () => {
  store.set('hourFormat', '24h');
  const { target, dataPayload } = await showTable(['hour', 'icon']);
  // These elements are kept from before the event: if the table were built anew, they would no
  // longer be connected, even if the new one looked the same.
  const cells = [...target.querySelectorAll('tr > *')];
  broadcast.emit('onResume');
  flushSync();
  expect(cells.every(({ isConnected }) => isConnected)).toBe(true);
  store.set('hourFormat', '12h');
  flushSync();
  // Noon is left out because it stays 12 in both formats; an hour such as 15 must become 3.
  const afternoon = dataPayload.data.hour.findIndex((hour) => hour! > 12);
  const cell = target.querySelectorAll('.tr--hour th[scope=col]')[afternoon]!;
  expect(parseInt(cell.textContent!, 10)).toBe(dataPayload.data.hour[afternoon]! - 12);
  store.set('hourFormat', '24h');
});

test('a day that the answer tells of twice takes no other day away', async () => {
  // The first day stands twice in the summary before the table is prepared; there must still be
  // one heading for each day of the prepared summary.
  const { target, dataPayload } = await showTable(['hour', 'temp'], 'table', ({ summary }) => {
    summary.unshift(summary[0]!);
  });
  expect(target.querySelectorAll('.days th')).toHaveLength(dataPayload.summary.length);
});

test('after a start at 22:00 the next day has its name over the first of the joined columns', async () => {
  const { target } = await showTable(['hour'], 'table', (response) => {
    const { data, summary } = response;
    const midnight = data.ts[summary[1]!.index]!;
    // Hours run 22, 23, 0, 1 and so on, and the timestamps are shifted to match, so that index 2
    // falls on midnight. The summary therefore gives two segments to the first day and the rest to
    // the next.
    data.hour = data.ts.map((_, i) => (22 + i) % 24);
    data.ts = data.ts.map((_, i) => midnight + (i - 2) * utils.tsHour);
    response.summary = [
      { ...summary[0]!, index: 0, segments: 2 },
      { ...summary[1]!, index: 2, segments: data.ts.length - 2 },
    ];
  });
  const [days, hours] = target.querySelectorAll('tr');
  const getLeft = (cell?: Element) => cell!.getBoundingClientRect().left;
  // The first column after the name shows 0, not 22, and the second day's heading must begin at
  // that column's left edge.
  expect(parseInt(hours!.cells[1]!.textContent, 10)).toBe(0);
  expect(getLeft(days!.cells[2])).toBe(getLeft(hours!.cells[1]));
});

test('in a table that stays open the line of the present moves on', async () => {
  // Must precede mounting, or the table would start a real interval. Only these three are faked,
  // so other timers keep running while the table is awaited.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  const { target, dataPayload } = await showTable(['hour']);
  const line = target.querySelector<HTMLElement>('.now-line')!;
  const before = line.offsetLeft;
  // Setting the clock fires no timer. The last 5 seconds are therefore advanced, which lets the
  // interval run and ends exactly 6 hours later: two columns of 3 hours.
  vi.setSystemTime(Date.now() + 6 * utils.tsHour - 5000);
  vi.advanceTimersByTime(5000);
  flushSync();
  expect(line.offsetLeft - before).toBe(2 * dataPayload.options.tdWidth);
  vi.useRealTimers();
});
