/*
 * Checks that parts of the app which show the same stored value stay in agreement when something
 * else changes it. For each control two pages receive the same changes: one has the control open
 * meanwhile, the other opens it only afterwards, and both must say the same. Two further tests
 * deal with the chosen hour while other layers are on the map. A server with a fixed day and
 * stopped clocks keeps the pages comparable. Pages are shared by the controls of a screen, so
 * stored values carry over from one control to the next and their order matters.
 */
import type { Page } from 'playwright';
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from 'vitest';
import type * as core from '../../core/index';
import { serveOnFixedDay, type FixedDay } from '../stress/serveOnFixedDay';
import { openApp, waitUntilDrawn, type OpenedApp } from '../support/openApp';

declare const K: typeof core;

/** Clocks stand still here: a new picture, model run or day would come to one page sooner than to the other. */
const present = '2026-01-20T13:10Z';
/** What both pages begin with, some days before any forecast ends. */
const startTime = Date.parse('2026-01-21T14:00Z');
/**
 * 29 hours after the start, so that both the day and the hour differ in what a control says.
 */
const laterTime = Date.parse('2026-01-22T19:00Z');

/**
 * One control and the changes it must follow. Both `open` and the functions in `changes` are run
 * in the page as text, so they may use `K` and their argument but no constant of this file.
 */
interface Control {
  /** Brings it: the page runs this text. */
  open: string;
  /** The buttons that unfold it. */
  buttons?: string[];
  /** Its elements. */
  at: string;
  /** What others do while it shows: another control, the planner, the address, an account. Each runs in the page. */
  changes: Record<string, (laterTime: number) => unknown>;
  /** A change of the overlay is among them, with which the control would come or go. */
  isOfOverlay?: boolean;
}

/**
 * Gives source text for the page and does nothing itself.
 */
const show = (overlay: core.OverlayIdent) => `K.store.set('overlay', '${overlay}')`;
/**
 * The parameters are written into the text as JSON, so only plain data can be passed.
 */
const open = (plugin: core.PluginIdent, params: object = {}) =>
  `K.plugins['${plugin}'].open({ params: ${JSON.stringify(params)} })`;

/**
 * Changes run from top to bottom, and each must alter what the control says compared with the one
 * before. A value that is already set would change nothing and fail.
 */
