/*
 * Mounts the forecast legend and table in the page with data fetched from the sandbox, for tests
 * that need the real components. `showTable` returns the answer, the data made from it and the
 * element that holds both. It also replaces `clean`, which runs after each test.
 */
import { flushSync, mount, unmount } from 'svelte';
import { afterEach } from 'vitest';
import {
  createWeatherRenderingData,
  getRowsHeight,
  type PointForecastResponse,
  type RenderingOptions,
} from '../create-weather-rendering-data/index';
import { detailColumnWidth } from '../detail-utils/index';
import ForecastLegend from './ForecastLegend.svelte';
import ForecastTable from './ForecastTable.svelte';

let clean = () => {};
afterEach(() => clean());

/** Shows three days of a real answer beside their legend, until the test ends. */
export async function showTable(
  rows: string[],
  display: RenderingOptions['display'] = 'table',
  spoil: (response: PointForecastResponse) => void = () => {},
) {
  const include = 'header,celestial,summary,meteogram';
  // In Iceland the clocks never change.
  const answer = await fetch(
    `/sandbox/data-node/forecast/point/default/v3.0/64.140/-21.940?days=3&step=3&include=${include}`,
  );
  const response = (await answer.json()) as PointForecastResponse;
  // Lets a test change the answer before the table's data are derived from it.
  spoil(response);
  const options: RenderingOptions = { display, step: 3, days: 3, tdWidth: detailColumnWidth };
  // Any display other than the plain table gets the data of a meteogram.
  const dataPayload = createWeatherRenderingData(
    response,
    display === 'table' ? 'forecast' : 'meteogram',
    options,
  );
  const tableParams = {
    rows,
    options,
    dataPayload,
    tableHeight: getRowsHeight(rows),
    header: response.header,
  };
  const target = document.createElement('div');
  target.style.display = 'flex';
  document.body.append(target);
  const legend = mount(ForecastLegend, { target, props: { rows } });
  const table = mount(ForecastTable, { target, props: { tableParams } });
  // Svelte puts off effects and updates, and this runs them now, so callers can look at the
  // finished page at once.
  flushSync();
  clean = () => {
    void unmount(legend);
    void unmount(table);
    target.remove();
  };
  return { response, dataPayload, target };
}
