/*
 * Drives IsolinesLoader with a replaced fetch, so that each test decides which files come, which
 * come late and which stay away. A test asks for hours through showHour and then polls the list of
 * shown hours, the store or loader.current, since loading is asynchronous. Where the age of lines
 * matters, performance.now is mocked in place of waiting. readLines is tested on its own at the
 * end.
 */
import { type FullRenderingParams, products, store, utils } from '@kovraCore';
import { expect, onTestFinished, test, vi } from 'vitest';
import { readLines } from './isolinesFile';
import { IsolinesLoader } from './IsolinesLoader';

const lines = () => Response.json({ isoline: [], low: {}, high: {} });

/** Notes the hours whose lines come; `answer` is asked for each file. */
function createLoader(answer: (url: string) => Promise<Response>) {
  // One entry for each time the loader reports a change: the path of the hour whose lines are
  // current, or undefined when there are none.
  const shown: (string | undefined)[] = [];
  const loader = new IsolinesLoader(() =>
    shown.push((loader.current?.params as FullRenderingParams | undefined)?.path),
  );
  const request = vi.fn(answer);
  vi.stubGlobal('fetch', request);
  // Clearing the loader comes first, so that nothing of it goes on once the real fetch is back.
  onTestFinished(() => {
    loader.clear();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });
  // The path doubles as the name of the hour: it becomes a folder in the address, by which
  // `answer` tells the files apart.
  const showHour = (path: string, product = 'gfs') =>
    void loader.load({
      ...{ isolinesType: 'pressure', product, directory: product, refTime: '2026031000', path },
    } as FullRenderingParams);
  return { loader, shown, request, showHour };
}

test('lines go when those of the next hours, which share a file, stay away, and come back with their hour', async () => {
  // A promise that never settles stands for lines that stay away without an error.
  const { shown, request, showHour } = createLoader((url) =>
    url.includes('/first/') ? Promise.resolve(lines()) : new Promise(() => {}),
  );
  showHour('first');
  await expect.poll(() => shown).toEqual(['first']);
  showHour('second');
  // The second request must be out before the same hour is asked for again, so that this call
  // meets a load still under way.
  await expect.poll(() => request).toHaveBeenCalledTimes(2);
  showHour('second');
  await expect.poll(() => shown.at(-1)).toBeUndefined();
  showHour('first');
  await expect.poll(() => shown.at(-1)).toBe('first');
});

test('over the radar, which has no steps, lines of another hour go as well', async () => {
  const hours = [Date.UTC(2026, 2, 10, 12), Date.UTC(2026, 2, 10, 13)] as const;
  const minifest = { ref: '2026-03-10T00:00:00Z', dst: [[1, 0, 90]] };
  const { loader, shown, request, showHour } = createLoader((url) => {
    if (url.includes('minifest')) return Promise.resolve(Response.json(minifest));
    // Only the file for 12:00 is answered; the one for 13:00 stays pending, so the old lines have
    // to go by their age.
    return url.includes(utils.getPathFromTs(hours[0])) ? Promise.resolve(lines()) : new Promise(() => {});
  });
  store.set('timestamp', hours[0]);
  showHour('', 'radar');
  await expect.poll(() => shown).toEqual(['']);
  store.set('timestamp', hours[1]);
  showHour('', 'radar');
  await expect.poll(() => request.mock.lastCall?.[0]).toContain(utils.getPathFromTs(hours[1]));
  // While the new file is awaited the old lines still count; 3001 ms later they don't.
  expect(loader.current).not.toBeNull();
  // The spy still passes calls through while its argument is worked out, so the clock is set to
  // the real time plus 3001 ms and then stands still.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 3001);
  expect(loader.current).toBeNull();
  // Before the run that serves them there are none.
  store.set('timestamp', Date.UTC(2026, 2, 9));
  showHour('', 'radar');
  await expect.poll(() => store.get('tileLayerLoaderPresent')).toBe(false);
});

test.each([
  ['come', 'late', lines],
  ['can’t be had', 'lost', () => new Response(null, { status: 404 })],
])('whoever goes back an hour keeps its lines when those of the other one %s', async (_, left, answer) => {
  // Assigned only when the file is requested, which is why the test waits for that request before
  // it calls send.
  let send!: (response: Response) => void;
  const { loader, shown, request, showHour } = createLoader((url) =>
    url.includes(`/${left}/`) ? new Promise((resolve) => (send = resolve)) : Promise.resolve(lines()),
  );
  showHour('kept');
  await expect.poll(() => shown).toEqual(['kept']);
  showHour(left);
  await expect.poll(() => request.mock.lastCall?.[0]).toContain(left);
  // Going back comes before the answer, so the answer or the 404 arrives for an hour that is no
  // longer wanted.
  showHour('kept');
  send(answer());
  // Gives the late answer time to take effect; without the pause a wrong change could come after
  // the check.
  await utils.wait(100);
  loader.retry();
  showHour('next');
  await expect.poll(() => shown.at(-1)).toBe('next');
  // The whole list counts: neither the late hour nor undefined may stand between the two, and
  // going back to 'kept' adds no entry.
  expect(shown).toEqual(['kept', 'next']);
});

test('lines of a file that the next hour shares may stay, and go when that is over', async () => {
  // Each time maps to the one path 'shared', so 'first' and 'second' lead to the same file
  // although their own paths differ.
  const calendar = { refTimeTs: 0, timestamps: [0, Infinity], ts2path: () => 'shared' };
  vi.spyOn(products.ecmwf, 'getCalendar').mockResolvedValue(calendar as never);
  const { loader, showHour } = createLoader((url) =>
    url.includes('/shared/') ? Promise.resolve(lines()) : new Promise(() => {}),
  );
  const hasCome = () => expect.poll(() => store.get('tileLayerLoaderPresent')).toBe(false);
  showHour('first', 'cams');
  await hasCome();
  // Taken from the first hour's lines and kept, so that the later calls ask about these and not
  // about whatever is current by then.
  const { mayShow } = loader.current!;
  showHour('second', 'cams');
  await hasCome();
  const now = performance.now();
  const clock = vi.spyOn(performance, 'now').mockReturnValue(now + 3001);
  // After 3001 ms they may still show, because the second hour uses the same file. Once a third
  // hour with another file is asked for, the time runs out.
  expect(mayShow()).toBe(true);
  showHour('third');
  clock.mockReturnValue(now + 7000);
  expect(mayShow()).toBe(false);
});

test('a broken line of a file costs only itself', () => {
  const line = { bbox: [50, 10, 40, 0], points: [45, 5, 46, 6], value: 101_500 };
  // Each entry but the third fails one check: no object, no bbox, points that are no array, a
  // value that is no number.
  const isoline = [
    null,
    { ...line, bbox: undefined },
    line,
    { ...line, points: 7 },
    { ...line, value: 'text' },
  ];
  expect(readLines({ isoline, low: null } as never)).toEqual({
    isoline: [line],
    low: { value: [], points: [] },
    high: { value: [], points: [] },
  });
  expect(readLines('text' as never)).toBeNull();
});