const onDesktop: Record<string, Control> = {
  'the bar of time': {
    open: show('wind'),
    at: '#plugin-progress-bar',
    changes: { time: (ts) => K.store.set('timestamp', ts), clock: () => K.store.set('zuluMode', true) },
  },
  'the heights of flight dangers': {
    open: show('flightDangers'),
    at: '#plugin-levels-range .levels',
    changes: { band: () => K.store.set('levelsRange', '950h-600h') },
  },
  'the hours of a sum': {
    open: show('rainAccu'),
    at: '#plugin-accumulations',
    changes: { hours: () => K.store.set('acRange', 48), time: (ts) => K.store.set('timestamp', ts) },
  },
  'the days of the extreme forecast': {
    open: show('efiTemp'),
    at: '#plugin-day-switcher',
    changes: {
      // The layer changes to another one of the same control, which therefore stays to be read.
      quantity: () => K.store.set('overlay', 'efiWind'),
      time: (ts) => K.store.set('timestamp', ts),
    },
    isOfOverlay: true,
  },
  'the kinds of fire danger': {
    open: show('fwi'),
    at: '#plugin-fire-danger .switches',
    changes: { fuel: () => K.store.set('overlay', 'dfm100h') },
    isOfOverlay: true,
  },
  'the days of warnings': {
    open: show('capAlerts'),
    at: '#plugin-cap-alerts',
    changes: { day: () => K.store.set('capDisplay', 'tomm') },
  },
  'the player of the satellite': {
    open: show('satellite'),
    at: '#plugin-radar-plus .player',
    changes: {
      mode: () => K.store.set('satelliteMode', 'IRBT'),
      radar: () => K.store.set('satelliteRadarEnabled', true),
    },
  },
  'the columns beside the map': {
    open: show('wind'),
    at: '#plugin-rhpane-top, #plugin-rhbottom',
    changes: {
      // The level comes before the model and the overlay, which may set it anew when they arrive.
      // The overlay comes last.
      level: () => K.store.set('level', '500h'),
      model: () => K.store.set('product', 'gfs'),
      lines: () => K.store.set('isolinesOn', true),
      particles: () => K.store.set('particlesAnim', 'on'),
      // Steps on from whatever unit is set, so the pages agree only if each runs it equally often.
      unit: () => K.metrics.wind.cycleMetric(),
      overlay: () => K.store.set('overlay', 'temp'),
    },
    isOfOverlay: true,
  },
  'the planner': {
    // A flight would choose the band itself.
    open: open('rplanner', { view: 'boat', coords: '47.5,7.5;46.5,8.5;45.5,10.5' }),
    at: '#plugin-rplanner .box, #plugin-rplanner section',
    changes: {
      overlay: () => K.store.set('overlay', 'flightDangers'),
      band: () => K.store.set('levelsRange', '850h-500h'),
      hour: (ts) => K.store.set('timestamp', ts, { UIident: 'map' }),
      // 36 minutes after 19:00 is 19:36, past the half hour, and the planner has to say something
      // new again.
      nextHour: (ts) => K.store.set('timestamp', ts + 36 * 60_000, { UIident: 'map' }),
      unit: () => K.metrics.speed.cycleMetric(),
      symbols: () => K.store.set('rplannerDir', 'vertical'),
    },
  },
  'the settings': {
    open: open('settings'),
    buttons: ['text=Start-up layer and location', 'text=Location forecast preferences'],
    at: '#plugin-settings',
    changes: {
      unit: () => K.metrics.temp.cycleMetric(),
      // The store takes the object as a whole, so the other fields are copied along with the new
      // width.
      particles: () => K.store.set('particles', { ...K.store.get('particles'), width: 1.5 }),
      speed: () => K.store.set('animationSpeed', 'fast'),
      hours: () => K.store.set('hourFormat', '12h'),
      labels: () => K.store.set('englishLabels', true),
      grid: () => K.store.set('graticule', true),
      greeting: () => K.store.set('showWeather', true),
      position: () => K.store.set('latlon', true),
      elevation: () => K.store.set('showPickerElevation', true),
      direction: () => K.store.set('numDirection', true),
      // Here `false` is the change, because the bar of time has left `zuluMode` at `true` on both
      // pages.
      clock: () => K.store.set('zuluMode', false),
      flow: () => K.store.set('radSatFlowOn', false),
      precipitation: () => K.store.set('radarRenderPType', false),
      // The place is stored before the start-up refers to it. Both belong to one change, so their
      // effect is checked together.
      home: () => {
        K.store.set('homeLocation', { id: 'gone', title: 'Cabin', lat: 46, lon: 8 });
        K.store.set('startUp', 'location');
      },
      zoom: () => K.store.set('startUpZoom', 7),
      layer: () => K.store.set('startUpOverlay', 'temp'),
      isFixed: () => K.store.set('detailDefaultEnabled', true),
      model: () => K.store.set('detailDefaultProduct', 'iconD2'),
      display: () => K.store.set('detailDefaultDisplay', 'airgram'),
      isStepFixed: () => K.store.set('detailRememberLast', true),
      step: () => K.store.set('detailDefault1h', true),
      days: () => K.store.set('detailDefaultExtended', true),
    },
  },
  'the menu': {
    open: open('menu'),
    at: '#plugin-menu',
    changes: {
      // The columns beside the map have already switched the lines on, so it is the type that
      // makes the difference here.
      lines: () => {
        K.store.set('isolinesType', 'temp');
        K.store.set('isolinesOn', true);
      },
      points: () => K.store.set('pois', 'metars'),
      // Turns round whatever is set at the moment, so it is a change whichever state the earlier
      // controls have left.
      particles: () => K.store.set('particlesAnim', K.store.get('particlesAnim') === 'on' ? 'off' : 'on'),
      overlay: () => K.store.set('overlay', 'clouds'),
    },
  },
  'what the app tells about its data': {
    open: open('info'),
    at: '#plugin-info section:first-of-type',
    changes: { model: () => K.store.set('product', 'icon') },
  },
  'the ways of the wind': {
    open: open('wind-trajectories', { lat: 50, lon: 14 }),
    at: '#plugin-wind-trajectories .levels, #plugin-wind-trajectories .footer',
    changes: {
      hours: () => K.store.set('windTrajectoriesDuration', 12),
      levels: () => K.store.set('windTrajectoriesLevels', ['850h']),
    },
  },
};

