/*
 * Measures how the app copes with dense lightning, on pages where `makeStorms` replaces the strike
 * servers, the event stream and the clock. A first page times the intake of a batch and is closed,
 * so its strikes don't weigh on what follows. The second is used for panning, then for memory
 * while minutes of strikes are streamed in, and last for counting frames drawn at rest. The page
 * functions `timeStrikes` and `streamMinutes` move the faked clock forward, and it does not go
 * back within a page.
 */
import { appPath, inMb, median, pan, readPageBytes, report } from '../harness.mjs';
import { openPlayer, waitForPicture } from '../radarPlayer.mjs';

export const countsFrames = true;

/**
 * Runs before the app, and takes the place of the lightning servers and the clock: 50,000 strikes in the window of the
 * last hour and a half, all in and around the view, and as many a second from then on.
 */
function makeStorms() {
  const frameMs = 300_000;
  // About 9.26 strikes a second, so a frame of 300 seconds holds 2,778.
  const perSecond = 50_000 / (90 * 60);
  const { now } = Date;
  let aheadMs = 0;
  Date.now = () => now() + aheadMs;
  const createRow = (ts) => {
    // Strikes gather in 300 cells whose places follow from their number: cell 10 starts at
    // latitude 37 + 73.1 % 19 = 53.1 and longitude 2 + 37.7 % 16 = 7.7, with up to a third of a
    // degree of scatter.
    const cell = Math.floor(Math.random() * 300);
    const [lat, lon] = [
      37 + ((cell * 7.31) % 19) + Math.random() / 3,
      2 + ((cell * 3.77) % 16) + Math.random() / 3,
    ];
    // Time goes in tenths of a second, and each coordinate as an 18-bit share of its full range:
    // longitude 0 becomes 131,072.
    return [
      Math.floor(ts / 100),
      Math.floor(((lon + 180) / 360) * 2 ** 18),
      Math.floor(((lat + 90) / 180) * 2 ** 18),
      1,
    ];
  };
  const createFrame = () => {
    const count = Math.round(perSecond * 300);
    const records = Array.from({ length: count }, (_, i) => {
      const [, x, y] = createRow(0);
      // Two bytes hold the lower 16 bits of a coordinate; the fifth byte takes the top two bits of
      // both, x in bits 6 and 7, y in bits 4 and 5.
      return [
        (x >> 8) & 255,
        x & 255,
        (y >> 8) & 255,
        y & 255,
        ((x >> 16) << 6) | ((y >> 16) << 4),
        +(i > 0),
      ];
    });
    // The count is split into two bytes, high one first: 2,778 becomes 10 and 218.
    return [2, count >> 8, count & 255, ...records.flat()];
  };
  const getLastFrame = () => Math.floor(Date.now() / frameMs) * frameMs;
  const { fetch } = window;
  window.fetch = async (url, options) => {
    if (String(url).includes('/blitz/v3/5mins')) return new Response(Uint8Array.from(createFrame()));
    if (String(url).includes('/blitz/v3/60mins')) {
      const frames = Array.from({ length: 12 }, createFrame);
      // A frame is 3 + 6 × 2,778 = 16,671 bytes long, which fits the lower two of the four size
      // bytes; from 65,536 on, the zeros would be wrong.
      const sizes = frames.flatMap(({ length }) => [0, 0, length >> 8, length & 255]);
      return new Response(Uint8Array.from([1, 12, ...sizes, ...frames.flat()]));
    }
    if (String(url).includes('/blitz/v3/hot')) {
      return Response.json({ info: { lastFrame: getLastFrame() }, hotQueue: { values: [] } });
    }
    // The radar's frames move on with the clock, and with them the window.
    if (String(url).includes('/radar2/composite/minifest2'))
      return Response.json({ update: new Date(Date.now()) });
    // The faked clock soon runs past the real one, so a frame time in any other address is
    // replaced by one fixed frame from before the start, which real servers can already have.
    return fetch(String(url).replace(/\d{4}\/\d\d\/\d\d\/\d{4}/, firstFrame), options);
  };
  // At 10:07 the last frame is 10:05, and the one before it gives a path ending in `/1000`.
  const firstFrame = new Date(getLastFrame() - frameMs)
    .toISOString()
    .slice(0, 16)
    .replace(/[-T]/g, '/')
    .replace(':', '');
  let stream;
  // Keeps the newest stream at hand so that the functions below can send messages through it;
  // after `close` there is none, and sending would throw.
  window.EventSource = class extends EventTarget {
    static CLOSED = 2;
    constructor() {
      super();
      // eslint-disable-next-line @typescript-eslint/no-this-alias
      stream = this;
    }
    close() {
      stream = undefined;
    }
  };
  /** Fills the newest five minutes with so many strikes, and sends them again, as after a break of the stream. */
  globalThis.timeStrikes = async (count) => {
    // Each call fills the next five minutes: the clock jumps to one second before their end, and
    // the strikes cover their first 290 seconds, so none lies in the future.
    const start = getLastFrame() + frameMs;
    aheadMs += start + frameMs - 1000 - Date.now();
    const values = Array.from({ length: count }, (_, i) => createRow(start + (i * 290_000) / count));
    const data = JSON.stringify({ values, ts0: Date.now(), lastFrame: start });
    let ms = 0;
    for (let time = 0; time < 2; time++) {
      // Listeners run inside `dispatchEvent`, so this counts their synchronous work and leaves out
      // the pause after it.
      ms -= performance.now();
      stream.dispatchEvent(new MessageEvent('message', { data }));
      ms += performance.now();
      await new Promise((done) => setTimeout(done, 500));
    }
    return ms;
  };
  globalThis.streamMinutes = async (minutes) => {
    for (let step = 1; step <= minutes * 2; step++) {
      const values = Array.from({ length: 30 * perSecond }, (_, i) =>
        createRow(Date.now() + (i * 1000) / perSecond),
      );
      // The strikes were dated over the coming 30 seconds; moving the clock before sending puts
      // them in the past.
      aheadMs += 30_000;
      stream.dispatchEvent(
        new MessageEvent('message', { data: JSON.stringify({ values, lastFrame: getLastFrame() }) }),
      );
      // As the player's timer would.
      K.store.set('connection', true, { forceChange: true });
      await new Promise((done) => setTimeout(done, 20));
    }
    await new Promise((done) => setTimeout(done, 1500));
  };
}

