/*
 * Runs one scenario for each screen: an old answer, a newer one after two hours, failures for
 * three days, then recovery. Requests matching the case's pattern are answered from two variables
 * that the test changes between the steps. The page's clock is simulated, and every jump is
 * counted from the time the page itself believes it is. Each step polls the screen until the
 * reading that goes with the current answer shows.
 */
import type { Page } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import { openApp, waitUntilDrawn, type screens } from '../../support/openApp';
import { sleepUntil } from '../../support/sleepUntil';

const hourMs = 3_600_000;

interface LeftOpen {
  path: string;
  screen?: keyof typeof screens;
  /** Requests whose answers change while nobody looks. */
  asked: RegExp;
  /** The answer of before and that of now; without a body the server has nothing. */
  answers: [former: object | undefined, present: object];
  /** What is read on the screen with each. */
  readings: [former: string, present: string];
  read: (page: Page) => Promise<string>;
  /** What shows that they are old, where no words do. */
  oldSign?: string;
  /** Once their day has gone by they are not there any more. */
  isOfDay?: boolean;
}

/**
 * Gives an empty string when nothing matches, which is how a screen without warnings is read.
 */
const readText = (selector: string) => (page: Page) =>
  page
    .locator(selector)
    .allInnerTexts()
    .then((texts) => texts.join(' '));

/**
 * Times are taken when the table is built. The test moves 2 + 72 = 74 hours ahead, so an end after
 * 90 hours keeps the warning in force up to the last step; longer jumps need a later end.
 */
const warn = (severity: string, event: string) => {
  const [start, end] = [Date.now() - hourMs, Date.now() + 90 * hourMs];
  return { severity, type: 'W', ident: '-W', event, start, end };
};
/**
 * The type comes after the spread so that it replaces the 'W' from warn().
 */
const tileOf = (type: string) => ({
  features: [{ type: 1, geometry: [[2000, 2000]], tags: { ...warn('E', ''), type } }],
});
const stormOf = (windSpeed: number) => ({
  storms: [{ id: '1', name: 'Alika', lat: 15, lon: -40, windSpeed }],
  models: { gfs: { shortName: 'GFS' } },
  defaultCircles: { 12: 50 },
});
/**
 * Ten times the speed is sent: 50 is read as 10 and 100 as 19, which fits metres per second shown
 * as rounded knots (9.7 and 19.4).
 */
const stationOf = (speed: number) => ({
  ...{ id: ['ad-LKPR'], tileX: [128], tileY: [128] },
  ...{ wind: [10 * speed], windDir: [270] },
});
const bulletinOf = (tendencyType: string) => ({
  bulletin: { dangerRatings: [{ mainValue: 'high' }], tendency: [{ tendencyType }] },
});
/**
 * Longitude comes first, and the last point repeats the first to close the ring. The case that
 * uses it centres its map on 46, 9, the middle of this square.
 */
const square = [[8, 45], [10, 45], [10, 47], [8, 47], [8, 45]]; // prettier-ignore
const overviewOf = (high: number) => ({
  extra: { low: high, high, geojson: { type: 'Polygon', coordinates: [square] } },
});

/**
 * Answers and readings go together by position. The present reading must not contain the former
 * one, because the check after the first jump demands that the former is gone.
 */