/**
 * These controls run on two pages of their own, so nothing that the desktop's controls stored is
 * set here.
 */
const onPhone: Record<string, Control> = {
  'the strip of time': {
    open: show('wind'),
    at: '#plugin-mobile-calendar',
    changes: { time: (ts) => K.store.set('timestamp', ts), clock: () => K.store.set('zuluMode', true) },
  },
  'the hours of a sum': {
    open: show('rainAccu'),
    at: '#plugin-accumulations',
    changes: { hours: () => K.store.set('acRange', 48), time: (ts) => K.store.set('timestamp', ts) },
  },
  'the menu': {
    open: open('menu'),
    at: '#plugin-menu',
    changes: {
      // The overlay comes before the level, since arriving late it would undo the level.
      overlay: () => K.store.set('overlay', 'temp'),
      level: () => K.store.set('level', '500h'),
      model: () => K.store.set('product', 'gfs'),
      lines: () => K.store.set('isolinesOn', true),
    },
  },
  'the planner': {
    open: open('rplanner', { view: 'vfr', coords: '47.5,7.5;46.5,8.5;45.5,10.5' }),
    at: '#plugin-rplanner .bar, #plugin-rplanner section',
    changes: {
      hour: (ts) => K.store.set('timestamp', ts, { UIident: 'map' }),
      nextHour: (ts) => K.store.set('timestamp', ts + 36 * 60_000, { UIident: 'map' }),
      unit: () => K.metrics.speed.cycleMetric(),
    },
  },
  "the forecast's settings": {
    open: open('detail', { lat: 20, lon: -150 }),
    buttons: ['#plugin-detail .bar button', '#plugin-detail .link:has-text("Settings")'],
    at: '#plugin-detail .settings',
    changes: {
      isFixed: () => K.store.set('detailDefaultEnabled', true),
      display: () => K.store.set('detailDefaultDisplay', 'airgram'),
      model: () => K.store.set('detailDefaultProduct', 'iconD2'),
      sync: () => K.store.set('detailSyncTimeWithMap2', false),
    },
  },
};

/**
 * Started once and used by both screens and by the test of the tools; the last test runs a second
 * one for another time.
 */
let day: FixedDay;
beforeAll(async () => {
  day = await serveOnFixedDay(present);
});
afterAll(() => day.stop());

/**
 * The default is evaluated at each call, so it finds the `day` that `beforeAll` has set.
 */
async function openPage(screen: 'phone' | 'desktop', { url, stopClockOf } = day) {
  // A zone that differs from UTC makes the change of clock visible: in January 14:00Z is 15:00 in
  // Zurich.
  const context = { baseURL: url, timezoneId: 'Europe/Zurich' };
  const app = await openApp('/#?wind,50.0,14.0,5', screen, stopClockOf, { context });
  await waitUntilDrawn(app);
  // Set once the map is drawn, so that starting up does not come after it.
  await app.page.evaluate((ts) => K.store.set('timestamp', ts), startTime);
  return app;
}

