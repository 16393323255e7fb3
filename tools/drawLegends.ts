/** Draws the legends of all layers side by side: `npx tsx tools/drawLegends.ts [language]`. */
import { mkdirSync } from 'node:fs';
import { chromium } from 'playwright';
import { createServer } from 'vite';
// @ts-expect-error plain JavaScript, so that the start scripts run before anything is installed
import { chromiumFlags, requireChromium } from './chromium.mjs';

/**
 * Goes as it stands into the picture's name, the page's `lang` and a string of its script, so it
 * must be a plain code such as `de`.
 */
const lang = process.argv[2] ?? 'en';
const picture = `.cache/legends-${lang}.png`;

/**
 * Runs in the browser with the app's own modules. Overlays with the same legend and colours get
 * one row for each unit, not one for each overlay; each row paints the legend twice, in columns
 * 390 and 320 pixels wide. The metric is set for each unit and put back afterwards.
 */
const page = `<!doctype html>
<html lang="${lang}">
  <style>
    body { height: auto; overflow: visible; padding: 16px; background: #7d8b99 }
    .row { display: grid; grid-template-columns: 180px 390px 320px; gap: 14px; margin-bottom: 7px }
  </style>
  <script type="module">
    import '/core/framework/styles/index.css';
    import { store } from '/core/foundation/settings/store.ts';
    import * as trans from '/core/foundation/texts/trans.ts';
    import { overlays } from '/core/catalogue/overlays.ts';
    store.set('lang', '${lang}');
    await trans.init();
    const seen = new Set();
    const addRow = (name, overlay) => {
      const row = document.body.appendChild(document.createElement('div'));
      row.className = 'row';
      row.append(name);
      for (let column = 0; column < 2; column++) {
        const legend = row.appendChild(document.createElement('div'));
        legend.className = 'metric-legend';
        overlay.paintLegend(legend);
      }
    };
    for (const overlay of Object.values(overlays)) {
      const legend = overlay.alternativeLegend ?? overlay.overlayMetric?.legend;
      const look = legend && JSON.stringify([legend, overlay.overlayColor.ident]);
      if (!legend || seen.has(look)) continue;
      seen.add(look);
      const before = overlay.metric;
      for (const unit of legend.description ?? ['']) {
        if (unit) overlay.setMetric(unit, true);
        addRow(overlay.ident + ' ' + unit, overlay);
      }
      overlay.setMetric(before, true);
    }
    document.title = 'drawn';
  </script>
  <body></body>
</html>`;

/**
 * Port 0 lets the system pick a free one, so a running development server is not in the way.
 */
const server = await createServer({ server: { port: 0, strictPort: false }, logLevel: 'error' });
await server.listen();
const browser = await chromium.launch({ executablePath: requireChromium(), args: chromiumFlags });
try {
  const tab = await browser.newPage({ viewport: { width: 950, height: 800 }, deviceScaleFactor: 2 });
  // No file stands behind this address: the route answers it with `page`. It lies on the server's
  // origin so that imports such as `/core/…` reach Vite.
  const address = `${server.resolvedUrls!.local[0]}legends`;
  await tab.route(address, (route) => route.fulfill({ contentType: 'text/html', body: page }));
  await tab.goto(address);
  // The script sets this title last, after the texts have loaded and all rows are painted. If it
  // fails before, the wait times out and `finally` still closes browser and server.
  await tab.waitForFunction(() => document.title === 'drawn');
  mkdirSync('.cache', { recursive: true });
  await tab.screenshot({ path: picture, fullPage: true });
  console.log(picture);
} finally {
  await browser.close();
  await server.close();
}