const cases: Record<string, LeftOpen> = {
  'a forecast with its warnings': {
    path: '/#/50.131/14.481',
    asked: /capalerts\/50\.131/,
    answers: [undefined, [warn('E', 'Hurricane-force gusts')]],
    readings: ['', 'Hurricane-force gusts'],
    read: readText('#plugin-detail .cap-alerts .text'),
  },
  'the warnings of a place': {
    path: '/#/cap-alert/1/9',
    asked: /capalerts\/1\.000/,
    answers: [undefined, { data: [warn('E', 'Hurricane-force gusts')] }],
    readings: ['There are no active', 'Hurricane-force gusts'],
    read: readText('#plugin-cap-alerts-detail :is(.no-warnings, .cap-alert)'),
  },
  'the map of warnings': {
    path: '/#?capAlerts,30.500,-45.500,6',
    asked: /capalerts\/tiles/,
    answers: [tileOf('W'), tileOf('S')],
    readings: ['|', '\ue000'],
    read: readText('.cap-layer .glyph'),
  },
  'an avalanche bulletin': {
    path: '/#/avalanche-bulletin/ALP-30',
    asked: /avalanches\/bulletin/,
    answers: [bulletinOf('steady'), bulletinOf('increasing')],
    readings: ['Steady', 'Increasing'],
    read: readText('#plugin-avalanche-danger-detail [data-tendency]'),
  },
  'the map of avalanche danger': {
    path: '/#?avalancheDanger,46.000,9.000,7',
    asked: /avalanches\/overview/,
    answers: [overviewOf(2), overviewOf(4)],
    readings: ['#ffff00', '#ff0000'],
    isOfDay: true,
    // Regions filled with #cccccc are passed over, so an empty string means that no region has any
    // other colour. The check for a day gone by relies on this.
    read: (page) =>
      page
        .locator('.avalanche-region[fill]:not([fill="#cccccc"])')
        .evaluateAll((regions) => regions.map((region) => region.getAttribute('fill')).join(' ')),
  },
  'the wind of the stations on the map': {
    path: '/#?temp,50.100,14.400,8,p:wind',
    asked: /pois\/v2\/\w+\/tiles/,
    answers: [stationOf(5), stationOf(10)],
    readings: ['10', '19'],
    read: (page) =>
      page
        .locator('[data-poi="wind"]')
        .evaluateAll((markers) => markers.map((marker) => (marker as HTMLElement).dataset.value).join(' ')),
    oldSign: '.outdated > .poi-point',
  },
  'the storm tracker': {
    path: '/#/hurricanes',
    screen: 'desktop',
    asked: /tc\/v2\/storms\?/,
    answers: [stormOf(55), stormOf(65)],
    readings: ['category 3', 'category 4'],
    read: readText('.storm-card'),
  },
};

test.each(Object.entries(cases))(
  '%s, left open for hours, shows the present or says that it is old',
  async (_name, { path, screen, asked, answers, readings, read, oldSign, isOfDay }) => {
    // The route handler looks at these two on every request, so assigning them changes the next
    // answer without a new route.
    let answer: object | undefined = answers[0];
    let isFailing = false;
    const app = await openApp(path, screen, async (page) => {
      await page.clock.install();
      await page.route(asked, (route) => {
        // Failure comes before the answer, so it also holds for cases whose answer is set.
        if (isFailing) return route.fulfill({ status: 503 });
        return route.fulfill(answer ? { json: answer } : { status: 204 });
      });
    });
    // Registered before the first expectation, so the page is closed even when a step fails.
    onTestFinished(app.close);
    const { page } = app;
    await waitUntilDrawn(app);
    // An empty former reading is ignored: every text includes an empty string, and the check could
    // then never pass.
    const expectReading = (reading: string, former?: string) =>
      expect
        .poll(() => read(page))
        .toSatisfy((text: string) => text.includes(reading) && !(former && text.includes(former)), reading);
    // Counted from the page's clock, which is already ahead of the real one after the first jump.
    // Zero hours wakes the page without letting time pass.
    const leaveFor = async (hours: number) =>
      sleepUntil(page, (await page.evaluate(() => Date.now())) + hours * hourMs);
    // The locator is looked up anew at each use, so it serves for both appearing and vanishing.
    // Taking the first match avoids the error that Playwright raises when several elements fit.
    const failure = (
      oldSign ? page.locator(oldSign) : page.getByText(/Outdated|could not be loaded/)
    ).first();

    await expectReading(readings[0]);
    answer = answers[1];
    await leaveFor(2);
    await expectReading(readings[1], readings[0]);

    // Set before the jump, so that requests made on waking already fail.
    isFailing = true;
    await leaveFor(72);
    await failure.waitFor();
    // What belongs to a single day has to vanish after three, while the rest keeps its last
    // reading beside the sign of its age.
    if (isOfDay) await expect.poll(() => read(page)).toBe('');
    else await expectReading(readings[1]);

    isFailing = false;
    await leaveFor(0);
    // Only when no match is left does the first one count as detached, so all signs must be gone.
    await failure.waitFor({ state: 'detached' });
    await expectReading(readings[1]);
  },
);