/** All that the elements say to eyes and ears. */
const listen = (page: Page, selector: string) =>
  page.evaluate((selector) => {
    // States that a screen reader tells although they are not in the text.
    const states = ['checked', 'pressed', 'selected', 'current', 'valuetext'];
    const describe = (element: Element): string[] => {
      const isField = element instanceof HTMLInputElement || element instanceof HTMLSelectElement;
      // Takes only the element's own text. Descendants are visited themselves, and `textContent`
      // would repeat their words for each ancestor.
      const texts = [...element.childNodes].map((node) =>
        node.nodeType === Node.TEXT_NODE ? node.nodeValue : '',
      );
      // Missing attributes, blanks and the `false` of an element that is no field are dropped. A
      // button with the text " 48h " and `aria-pressed="true"` gives "48h" and "true".
      return [
        ...texts,
        ...states.map((state) => element.getAttribute(`aria-${state}`)),
        isField && element.value,
      ].flatMap((text) => (text && text.trim() ? [text.trim()] : []));
    };
    // The matched elements count as well as what is inside them. If nothing matches, the result is
    // an empty string, not an error.
    return [...document.querySelectorAll(selector)]
      .flatMap((root) => [root, ...root.querySelectorAll('*')])
      .flatMap(describe)
      .join(' | ');
  }, selector);

describe.each([
  ['desktop', onDesktop],
  ['phone', onPhone],
] as const)('on a %s', (screen, controls) => {
  let apps: OpenedApp[];
  // One pair of pages serves all controls of a screen. Both get the same changes in the same
  // order, which keeps their stored values in step.
  beforeAll(async () => {
    apps = await Promise.all([openPage(screen), openPage(screen)]);
  });
  afterAll(() => Promise.all(apps.map((app) => app.close())));

  test.each(Object.entries(controls))('%s', async (_, control) => {
    const { open, buttons = [], at, changes, isOfOverlay } = control;
    // The first page has the control open during the changes, the second opens it after them.
    const [page, laterPage] = apps.map((app) => app.page) as [Page, Page];
    const bring = async (page: Page) => {
      // `void` drops the result, so the call neither waits for a promise nor tries to bring a
      // plugin's return value over here.
      await page.evaluate(`void ${open}`);
      // Not by the pointer: a screen that still moves in would shift below it.
      for (const button of buttons) await page.locator(button).first().dispatchEvent('click');
      await page.locator(at).first().waitFor();
    };
    // An overlay or a model comes late, and would undo a level that was chosen before it is there.
    const change = (page: Page, name: string) =>
      page.evaluate(`Promise.resolve((${changes[name]})(${laterTime})).then(() => {})`);

    // Earlier controls have moved the hour. Both pages return to the start, or setting the later
    // time again would change nothing.
    await Promise.all(apps.map(({ page }) => page.evaluate((ts) => K.store.set('timestamp', ts), startTime)));
    await bring(page);
    for (const name of Object.keys(changes)) {
      // Read anew before each change, so that each has to show an effect of its own.
      const before = await listen(page, at);
      await change(page, name);
      // The elements follow the store with some delay, hence the polling. The name of the change
      // appears in the message if nothing happens.
      await expect.poll(() => listen(page, at), { message: name }).not.toBe(before);
    }
    for (const name of Object.keys(changes)) await change(laterPage, name);
    // Leaves only after the second page has had the changes too, or the pages would differ for the
    // controls that follow.
    if (isOfOverlay) return;
    // It says what it would if it had come only now.
    await bring(laterPage);
    // Both are read again in each round, as either may still be settling. If they differ, both
    // texts are returned, so that a failure shows them side by side.
    const compare = async () => {
      const [said, expected] = await Promise.all([listen(page, at), listen(laterPage, at)]);
      return said === expected ? 'the same' : [said, expected];
    };
    await expect.poll(compare).toBe('the same');
  });
});

/** What the map shows, and whose hour holds beside it: the one chosen before, or that of the player. */
const hoursBeside: [core.OverlayIdent, 'chosen' | 'played', isArchive?: boolean][] = [
  ['wind', 'chosen'],
  ['capAlerts', 'chosen'],
  ['topoMap', 'chosen'],
  ['drought40', 'chosen'],
  ['efiTemp', 'chosen'],
  ['radar', 'played'],
  ['satellite', 'played'],
  ['radar', 'played', true],
];

