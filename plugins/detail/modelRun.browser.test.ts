/*
 * Plays through the moment when a model's next run appears while a point forecast is still
 * loading. A helper fakes the model's minifest and rewrites the header of the forecast's answer,
 * then mounts the run info and loads the table. The tests afterwards signal that the page is
 * visible again and watch whether the detail state asks for a new load. Apart from these two
 * fakes, requests go out through the real fetch.
 */
import {
  authParams,
  fetch as requests,
  http,
  products,
  store,
  trans,
  utils,
  type Minifest,
} from '@kovraCore';
import { mount, unmount } from 'svelte';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import ModelUpdateInfo from './controls/ModelUpdateInfo.svelte';
import { detailContext, DetailState, type ShownForecast } from './DetailState.svelte';
import { followModelRuns } from './followModelRuns';
import { loadPointForecast } from './loadPointForecast';
import type { DetailScroller } from './scrolling/DetailScroller';

const { ecmwf } = products;

beforeAll(async () => {
  authParams.init();
  http.init();
  requests.init(products);
  await trans.loadLangFile('detail');
});

interface Header {
  refTime?: string;
  update?: string;
}

/**
 * The stored value may be true already, so the change is forced.
 */
const comeBack = () => store.set('visibility', true, { forceChange: true });

/** Opens a forecast, during whose load the next run comes. `change` is what the server makes of its header. */
async function openWhileRunChanges(lat: number, change: (header: Header, former: Minifest) => Header) {
  // The calendar has to be there first, as usedMinifest is read from the model right after it.
  await ecmwf.getCalendar();
  const former = ecmwf.usedMinifest!;
  // The next run is six hours on: a run of 06Z is followed by one of 12Z.
  const newer = { ...former, ref: new Date(Date.parse(former.ref) + 6 * utils.tsHour).toISOString() };
  const load = vi.spyOn(ecmwf, 'loadMinifest').mockResolvedValue(former);
  // The real function is taken before the spy replaces it; calling window.fetch inside the fake
  // would call the fake again.
  const { fetch: send } = window;
  const network = vi.spyOn(window, 'fetch').mockImplementation(async (url, options) => {
    const response = await send(url, options);
    if (!String(url).includes('/forecast/point/')) return response;
    // From here on the model knows the newer run, while the answer in hand still has to reach the
    // table. Awaiting the calendar makes sure of that order.
    load.mockResolvedValue(newer);
    await ecmwf.getCalendar();
    const { header, ...rest } = (await response.json()) as { header: Header };
    return Response.json({ ...rest, header: change(header, former) });
  });
  const detail = new DetailState();
  detail.detailProduct = 'ecmwf';
  const context = new Map([[detailContext, detail]]);
  const info = mount(ModelUpdateInfo, { target: document.body, context });
  const stop = followModelRuns(detail);
  // The spies sit on objects that all tests here share, so they must be restored before the next
  // test opens its own forecast.
  onTestFinished(async () => {
    stop();
    network.mockRestore();
    load.mockRestore();
    await unmount(info);
  });
  const show = () =>
    loadPointForecast(detail, {
      // Stands in for the scroller: the new columns are simply taken over as the shown ones.
      replaceColumns: async (next: ShownForecast) => void (detail.shown = next),
    } as DetailScroller);
  const view = { display: 'table', model: 'ecmwf', days: 7, step: 3, extended: false } as const;
  detail.ask({ ...view, rows: [], lat, lon: 14.4, name: 'Here', isRenewal: true });
  await show();
  // Characters 11 and 12 of an ISO time are its hour, which is what the image's name has to
  // contain.
  const expectRun = ({ ref }: Minifest) =>
    expect
      .element(page.getByRole('img'))
      .toHaveAccessibleName(expect.stringContaining(`Reference time: ${ref.slice(11, 13)}Z`));
  await expectRun(former);
  return { detail, newer, show, expectRun };
}

test.each<[string, number, (header: Header) => Header]>([
  ['names', 50.2, (header) => header],
  ['does not name', 50.3, (header) => ({ ...header, refTime: undefined, update: undefined })],
])(
  'a table whose answer %s its run tells it, and is renewed though the next one came while it was on its way',
  async (_, lat, change) => {
    const { detail, newer, show, expectRun } = await openWhileRunChanges(lat, change);
    comeBack();
    // Opening counts as 1, so 2 means that coming back has asked for a renewal. The load itself is
    // then started by hand with show().
    await expect.poll(() => detail.syncCounter).toBe(2);
    await show();
    await expectRun(newer);
  },
);

// The header names the former run and its update, although the minifest already announces the
// newer one.
test('a table stays as it is while the servers announce a run that they do not forecast with yet', async () => {
  const { detail } = await openWhileRunChanges(50.4, (header, { ref, update }) => ({
    ...header,
    refTime: ref,
    update,
  }));
  // Set beforehand so that its return to false proves that the check has run. Without it the count
  // of 1 could merely mean that nothing has happened yet.
  detail.isOutdated = true;
  comeBack();
  await expect.poll(() => detail.isOutdated).toBe(false);
  expect(detail.syncCounter).toBe(1);
});
