/*
 * Says for each plugin how a test gets its screen into the state in which a user leaves it
 * half-way, or why no such visit is made. An object names the device, what the plugin is opened
 * with and the steps of `act`; a string is only a reason, so whoever reads the table has to tell
 * the two apart. The table needs an entry for every ident that `PluginIdent` lists. `act` gets the
 * page beside the screen's locator, which only `search` uses.
 */
import type { PluginIdent } from '@kovraCore';
import type { Locator, Page } from 'playwright';
import type { screens as devices } from './openApp';

/** A screen as its user leaves it half-way. */
export interface HalfWay {
  /**
   * Taken from the keys of the devices in openApp, so a device unknown there fails the type check;
   * the import is of types alone and loads nothing.
   */
  on: keyof typeof devices;
  params?: object;
  /** What the user does there. */
  act?: (screen: Locator, page: Page) => Promise<unknown>;
  /** What sends it, and a part of what the servers are to get. */
  send?: readonly [button: string, part: string];
}

const place = { lat: 47.377, lon: 8.542 };

/**
 * Reasons that several plugins have in common; one that holds for a single plugin stands in its
 * entry.
 */
const hasCase = 'see the cases of reload.test.ts';
const savesAll = 'what is chosen there is kept at once';
const isShown = 'only shows something';
const isPassing = 'comes by itself, or for one tap';
const ofLayer = 'comes with the layer of the map';
const isAlways = 'is always there';

/**
 * Yields an `act`. The button comes first, then the text goes into the search box and is not
 * submitted, so the search stays open with its word unfinished.
 */
const searchFor = (text: string) => async (screen: Locator) => {
  await screen.getByRole('button', { name: 'Search' }).click();
  await screen.getByRole('searchbox').fill(text);
};

/**
 * A gradient as the import takes it, written out as JSON: full red at 0, full blue at 50, each
 * colour with its opacity last.
 */
const red = [
  [0, [255, 0, 0, 255]],
  [50, [0, 0, 255, 255]],
];

