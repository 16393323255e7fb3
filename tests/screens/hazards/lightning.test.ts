/*
 * Checks lightning in the radar and satellite views: strikes drawn on the map, thunder, and the
 * event stream that brings live strikes. Scripts injected before the app starts record each opened
 * stream and each longer sound in page globals, which the tests then read. The first test feeds
 * broken files and a breaking stream to a WebGL 1 page. The second uses the sample world's strikes
 * and switches visibility, archive and overlay to see when a stream is open. Whether a strike is
 * drawn is judged by the colour of map pixels at known places.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { findStrikes } from '../../../sandbox/sky/strikes';
import { readGround } from '../../../sandbox/world/ground';
import { countLeftovers, watchLeftovers } from '../../support/countLeftovers';
import { openApp } from '../../support/openApp';
import { readMapPixels, waitForPicture, withWebGl1 } from '../../support/radarPlayer';

type Core = typeof import('@kovraCore');

declare global {
  // Declared with `var`, since `let` and `const` would not add properties to `globalThis`. The
  // values exist in the page, not in the test process.
  var streams: EventSource[];
  var thunders: number;
}

/** Notes the page's streams and the sounds that it plays. */
const watchDevices = (page: Page) =>
  page.addInitScript(() => {
    globalThis.streams = [];
    globalThis.thunders = 0;
    // `extends` is evaluated before the assignment, so the class builds on the browser's own
    // EventSource and streams behave as usual.
    globalThis.EventSource = class extends EventSource {
      constructor(url: string | URL) {
        super(url);
        streams.push(this);
      }
    };
    const { start } = AudioBufferSourceNode.prototype;
    AudioBufferSourceNode.prototype.start = function () {
      // Sounds of a tenth of a second or less are not counted as thunder.
      if (this.buffer!.duration > 0.1) thunders++;
      start.call(this);
    };
  });

/**
 * Streams stay in the list after closing, so the state decides. One that is waiting to reconnect
 * still counts as open.
 */
const countOpenStreams = (page: Page) =>
  page.evaluate(() => streams.filter(({ readyState }) => readyState !== EventSource.CLOSED).length);

/** In the dry heart of a desert, far from borders. */
const place = { lat: 24.5, lon: 27.5 };
/**
 * Builds a strike as the stream sends it: the time in tenths of a second, then longitude and
 * latitude scaled to 2^18 steps from the west and from the south pole. `place` becomes 151097 and
 * 166753.
 */
const toRow = (ts: number, { lat, lon }: typeof place) => [
  Math.floor(ts / 100),
  Math.round(((lon + 180) / 360) * 2 ** 18),
  Math.round(((lat + 90) / 180) * 2 ** 18),
  4,
];

test('live strikes flash and thunder on an old GPU, though files are broken and the stream breaks', async () => {
  let connections = 0;
  const app = await openApp(
    `/#?radar,${place.lat.toFixed(3)},${place.lon.toFixed(3)},9`,
    'phone',
    async (page) => {
      await withWebGl1(page);
      await watchDevices(page);
      await page.route('**/blitz/v3/*mins/**', (route) =>
        route.fulfill({ body: Buffer.from('02ffff0102030405060708', 'hex') }),
      );
      await page.route('**/blitz/v3/hot*', (route) => route.fulfill({ json: { hotQueue: 'rubbish' } }));
      // The first stream is refused; each later one ends after a new strike, and the browser asks for the next.
      await page.route('**/blitz/v4/sse*', (route) => {
        // The counter is 0 for the first request alone. After a refusal the browser gives an
        // EventSource up for good, so the app itself has to open another.
        if (!connections++) return route.fulfill({ status: 503 });
        // Rounded down to five minutes: 12:07:30 gives 12:05.
        const lastFrame = Math.floor(Date.now() / 300_000) * 300_000;
        // Invalid JSON, a number for the list, and an empty row before the real one: none of these
        // may keep the real strike from showing.
        const messages = [
          '{]',
          '{"values":7}',
          JSON.stringify({ values: [[], toRow(Date.now(), place)], lastFrame }),
        ];
        // `retry` makes the browser reconnect a second after the body ends, and each blank line
        // completes a message. The strike is stamped anew at each connection, so it stays fresh
        // while the test polls.
        const body = `retry: 1000\n${messages.map((text) => `data: ${text}\n\n`).join('')}`;
        return route.fulfill({ contentType: 'text/event-stream', body });
      });
    },
  );
  const { page } = app;
  // The second place lies 1.2° north of the strike and serves as a control: a picture that is blue
  // all over would not pass.
  const readBlue = async () =>
    (await readMapPixels(page, [place, { lat: place.lat + 1.2, lon: place.lon }])).map(
      ([, , blue]) => blue! > 220,
    );
  await waitForPicture(page);
  // The click also counts as the user's action, which browsers may demand before a page can play
  // sound.
  await page.getByRole('button', { name: 'More options' }).click();
  await page.waitForFunction(() => thunders > 0);
  await expect.poll(readBlue).toEqual([true, false]);

  await page.getByRole('checkbox', { name: 'Show lightning' }).click();
  // Both are read in one poll: turning lightning off must clear the strike and close the stream.
  await expect
    .poll(async () => [await readBlue(), await countOpenStreams(page)])
    .toEqual([[false, false], 0]);
  expect(app.complaints.filter((text) => !/sse/i.test(text))).toEqual([]);
  expect(app.complaints.filter((text) => text.startsWith('blitz'))).toHaveLength(2);
  await app.close();
});

