/** Films how a favourite and an alert are added, for the sample media host. `npm run build && npx tsx tools/recordHelp.ts` */
import '../sandbox/server/setBuildConstants';
import { mkdirSync, writeFileSync } from 'node:fs';
import { createCanvas, GifEncoder, loadImage, type Canvas } from '@napi-rs/canvas';
import { chromium, type Locator, type Page } from 'playwright';
import type * as core from '../core/index';
import { serveApp } from '../sandbox/server/serveApp';
import { prepareStorage, screens } from '../tests/support/devices';
// @ts-expect-error plain JavaScript, so that the start scripts run before anything is installed
import { benchFlags, requireChromium } from './chromium.mjs';
import { desktopPagePath } from './page';

/**
 * K exists only inside the page. Functions handed to the page may use it; code that runs here may
 * not.
 */
declare const K: typeof core;

const folder = new URL('../sandbox/albums/a/', import.meta.url);
/**
 * How long a picture stays, in the GIF as well as in the film.
 */
const frameMs = 1400;
const takes = [
  { path: '/', screen: screens.phone, width: 240, gif: 'FAVS-mobile1.gif', film: 'add-alert-mobile.mp4' },
  {
    path: desktopPagePath,
    screen: { viewport: { width: 960, height: 600 } },
    width: 480,
    gif: 'FAVS-Desktop-short.gif',
    film: 'add-alert-desktop.mp4',
  },
];

const { url } = await serveApp(0);
const browser = await chromium.launch({ executablePath: requireChromium(), args: benchFlags });

/** The page as it is, with a ring where the next tap goes. */
async function takeFrame(page: Page, width: number, target?: Locator): Promise<Canvas> {
  await target?.waitFor();
  // The map's loader has to be gone before the picture is taken, and a further 2.5 seconds let the
  // page settle.
  await page.waitForFunction(() => !K.store.get('tileLayerLoaderPresent'));
  await page.waitForTimeout(2500);
  const viewport = page.viewportSize()!;
  const scale = width / viewport.width;
  // The height is rounded to an even number, which the film's H.264 format needs with its halved
  // colour resolution. A viewport of 960 by 600 at width 480 gives 300.
  const canvas = createCanvas(width, 2 * Math.round((viewport.height * scale) / 2));
  const context = canvas.getContext('2d');
  context.imageSmoothingQuality = 'high';
  context.drawImage(await loadImage(await page.screenshot()), 0, 0, canvas.width, canvas.height);
  // The box is measured in the viewport's pixels, so it is scaled like the picture. Without a
  // target, or with a hidden one, no ring is drawn.
  const box = await target?.boundingBox();
  if (box) {
    Object.assign(context, { fillStyle: 'rgba(255, 178, 36, 0.3)', strokeStyle: '#ffb224', lineWidth: 3 });
    context.arc((box.x + box.width / 2) * scale, (box.y + box.height / 2) * scale, 17, 0, 2 * Math.PI);
    context.fill();
    context.stroke();
  }
  return canvas;
}

function encodeGif(frames: Canvas[]): Buffer {
  // The first frame sets the size for all, so the list may not be empty and its frames must be
  // equally large.
  const { width, height } = frames[0]!;
  const encoder = new GifEncoder(width, height, { repeat: 0 });
  for (const frame of frames) {
    const { data } = frame.getContext('2d').getImageData(0, 0, width, height);
    encoder.addFrame(new Uint8Array(data), width, height, { delay: frameMs });
  }
  return encoder.finish();
}

