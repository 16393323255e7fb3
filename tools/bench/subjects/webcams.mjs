/*
 * Measures the webcam viewer in two ways: the time of a step between loaded frames, against
 * swapping two decoded pictures in a bare page, and the page's memory after playing many webcams,
 * against that after the first two. The list, the details and the frames' addresses are fetched
 * outside of the page, and only webcams with the full timelapse are used. The bare page is closed
 * before the app opens.
 */
import { inMb, median, openPage, openStillApp, readPageBytes, report, url } from '../harness.mjs';

export const countsFrames = true;

const service = `${url}/sandbox/data-node/webcams`;
const getJson = async (path) => (await fetch(service + path)).json();

async function showWebcam(page, id) {
  await page.evaluate((id) => K.broadcast.emit('rqstOpen', 'webcams-detail', { id }), id);
  // Not `waitForSelector`: the handle that it yields would keep the viewer in memory.
  await page.locator('.webcam-viewer [aria-valuenow="72"]').waitFor();
}

/** Runs in the page: the times from a step until the frame after it has been painted. */
async function timeSteps(urls) {
  // With addresses, the pictures are decoded beforehand and the steps swap them. With an empty
  // list, the same loop presses arrow keys in the viewer, so both figures come from the same clock
  // and pauses.
  const pictures = await Promise.all(
    urls.map(async (src) => {
      const picture = Object.assign(new Image(), { src, style: 'width: 100%' });
      await picture.decode();
      return picture;
    }),
  );
  const times = [];
  for (let step = 0; step < 48; step++) {
    await new Promise((done) => setTimeout(done, 100));
    const start = performance.now();
    // Eight steps back and eight forward, three times over, so the stepping ends where it began.
    const key = step % 16 < 8 ? 'ArrowLeft' : 'ArrowRight';
    if (pictures.length) document.body.replaceChildren(pictures[step % 2]);
    else document.dispatchEvent(new KeyboardEvent('keydown', { key }));
    await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    times.push(performance.now() - start);
  }
  return times;
}

export default async function measureWebcams() {
  const { cams } = await getJson('/v2.0/list?nearby=46.7,8&limit=30');
  const details = await Promise.all(cams.map(({ id }) => getJson(`/v2.0/detail/${id}`)));
  const ids = details.filter(({ timelapseType }) => timelapseType === 'all').map(({ id }) => id);
  const frames = await getJson(`/v3.0/archive/${ids[0]}?imageSize=mobile`);

  const bare = await openPage('/sandbox/media/outside-page/bare');
  // The last two frames of the same webcam that the app shows first.
  const pair = frames.slice(-2).map(({ url }) => url);
  const swaps = await bare.page.evaluate(timeSteps, pair);
  await bare.close();

  const { page, session, close } = await openStillApp();
  // Watching the network would keep every answer in the page's memory.
  await session.send('Network.disable');
  await showWebcam(page, ids[0]);
  await page.waitForTimeout(3000);
  const stepMs = median(await page.evaluate(timeSteps, []));
  report('A step to a loaded frame', stepMs, median(swaps), 1.5);

  // Plays the given webcams one after another without closing the viewer between them, then closes
  // everything and weighs the page. The weighing must wait until the window has left the document,
  // or the viewer's own memory would count.
  async function playAndWeigh(ids) {
    for (const id of ids) {
      await showWebcam(page, id);
      await page.locator('.webcam-viewer select').last().selectOption({ label: '7× Speed' });
      await page.locator('.webcam-viewer .play').dispatchEvent('click');
      // The viewer opens at 72, so a lower value tells that it is playing, and one above 3 that it
      // has got past the first frames.
      await page.waitForFunction(() => {
        const frame = Number(document.querySelector('.webcam-viewer [role=slider]').ariaValueNow);
        return frame > 3 && frame < 72;
      });
    }
    // Closing the last one would lead to the one before.
    await page.evaluate(() => K.pluginsCtrl.closeAllPlugins());
    await page.waitForSelector('#plugin-webcams-detail', { state: 'detached' });
    return readPageBytes(session);
  }
  // The first two webcams load what all of them share. The 18 that follow should add little to
  // this, and a viewer that stays in memory would show as growth.
  const early = await playAndWeigh(ids.slice(0, 2));
  report('Page memory after 20 webcams played', await playAndWeigh(ids.slice(2, 20)), early, 1.05, inMb);
  await close();
}