test("the sample world's strikes show over the satellite and in the archive; unseen, nothing streams", async () => {
  // Remembers paths already refused with a 503, so strikes can appear only if the app asks for a
  // file twice.
  const refused = new Set<string>();
  const app = await openApp('/#?satellite,-3.000,20.000,9', 'phone', async (page) => {
    await watchLeftovers(page);
    await watchDevices(page);
    // Each file comes at the second time of asking.
    await page.route('**/blitz/v3/*mins/**', (route) => {
      const { pathname } = new URL(route.request().url());
      if (refused.has(pathname)) return route.continue();
      refused.add(pathname);
      return route.fulfill({ status: 503 });
    });
  });
  const { page } = app;
  // Sets whichever key it is given; the casts to `blitzOn` just satisfy the type checker.
  const set = (key: string, value: unknown) =>
    page.evaluate(
      ([name, next]) => (K as unknown as Core).store.set(name as 'blitzOn', next as boolean),
      [key, value],
    );
  const expectStreams = (count: number) => expect.poll(() => countOpenStreams(page)).toBe(count);
  await waitForPicture(page);
  await expectStreams(1);
  await set('visibility', false);
  await expectStreams(0);
  await set('visibility', true);
  await expectStreams(1);

  // A strike of an archive day on the high seas, where no line of the map lies over it.
  const dayTs = (Math.floor(Date.now() / 86_400_000) - 3) * 86_400_000;
  // Undoes the scaling of `toRow`: a y of 131072, half of 2^18, is the equator. Of the strikes for
  // 00:55 that day, the last one that passes the filter is taken.
  const struck = (await findStrikes(dayTs + 55 * 60_000))
    .map(([tenths, x, y]) => ({
      ts: 100 * tenths,
      lat: (y / 2 ** 18) * 180 - 90,
      lon: (x / 2 ** 18) * 360 - 180,
    }))
    .findLast(({ lat, lon }) => readGround(lat, lon).coast === 0)!;
  // `void` keeps the return value of `setView` from being sent back to the test.
  await page.evaluate(
    ({ lat, lon }) => void (K as unknown as Core).map.map.setView([lat, lon], 10, { animate: false }),
    struck,
  );
  await set('satelliteMode', 'IRBT');
  await set('archiveTimestamp', dayTs);
  await set('archiveOn', true);
  // Entering the archive sets the time to the start of the day. The strike's own time is set after
  // that, or it would be overwritten.
  await page.waitForFunction((ts) => (K as unknown as Core).store.get('radsatTimestamp') === ts, dayTs);
  await set('radsatTimestamp', struck.ts);
  await waitForPicture(page);
  // White means that even the lowest channel is above 215.
  const isWhite = async () => Math.min(...(await readMapPixels(page, [struck]))[0]!) > 215;
  await expect.poll(isWhite, { timeout: 90_000 }).toBe(true);
  await expectStreams(0);
  const withBolt = await readMapPixels(page, [struck]);
  await set('blitzOn', false);
  // The pixel must change when lightning is off, which shows that the white came from the bolt and
  // not from a cloud.
  await expect.poll(() => readMapPixels(page, [struck])).not.toEqual(withBolt);
  await set('blitzOn', true);

  await set('archiveOn', false);
  await expectStreams(1);
  await set('overlay', 'temp');
  // With the player gone, the stream must be closed and the objects on the GPU released.
  await page.locator('#plugin-radar-plus').waitFor({ state: 'detached' });
  await expectStreams(0);
  await expect.poll(async () => (await countLeftovers(page)).gpuObjects).toBe(0);
  expect(app.complaints.filter((text) => !text.includes('503'))).toEqual([]);
  await app.close();
});