async function measureBusyDay() {
  const { page, close } = await openPlayer(appPath.replace('?', '?radar,'), makeStorms);
  const take = async (count) => {
    const times = [];
    for (let i = 0; i < 5; i++) times.push(await page.evaluate((count) => timeStrikes(count), count));
    return median(times);
  };
  const few = await take(5000);
  report('Taking in 50,000 strikes, against 5,000', await take(50_000), few, 12);
  await close();
}

export default async function measureLightning() {
  await measureBusyDay();
  const app = await openPlayer(appPath.replace('?', '?radar,'), makeStorms);
  const { page, session } = app;
  const panWith = async (isOn) => {
    await page.evaluate((value) => K.store.set('blitzOn', value), isOn);
    await page.waitForTimeout(500);
    return pan(page);
  };
  const [off, on] = [[], []];
  // Off, on, on, off: a steady drift in speed weighs equally on both sides.
  for (const isOn of [false, true, true, false]) (isOn ? on : off).push(...(await panWith(isOn)));
  report('Frame while panning over 50,000 strikes', median(on), median(off), 1.3);

  await page.evaluate(() => K.store.set('blitzOn', true));
  // Watching the network would keep every answer in the page's memory.
  await session.send('Network.disable');
  const readAfter = async (minutes) => {
    await page.evaluate((count) => streamMinutes(count), minutes);
    // Radar frames that the sped-up clock has left under way would count, too.
    await waitForPicture(page);
    return readPageBytes(session);
  };
  const early = await readAfter(3);
  // These 27 minutes come on top of the first 3, which makes the 30 in the label.
  report('Page memory after 30 minutes of strikes', await readAfter(27), early, 1.05, inMb);

  for (const [name, key, value] of [
    ['lightning off', 'blitzOn', false],
    ['the page hidden', 'visibility', false],
    ['the archive open', 'archiveOn', true],
  ]) {
    await page.evaluate(([key, value]) => K.store.set(key, value), [key, value]);
    await page.waitForFunction(
      (isArchive) => K.store.get('radarCalendar').isArchive === isArchive,
      key === 'archiveOn',
    );
    await waitForPicture(page);
    await page.waitForTimeout(1500);
    const count = await page.evaluate(
      async ([key, value]) => {
        let frames = 0;
        const { unsubscribe } = K.map.map.engineMap.on('render', () => frames++);
        await new Promise((done) => setTimeout(done, 1500));
        unsubscribe();
        // Puts the setting back, so that the next case starts with this one undone.
        K.store.set(key, !value);
        return frames;
      },
      [key, value],
    );
    console.log(`Frames drawn at rest with ${name}: ${count}`);
  }
  await app.close();
}