/** Each by how a user gets half-way into it, in the order of the visits; a text says why there is no such visit. */
export const screens: Record<PluginIdent, HalfWay | string> = {
  articles: {
    on: 'phone',
    params: { id: 2047300 },
    // Fills the field without sending it. The same words stand in `send` as the part that the
    // servers are to get, so change both together. `first()` is needed wherever several fields may
    // match, as Playwright refuses to fill more than one.
    act: (screen) => screen.getByRole('textbox').first().fill('Half a comment'),
    send: ['Send', 'Half a comment'],
  },
  favs: { on: 'phone', act: searchFor('Zer') },
  dashboards: {
    on: 'phone',
    params: { mode: 'create' },
    act: (screen) => screen.getByRole('textbox').first().fill('Half a dashboard'),
    send: ['Save', 'Half a dashboard'],
  },
  alerts: { on: 'phone', act: searchFor('Zer') },
  'cap-alerts-detail': {
    on: 'phone',
    params: place,
    // Chosen by its position, so the entry depends on the order of the footer's buttons and not on
    // their words.
    act: (screen) => screen.locator('footer button').last().click(),
  },
  'avalanche-danger-detail': { on: 'phone', params: { regionId: 'ALP-30' } },
  airport: { on: 'phone', params: { id: 'LSZH', tab: 2 } },
  radiosonde: { on: 'phone', params: { id: 'radiosonde-111822' } },
  hurricanes: {
    on: 'phone',
    act: (screen) => screen.locator('.storm-strip button').last().click(),
  },
  'report-issue': { on: 'phone', act: (screen) => screen.getByRole('textbox').fill('Half a report') },
  webcams: {
    on: 'phone',
    async act(screen) {
      await screen.getByRole('button', { name: 'Filter by category' }).click();
      // Counts from 0, so this is the second choice; the click waits until the list has appeared.
      await screen.locator('.choices button').nth(1).click();
    },
  },
  'webcams-detail': {
    on: 'phone',
    params: { id: 94891 },
    // The second option: a select shows its first one unless told otherwise, and choosing that
    // again would change nothing.
    act: (screen) => screen.getByRole('combobox').first().selectOption({ index: 1 }),
  },
  garmin: { on: 'phone', act: (screen) => screen.locator('.tabs').getByText('Watch face').click() },
  distance: { on: 'phone', params: { coords: '46.9,7.4;47.5,8.5' } },
  upload: { on: 'phone', params: { id: 'sample-hike' } },
  menu: {
    on: 'phone',
    async act(screen) {
      // The search box is looked for only once its tab is chosen; the word typed there stays
      // unfinished.
      await screen.getByRole('tab', { name: 'Search' }).click();
      await screen.getByRole('searchbox').fill('clou');
    },
  },
  'nearest-webcams-mobile': {
    on: 'phone',
    params: place,
    // The third button, so the list around `place` must hold at least three.
    act: (screen) => screen.locator('.list').getByRole('button').nth(2).click(),
  },

  uploader: {
    on: 'desktop',
    async act(screen) {
      // A GeoJSON line of two points, with the longitude first: [7, 46] lies at 7° east and 46°
      // north, the other way round than `place` is written.
      const content = {
        type: 'LineString',
        coordinates: [
          [7, 46],
          [9, 48],
        ],
      };
      // The file exists only in memory and goes straight to the input, so neither a file on the
      // disk nor the system's dialog is needed.
      const buffer = Buffer.from(JSON.stringify(content));
      await screen
        .locator('input[type="file"]')
        .setInputFiles({ name: 'way.geojson', mimeType: 'text/plain', buffer });
      // Comes after the file, since filling waits for a text field and so allows for one that
      // shows up only then.
      await screen.getByRole('textbox').first().fill('Half a way');
    },
    send: ['Save file to cloud', 'Half a way'],
  },
  search: { on: 'desktop', act: (_, page) => page.locator('[data-ref="mainSearchInput"]').fill('Zermatt') },
  multimodel: {
    on: 'desktop',
    params: place,
    act: (screen) => screen.getByRole('button', { name: '15 days' }).click(),
  },
  'wind-trajectories': { on: 'desktop', params: place },
  // The map keeps its colours.
  colors: {
    on: 'desktop',
    async act(screen) {
      // A locator finds its button anew at each use, so the same one serves before and after the
      // import.
      const exchange = screen.getByRole('button', { name: 'Import / Export color' });
      await exchange.click();
      await screen.locator('textarea').fill(JSON.stringify(red));
      await screen.getByRole('button', { name: 'Import gradient' }).click();
      await exchange.click();
    },
  },

  'alerts-edit': hasCase,
  detail: hasCase,
  globe: hasCase,
  'map-selector': hasCase,
  rplanner: hasCase,
  sounding: hasCase,
  station: hasCase,
  'sun-moon': hasCase,
  login: 'see leftHalfway.test.ts',

  settings: savesAll,
  'developer-mode': savesAll,
  debug: 'is for developers',
  'delete-info': 'begins its count anew, which only protects',
  'external-plugins': isShown,
  'watch-faces': isShown,
  widgets: 'has the pages of garmin',
  'garmin-edge': isShown,
  info: isShown,
  share: isShown,

  accumulations: ofLayer,
  'avalanche-danger': ofLayer,
  'cap-alerts': ofLayer,
  'day-switcher': ofLayer,
  'fire-danger': ofLayer,
  'gl-particles': ofLayer,
  isolines: ofLayer,
  'levels-range': ofLayer,
  'mobile-calendar': ofLayer,
  'poi-libs': ofLayer,
  'progress-bar': ofLayer,
  'radar-plus': ofLayer,

  'embed-ui': isAlways,
  'mobile-ui': isAlways,
  'rhpane-top': isAlways,
  rhbottom: isAlways,
  'search-input': isAlways,

  'app-review-dialog': isPassing,
  consent: isPassing,
  contextmenu: isPassing,
  'distance-desktop': isPassing,
  'fav-layers': isPassing,
  'location-permission': isPassing,
  'nearest-stations': isPassing,
  'nearest-webcams': isPassing,
  onboarding: isPassing,
  'perf-overlay': isPassing,
  picker: isPassing,
  'picker-mobile': isPassing,
  'search-my-location': isPassing,
  'startup-articles': isPassing,
  'startup-debug': isPassing,
  'startup-live-alerts': isPassing,
  'startup-pin2hp': isPassing,
  'startup-promos': isPassing,
  'startup-weather': isPassing,
};
