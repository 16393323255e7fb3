import type { PluginIdent } from '@kovraCore';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { readPluginIdents } from '../../tools/pluginFolders';
import { countLeftovers, findLeftovers, watchLeftovers } from '../support/countLeftovers';
import { openApp, waitUntilDrawn, type OpenedApp } from '../support/openApp';

const place = { lat: 50.1, lon: 14.4, source: 'test' };

/** What a screen is opened with, where a place is not enough. Keep it sorted. */
const paramsByIdent: Partial<Record<PluginIdent, Record<string, unknown>>> = {
  airport: { id: 'LKPR' },
  'avalanche-danger-detail': { regionId: 'ALP-30' },
  radiosonde: { id: 'radiosonde-111822' },
  rplanner: { view: 'vfr', coords: '50,14;51,15' },
  upload: { content: '{"type": "Point", "coordinates": [14.4, 50.1]}', type: 'geojson' },
  'startup-articles': { data: { id: 1, title: 'A title' } },
  'startup-live-alerts': { alerts: [{ type: 'rain', title: 'Rain', body: 'Soon' }], coords: place },
  'startup-promos': { typeOfPromo: 'featured', data: { id: 1, content: '<p>A text</p>' } },
  'startup-weather': { coords: place, promises: { wx: { data: null } } },
  station: { id: 'ad-LSZH' },
  'webcams-detail': { id: 94891 },
};

/** These belong to a renderer, which opens them with what it draws. */
const ofRenderers: PluginIdent[] = ['gl-particles', 'isolines'];

/** These need the dot in the middle of the map, or the home column. */
const ofTouchScreens: PluginIdent[] = ['picker-mobile', 'distance', 'fav-layers'];

const idents = readPluginIdents() as PluginIdent[];

describe.each(['phone', 'desktop'] as const)('on a %s', (screen) => {
  let app: OpenedApp;

  beforeAll(async () => {
    app = await openApp('/#?50.1,14.4,5', screen, watchLeftovers);
    await waitUntilDrawn(app);
    const registered = await app.page.evaluate(() => Object.keys(K.plugins as object));
    expect(idents.toSorted()).toEqual(registered.toSorted());
    // Some windows hang on a bubble beside the point forecast.
    await app.page.evaluate(() =>
      document.body.insertAdjacentHTML(
        'beforeend',
        '<div data-plugin="nearest-webcams"></div><div data-plugin="nearest-stations"></div>',
      ),
    );
    expect((await countLeftovers(app.page)).pageListeners).toBeGreaterThan(0);
  });
  afterAll(() => app.close());

  /** A screen that is always there is closed and opened instead. */
  const openAndClose = (ident: PluginIdent) =>
    app.page.evaluate(
      async ([ident, params]) => {
        const { plugins } = K as unknown as typeof import('@kovraCore');
        const plugin = plugins[ident as 'menu'];
        const drawFrame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
        const open = () => plugin.open({ params });
        const close = () => plugin.close({ disableClosingAnimation: true });
        for (const step of plugin.isOpen ? [close, open] : [open, close]) {
          await step();
          await drawFrame();
        }
      },
      [ident, paramsByIdent[ident] ?? place] as const,
    );

  const leftOut: PluginIdent[] = [...ofRenderers, ...(screen === 'desktop' ? ofTouchScreens : [])];

  test.each(idents.filter((ident) => !leftOut.includes(ident)))(
    '%s opens without a complaint and leaves nothing behind',
    async (ident) => {
      app.complaints.length = 0;
      // What stays after the first time is code and styles, loaded for good.
      await openAndClose(ident);
      await expect.poll(() => findLeftovers(app.page, () => openAndClose(ident))).toEqual([]);
      expect(app.complaints).toEqual([]);
    },
  );
});
