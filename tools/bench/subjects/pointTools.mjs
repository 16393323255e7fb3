import { median, openStillApp, report } from '../harness.mjs';

export const countsFrames = true;

const place = { lat: 47, lon: 9 };

async function openScreen(page, ident, selector) {
  await page.evaluate(([ident, place]) => K.broadcast.emit('rqstOpen', ident, place), [ident, place]);
  await page.waitForSelector(selector);
}

/** Moves the time on, five minutes a frame, and gives the mean time of a frame. */
const dragTime = (page) =>
  page.evaluate(async () => {
    const [first, start, steps] = [K.store.get('timestamp'), performance.now(), 100];
    for (let step = 1; step <= steps; step++) {
      K.store.set('timestamp', first + step * 300_000);
      await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    }
    const time = (performance.now() - start) / steps;
    K.store.set('timestamp', first);
    return time;
  });

/** The median of several runs: a single halt of the machine would double the mean of one. */
async function dragTimeOften(page) {
  const times = [];
  for (let round = 0; round < 5; round++) {
    times.push(await dragTime(page));
    // The time goes back softly.
    await page.waitForTimeout(500);
  }
  return median(times);
}

/** Circles with a marker and gives the mean time of a frame, since the sun's figures are not renewed in each. */
const dragMarker = (page, selector) =>
  page.evaluate(async (selector) => {
    const marker = document.querySelector(selector);
    const { x, y } = marker.getBoundingClientRect();
    const send = (type, step) => {
      const [clientX, clientY] = [x + 60 * Math.sin(step / 9), y + 60 * Math.cos(step / 9) - 60];
      marker.dispatchEvent(
        new MouseEvent(type, { bubbles: true, cancelable: true, buttons: 1, clientX, clientY }),
      );
    };
    const [start, steps] = [performance.now(), 300];
    send('mousedown', 0);
    for (let step = 1; step <= steps; step++) {
      send('mousemove', step);
      await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    }
    const time = (performance.now() - start) / steps;
    send('mouseup', steps);
    if (marker.getBoundingClientRect().x === x) throw new Error(`${selector} was not dragged`);
    return time;
  }, selector);

export default async function measurePointTools() {
  const { page } = await openStillApp();

  await page.evaluate(({ lat, lon }) => {
    const icon = new T.DivIcon({ className: 'icon-dot plain-marker' });
    globalThis.plain = new T.Marker([lat, lon], { icon, draggable: true }).addTo(K.map.map);
  }, place);
  await dragMarker(page, '.plain-marker');
  const plain = await dragMarker(page, '.plain-marker');
  await page.evaluate(() => void globalThis.plain.remove());
  await openScreen(page, 'sun-moon', '#plugin-sun-moon.open');
  await dragMarker(page, '.point-handle');
  report(
    "Frame while dragging the sun's marker, against a plain one",
    await dragMarker(page, '.point-handle'),
    plain,
    1.5,
  );
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'sun-moon'));

  // The first round fetches the map's tiles for both.
  await dragTime(page);
  await openScreen(page, 'detail', '#plugin-detail.open canvas');
  const ofForecast = await dragTimeOften(page);
  await openScreen(page, 'sounding', '#plugin-sounding.open .curve');
  report(
    'Frame while dragging the time with the sounding, against the point forecast',
    await dragTimeOften(page),
    ofForecast,
    1.2,
  );
}
