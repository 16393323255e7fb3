/*
 * Measures the station's graph twice over: from the last byte of its answer until it is drawn,
 * against the meteogram of the detail screen, and the frames while it scrolls, against a plain
 * picture of it. A route handler keeps the answers, so that each round draws the same data. For
 * the second part the station is opened once more and stays open, with the picture laid over it
 * and hidden in turn.
 */
import { median, openStillApp, report, url } from '../harness.mjs';

export const countsFrames = true;

const station = { id: 'pws-CH100442' };
const place = { lat: 47.31, lon: 8.52, display: 'meteogram' };

/** From the last byte of the answer until the frame after the one in which the graph stands drawn. */
const measureDrawing = (page, ident, params, answerPath, canvasSelector) =>
  page.evaluate(
    async ([ident, params, answerPath, canvasSelector]) => {
      const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
      // The search below takes the first entry that matches, which would otherwise be that of an
      // earlier round.
      performance.clearResourceTimings();
      // Empties the cache of answers.
      K.store.emit('userToken', K.store.get('userToken'));
      K.broadcast.emit('rqstOpen', ident, params);
      // A canvas that nobody has sized is 300 pixels wide, so a width above 1000 tells that the
      // graph has been laid out.
      const isDrawn = () => document.querySelector(canvasSelector)?.width > 1000;
      while (!isDrawn()) await frame();
      await frame();
      const drawnAt = performance.now();
      const answer = performance.getEntriesByType('resource').find(({ name }) => name.includes(answerPath));
      // Both times count from the page's time origin. Taking them from the end of the answer
      // leaves out the delay that the route handler adds.
      return drawnAt - answer.responseEnd;
    },
    [ident, params, answerPath, canvasSelector],
  );

/**
 * Waits until the window has left the document. A canvas left over from it would pass for a drawn
 * graph at once in the next round.
 */
async function close(page, ident) {
  await page.waitForTimeout(500);
  await page.evaluate((ident) => K.broadcast.emit('rqstClose', ident), ident);
  await page.waitForSelector(`#plugin-${ident}`, { state: 'detached' });
}

/** The mean time of a frame over a second of scrolling. */
const scroll = (page, selector) =>
  page.$eval(selector, async (element) => {
    const start = performance.now();
    let frames = 0;
    for (; performance.now() - start < 1000; frames++) {
      // The position follows the clock and not the count of frames: from 1800 it falls by 1.5 px
      // per millisecond, to about 300 after a second. Slow frames thus cover the same distance in
      // fewer steps.
      element.scrollLeft = 1800 - 1.5 * (performance.now() - start) - (frames % 2);
      await new Promise(requestAnimationFrame);
    }
    return (performance.now() - start) / frames;
  });

/** Lays a picture of the graph over it, in a scroller of the same size. */
function coverWithPicture() {
  const { top, height } = document.querySelector('.station__timeline').getBoundingClientRect();
  const cover = document.createElement('div');
  cover.id = 'picture';
  // The inset sets the top and both sides and leaves the bottom to the height, so the cover lies
  // just over the timeline. Only the picture's width of 2100 px makes it scroll.
  cover.style.cssText = `position:fixed;z-index:99;inset:${top}px 0 auto;height:${height}px;overflow:auto hidden;background:#fff`;
  const image = new Image();
  image.src = document.querySelector('.station__timeline-graph canvas').toDataURL();
  image.style.cssText = `display:block;width:2100px;height:${height}px`;
  cover.append(image);
  document.body.append(cover);
  // The caller waits for this promise, so decoding does not fall into the first frames of
  // scrolling.
  return image.decode();
}

export default async function measureStation() {
  const { page } = await openStillApp();
  // Both answers come when the screen has moved in and the map is at rest, as they do over a real network.
  const answers = new Map();
  await page.route(/\/obs\/measurement\/|\/forecast\/point\/.*source=detail/, async (route) => {
    const { pathname, search } = new URL(route.request().url());
    // The key is the path without its query, so a path keeps its first answer even if the query
    // changes. This `fetch` runs in Node, where the page's route does not catch it again.
    if (!answers.has(pathname)) answers.set(pathname, await (await fetch(url + pathname + search)).text());
    await page.waitForTimeout(1000);
    await route.fulfill({ body: answers.get(pathname), contentType: 'application/json' });
  });
  const times = { station: [], meteogram: [] };
  const openStation = () =>
    measureDrawing(page, 'station', station, '/obs/', '.station__timeline-graph canvas');
  for (let round = 0; round < 6; round++) {
    const meteogram = await measureDrawing(
      page,
      'detail',
      place,
      'source=detail',
      '.main-table__data-table canvas',
    );
    await close(page, 'detail');
    const own = await openStation();
    await close(page, 'station');
    // The first round loads the code.
    if (!round) continue;
    times.meteogram.push(meteogram);
    times.station.push(own);
  }
  report('Station, from the answer to the drawn graph', median(times.station), median(times.meteogram), 1.5);

  // The time is not used here; the call only brings the graph back, as the last round closed it.
  await openStation();
  await page.waitForTimeout(1500);
  await page.evaluate(coverWithPicture);
  const frames = { station: [], picture: [] };
  for (let round = 0; round < 5; round++) {
    frames.picture.push(await scroll(page, '#picture'));
    // This works because the cover's own style sets no `display`, which would win over the
    // attribute. The real timeline then lies uncovered for its turn.
    await page.$eval('#picture', (cover) => (cover.hidden = true));
    frames.station.push(await scroll(page, '.station__timeline__scroller'));
    await page.waitForTimeout(600);
    await page.$eval('#picture', (cover) => (cover.hidden = false));
  }
  report('Station, frame while scrolling', median(frames.station), median(frames.picture), 1.3);
}