/** The browser is the encoder: it records a canvas on which the frames are shown in turn. */
async function encodeFilm(frames: Canvas[]): Promise<Buffer> {
  const page = await browser.newPage();
  // The function runs in the page and sees nothing of this module. Pictures therefore travel as
  // data URLs, and the duration is passed along under its own name.
  const bytes = await page.evaluate(
    async ({ pictures, width, height, frameMs }) => {
      const canvas = Object.assign(document.createElement('canvas'), { width, height });
      const context = canvas.getContext('2d')!;
      const options = { mimeType: 'video/mp4;codecs=avc1.42E01E', videoBitsPerSecond: 500_000 };
      const recorder = new MediaRecorder(canvas.captureStream(), options);
      // The listener is in place before recording starts. As start gets no interval, the data
      // arrives in one piece after stop.
      const recorded = new Promise<BlobEvent>((done) => recorder.addEventListener('dataavailable', done));
      recorder.start();
      for (const src of pictures) {
        const picture = Object.assign(new Image(), { src });
        await picture.decode();
        // A captured canvas yields new frames only when it is painted, so the same picture is
        // drawn again every 100 ms, 14 times in 1400 ms.
        for (let ms = 0; ms < frameMs; ms += 100) {
          context.drawImage(picture, 0, 0);
          await new Promise((done) => setTimeout(done, 100));
        }
      }
      recorder.stop();
      // A plain array of numbers can be serialised on its way back from the page.
      return [...new Uint8Array(await (await recorded).data.arrayBuffer())];
    },
    {
      pictures: frames.map((frame) => frame.toDataURL()),
      width: frames[0]!.width,
      height: frames[0]!.height,
      frameMs,
    },
  );
  await page.close();
  return Buffer.from(bytes);
}

mkdirSync(folder, { recursive: true });
for (const { path, screen, width, gif, film } of takes) {
  const page = await browser.newPage(screen);
  page.setDefaultTimeout(90_000);
  // The width tells the accounts of the two takes apart, film240 and film480.
  const account = {
    username: `film${width}`,
    email: `film${width}@example.com`,
    password: crypto.randomUUID(),
  };
  const answer = await page.request.post(`${url}/sandbox/account/api/register`, {
    data: { ...account, passwordConfirm: account.password },
  });
  const { userInfo, authHash } = await answer.json();
  const settings = {
    user: userInfo.userInfo,
    userToken: userInfo.token,
    authHash,
    unverifiedEmailBannerDismissedTs: Date.now(),
  };
  await prepareStorage(page);
  // Init scripts run before the page's own, so the app finds the account in its settings on the
  // first load. This has to be registered before goto.
  await page.addInitScript((settings) => {
    for (const [key, value] of Object.entries(settings))
      localStorage.setItem(`settings_${key}`, JSON.stringify(value));
  }, settings);
  await page.goto(`${url}${path}#/46.686/7.863?46.4,7.9,7`);

  const star = page.locator('.search-input-icons .star > button');
  const findEntry = (name: string) => page.locator('.favourite-menu').getByRole('button', { name });
  // Returns two frames: the entry with a ring round it, and the page once the click has shown its
  // result.
  const filmEntry = async (name: string, result: Locator) => {
    if (!(await findEntry(name).isVisible())) await star.click();
    const before = await takeFrame(page, width, findEntry(name));
    // The menu may have closed while the frame was being taken, so it is opened again if needed.
    if (!(await findEntry(name).isVisible())) await star.click();
    await findEntry(name).click();
    await result.waitFor();
    return [before, await takeFrame(page, width)];
  };

  await page.locator('#plugin-detail.open table').first().waitFor();
  // This frame opens both the GIF and the film.
  const start = await takeFrame(page, width, star);
  const favourite = await filmEntry('Add to Favorites', page.locator('.is-favourite'));
  // Closes what the first entry left open before the second is filmed.
  await page.keyboard.press('Escape');
  const alert = await filmEntry('Alert for this spot', page.getByLabel('Alert name'));
  await page.close();
  writeFileSync(new URL(gif, folder), encodeGif([start, ...favourite]));
  writeFileSync(new URL(film, folder), await encodeFilm([start, ...alert]));
}
await browser.close();
// The server is not closed above, so the process is ended outright instead of waiting for it.
process.exit();
