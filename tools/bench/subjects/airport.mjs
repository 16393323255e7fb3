/*
 * Opens a place's forecast and then its airport screen, one airport after another in a single
 * still app, and sets the two opening times side by side. The first pair is reported alone, since
 * whatever a screen loads just once falls into it; the other six pairs go in as medians.
 */
import { median, openStillApp, report } from '../harness.mjs';

const airports = [
  ['ENGM', 60.19, 11.1],
  ['LKPR', 50.1, 14.26],
  ['LSZH', 47.46, 8.55],
  ['EDDM', 48.35, 11.79],
  ['LFPG', 49.01, 2.55],
  ['EGLL', 51.47, -0.46],
  ['LOWW', 48.11, 16.57],
];

/** From the request for a screen until the frame that shows what the selector names. */
async function timeOpening(page, ident, params, selector) {
  const ms = await page.evaluate(
    async ([ident, params, selector]) => {
      const start = performance.now();
      K.broadcast.emit('rqstOpen', ident, params);
      do await new Promise(requestAnimationFrame);
      while (!document.querySelector(selector));
      return performance.now() - start;
    },
    [ident, params, selector],
  );
  await page.waitForTimeout(1000);
  await page.evaluate((ident) => K.broadcast.emit('rqstClose', ident), ident);
  // A screen still in the document would satisfy the selector of the next opening in its first
  // frame.
  await page.waitForSelector(`#plugin-${ident}`, { state: 'detached' });
  return ms;
}

export default async function measureAirport() {
  const { page, close } = await openStillApp();
  const [metars, forecasts] = [[], []];
  for (const [id, lat, lon] of airports) {
    forecasts.push(await timeOpening(page, 'detail', { lat, lon }, '#plugin-detail .tr--temp td'));
    metars.push(await timeOpening(page, 'airport', { id }, '#plugin-airport .words'));
  }
  report('First tap until the METAR, against the forecast table', metars[0], forecasts[0], 1);
  // `median` sorts its argument in place; `slice` hands it a copy.
  report('Later taps', median(metars.slice(1)), median(forecasts.slice(1)), 1);
  await close();
}