test('tools for a place have the hour that the user has chosen, whatever time the map shows', async () => {
  const app = await openPage('desktop');
  // Closes the page even when an expectation fails.
  onTestFinished(app.close);
  const { page } = app;
  // Keeps the latest `startTime` that any request carried; requests without one leave it as it
  // was.
  let asked = '';
  page.on('request', (request) => (asked = new URL(request.url()).searchParams.get('startTime') ?? asked));
  const readTime = (tool: core.PluginIdent) => page.locator(`#plugin-${tool} time`).getAttribute('datetime');
  const tools: core.PluginIdent[] = ['sounding', 'sun-moon', 'wind-trajectories'];
  // The tools are opened once and stay open, so that they have to follow each layer that comes
  // after.
  for (const tool of tools) await page.evaluate(`void ${open(tool, { lat: 50, lon: 14 })}`);
  for (const [overlay, whose, isArchive = false] of hoursBeside) {
    await page.evaluate(
      async ([overlay, isArchive]) => {
        // Waits for the overlay first, so that the archive is switched for the layer that is
        // there.
        await K.store.set('overlay', overlay);
        K.store.set('archiveOn', isArchive);
      },
      [overlay, isArchive] as const,
    );
    const findWrong = async () => {
      const played = await page.evaluate(() => K.store.get('radsatTimestamp'));
      // More than twelve hours before the present counts as archive, so with 13:10Z the border is
      // 01:10Z of the same day.
      const isInArchive = played < Date.parse(present) - 12 * 3_600_000;
      // Without this, tools that still agree with the player's former time would pass before it
      // has moved to or from the archive.
      if (whose === 'played' && isInArchive !== isArchive) return 'the player is not there yet';
      // The text includes milliseconds, as in "2026-01-21T14:00:00.000Z", and the tools must give
      // the time in exactly this form.
      const expected = new Date(whose === 'chosen' ? startTime : played).toISOString();
      // Two tools are read by their `time` element, and the third value is the hour last asked of
      // the server.
      const said = [await readTime('sounding'), await readTime('sun-moon'), asked];
      return said.every((time) => time === expected) ? 'none' : [...said, expected];
    };
    await expect.poll(findWrong, { message: overlay }).toBe('none');
    if (isArchive) await page.getByText('No Data', { exact: true }).waitFor();
  }
});

test('a look at another layer changes neither the chosen hour nor the hours of a sum', async () => {
  // Then the newest analysis is one of the day before.
  const night = await serveOnFixedDay('2026-01-20T23:30Z');
  onTestFinished(night.stop);
  // Screen, layer, the control that belongs to it, and the layers to look at meanwhile. None of
  // those may have the control, because its going and coming marks when a change is complete.
  const looks = [
    ['desktop', 'wind', '#plugin-progress-bar', ['sst']],
    ['phone', 'rainAccu', '#plugin-accumulations', ['sst', 'capAlerts', 'aqi', 'ccl']],
  ] as const;
  for (const [screen, overlay, control, others] of looks) {
    const { page, close } = await openPage(screen, night);
    onTestFinished(close);
    // Unlike the outer `show`, this one acts at once and resolves when the store has taken the
    // overlay.
    const show = (overlay: core.OverlayIdent) =>
      page.evaluate((overlay) => K.store.set('overlay', overlay), overlay);
    const read = () => page.evaluate(() => [K.store.get('timestamp'), K.store.get('acRange')]);
    await show(overlay);
    await page.locator(control).waitFor();
    // Set while the control shows, on the desktop too, where the layer is wind and no sum.
    await page.evaluate(() => K.store.set('acRange', 192));
    const chosen = [startTime, 192];
    // Makes sure that both values hold before the first look, so that a later difference comes
    // from the look itself.
    expect(await read()).toEqual(chosen);
    for (const other of others) {
      await show(other);
      // The control must be gone before the way back, or the wait after it would be met by the old
      // one.
      await page.locator(control).waitFor({ state: 'detached' });
      await show(overlay);
      await page.locator(control).waitFor();
      // Checked after each single look, so that the message can name the layer that altered a
      // value.
      expect(await read(), `${overlay} after ${other}`).toEqual(chosen);
    }
  }
});
