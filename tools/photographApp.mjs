/** Puts the README's picture together, `docs/kovra.jpg`: the app on a tablet and on a phone. `node tools/photographApp.mjs [LINK]` */
import { writeFileSync } from 'node:fs';
import { createCanvas, loadImage } from '@napi-rs/canvas';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { chromiumFlags, requireChromium } from './chromium.mjs';
import { returningUser, storeSettings } from './storedSettings.mjs';

/**
 * The part after # opens the app with the wind at 49.5, 12.0 and zoom 6, unless the command line
 * gives another link.
 */
const [link = '/#?wind,49.5,12.0,6'] = process.argv.slice(2);
const height = 720;
const screens = [
  { width: 1080, height, isMobile: true, hasTouch: true },
  { width: 340, height, isMobile: true, hasTouch: true },
];
const gap = 16;

/**
 * Port 0 lets the system choose a free one, which is why the address is read from resolvedUrls
 * below.
 */
const vite = await createServer({ logLevel: 'error', server: { port: 0, strictPort: false, ws: false } });
await vite.listen();
const browser = await chromium.launch({ executablePath: requireChromium(), args: chromiumFlags });

/**
 * The pages load side by side, yet Promise.all keeps the order of screens, so the tablet ends up
 * on the left.
 */
const pictures = await Promise.all(
  screens.map(async ({ isMobile, hasTouch, ...size }) => {
    const page = await browser.newPage({ viewport: size, screen: size, isMobile, hasTouch });
    page.setDefaultTimeout(120_000);
    await storeSettings(page, returningUser());
    // The server's address ends with a slash, so the link's own first character is dropped.
    await page.goto(vite.resolvedUrls.local[0] + link.slice(1));
    await page.waitForFunction(() => 'store' in K && document.body.className.includes('overlay-'));
    await page.waitForFunction(() => !K.store.get('tileLayerLoaderPresent'));
    await page.locator('.plugin-bottom.open').waitFor();
    // Comes on top of the conditions above, which do not tell when the picture has settled.
    await page.waitForTimeout(15_000);
    return loadImage(await page.screenshot());
  }),
);

/**
 * Starting at -gap leaves gaps just between the pictures: 1080 + 16 + 340 = 1436.
 */
const width = pictures.reduce((sum, picture) => sum + picture.width + gap, -gap);
const canvas = createCanvas(width, height);
const context = canvas.getContext('2d');
context.fillStyle = '#fff';
context.fillRect(0, 0, width, height);
let x = 0;
for (const picture of pictures) {
  context.drawImage(picture, x, 0);
  x += picture.width + gap;
}
writeFileSync(new URL('../docs/kovra.jpg', import.meta.url), await canvas.encode('jpeg', 82));
await browser.close();
await vite.close();
