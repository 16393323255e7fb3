/*
 * Drives one browser session through the app's weather screens and checks that the numbers shown
 * agree with the sample world computed in the sandbox. The page, the user and the list of recorded
 * answers are shared, so whatever one test leaves open meets the next. A show function brings a
 * screen to a place and returns a Sight: the air expected there and a function that reads the
 * texts. expectWorld converts that air to the chosen units and polls the texts until they lie in
 * range. A Sight stays readable while its screen is open, so a change of units can be checked
 * without opening it again.
 */
import type { Page, Response } from 'playwright';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import type * as core from '../../../core/index';
import { flatten } from '../../../lang/findFlaws';
import { readTables } from '../../../lang/readTables';
import { gridSize } from '../../../sandbox/world/data-tiles/dataTile';
import {
  createTileFields,
  readTileRows,
  type TileRequest,
} from '../../../sandbox/world/data-tiles/drawDataTile';
import { createMinifest, getProductModel } from '../../../sandbox/world/models';
import { weatherAt } from '../../../sandbox/world/weatherAt';
import { closeGlobe, openGlobe, turnGlobeTo } from '../../support/globe';
import { openApp, waitUntilDrawn, type OpenedApp } from '../../support/openApp';
import { createUser, signedInAs, type TestUser } from '../../support/signIn';
import { askDataNode } from '../../support/userData';

/**
 * Exists only in the browser. The declaration gives types to the functions that are sent to the
 * page; using K directly in the test process would throw.
 */
declare const K: typeof core;

const hourMs = 3_600_000;
/**
 * Taken once at load, as the earliest moment from which a forecast run could have been chosen;
 * findForecast pairs it with the current time.
 */
const startedAt = Date.now();

/** Hours that every model has a step for. */
const inHours = (hours: number) => (Math.ceil(Date.now() / hourMs / 3) * 3 + hours) * hourMs;

/** Warm and cold take turns, so that what a screen showed before can't pass for the next place. */
const places = [
  { name: 'Labasa', lat: -16.433, lon: 179.365, ts: inHours(3) },
  { name: 'Zermatt', lat: 46.02, lon: 7.749, ts: inHours(27) },
  { name: 'Nuku‘alofa', lat: -21.139, lon: -175.202, ts: inHours(12) },
  { name: 'Southern Ocean', lat: -58, lon: -179.95, ts: inHours(48), isAtSea: true },
  { name: 'Landshut', lat: 48.53, lon: 12.162, ts: inHours(36) },
];
type Place = (typeof places)[number];

/** K and m/s; a screen tells of the wind only where it has a number for it. */
interface Air {
  temperature: number;
  windSpeed?: number;
}

/**
 * The number of texts must match the world: one for the temperature, and a second for the wind as
 * soon as any Air has a windSpeed. A screen without wind therefore has to leave windSpeed out of
 * its world, or the comparison fails on length.
 */
interface Sight {
  /** What the world allows; the screen must lie between the least and the greatest. */
  world: Air[];
  /** The texts of the temperature and of the wind. */
  read: () => Promise<(string | null | undefined)[]>;
  /** K that are lost on the way, beside the rounding of the text. */
  lost?: number;
}

const unitSets = {
  metric: {
    temp: '°C',
    wind: 'kt',
    toTemp: (k: number) => k - 273.15,
    toWind: (mps: number) => mps * 1.943844,
  },
  other: {
    temp: '°F',
    wind: 'km/h',
    toTemp: (k: number) => 1.8 * k - 459.67,
    toWind: (mps: number) => mps * 3.6,
  },
};
type Units = typeof unitSets.metric;

let app: OpenedApp;
let page: Page;
let user: TestUser;

beforeAll(async () => {
  user = await createUser();
  // Stored before the app opens, and under the place's name, because showFavourite finds a card by
  // that name.
  for (const { name: title, lat, lon } of places) {
    await askDataNode(user, '/users/v1/data/favs', { type: 'fav', title, lat, lon });
  }
  app = await openApp('/#?temp,48.530,12.162,8', 'desktop', async (page) => {
    await page.setViewportSize({ width: 900, height: 700 });
    await signedInAs(user)(page);
  });
  ({ page } = app);
  // Listens only from here on, so answers that came while the app was opening are not in the list.
  page.on('response', (answer) => answer.url().includes('/forecast/') && answers.push(answer));
  await waitUntilDrawn(app);
  await page.waitForFunction(() => K.user.isLoggedIn());
});
afterAll(() => app.close());

/**
 * Resolves once the event is emitted, not once the screen is drawn. Callers have to wait for an
 * answer or poll the texts.
 */
const open = (ident: core.PluginName, params?: object) =>
  page.evaluate(([ident, params]) => void K.broadcast.emit('rqstOpen', ident, params), [
    ident,
    params,
  ] as const);

async function close(ident: core.PluginName) {
  await page.evaluate((ident) => void K.broadcast.emit('rqstClose', ident), ident);
  // Waiting for the element to leave the page keeps a later read from finding the texts of the
  // closed screen.
  await page.locator(`#plugin-${ident}`).waitFor({ state: 'detached' });
}

const setTime = (ts: number) => page.evaluate((ts) => void K.store.set('timestamp', ts), ts);

/**
 * The function runs in the browser and can't see variables of the test, so the coordinates and the
 * time are handed over as an argument.
 */
const showOnMap = ({ lat, lon, ts }: Place) =>
  page.evaluate(
    ({ lat, lon, ts }) => {
      // The zoom of 8 has to agree with the one showPicker passes to getDataZoom. Without
      // animation the view is in place before the time is set.
      K.map.map.setView([lat, lon], 8, { animate: false });
      K.store.set('timestamp', ts);
    },
    { lat, lon, ts },
  );

const setUnits = ({ temp, wind }: Units) =>
  page.evaluate(
    ([temp, wind]) => {
      K.metrics.temp.setMetric(temp!);
      K.metrics.wind.setMetric(wind!);
    },
    [temp, wind],
  );

/** Of the first element for each selector, without waiting for any. */
const readTexts = (...selectors: string[]) =>
  Promise.all(selectors.map(async (selector) => (await page.locator(selector).allTextContents())[0]));

/**
 * Grows over the whole session in order of arrival, so the same place can occur several times;
 * findForecast searches from the end.
 */
const answers: Response[] = [];

/**
 * Times are in milliseconds. The timestamp of the following day serves as the end of this one.
 */
interface Day {
  timestamp: number;
  weekday: string;
}

/** Only the times and the model are taken from the server's newest answer for a place, never the weather. */
async function findForecast(kind: RegExp, { lat, lon }: Place) {
  // Coordinates are matched with three decimals, so -58 and -179.95 are looked for as
  // /-58.000/-179.950.
  const isWanted = (url: string) => kind.test(url) && url.includes(`/${lat.toFixed(3)}/${lon.toFixed(3)}`);
  const find = () => answers.findLast((answer) => isWanted(answer.url()));
  await expect.poll(find).toBeDefined();
  const { data, summary } = (await find()!.json()) as {
    data: { ts: number[] };
    summary: Day[];
  };
  const model = getProductModel(/forecast\/\w+\/(\w+)/.exec(find()!.url())![1]!)!;
  // A new run may have come out meanwhile.
  const runs = [startedAt, Date.now()].map((now) => {
    // Each moment gives the run that was the newest then. If no new run came out in between, both
    // are the same and the allowed range shrinks to a single value.
    const run = { directory: model.directory, refTs: Date.parse(createMinifest(model, now).ref) };
    return (ts: number) => weatherAt({ lat, lon, ts, model: run });
  });
  return { times: data.ts, days: summary, runs };
}

/**
 * The temperature as a map has it: blended between the four points of a tile around the place. The sample world has a
 * coarser grid of the air for tiles from far out than for single places, so what those hold is asked for.
 */
function blendGrid({ lat, lon, ts }: Place, dataZoom: number): Air {
  const pointsInWorld = 256 * 2 ** dataZoom;
  const x = (lon / 360 + 0.5) * pointsInWorld;
  // Web Mercator: the equator lies at half the height, and y grows towards the south.
  const y = (0.5 - Math.asinh(Math.tan((lat * Math.PI) / 180)) / (2 * Math.PI)) * pointsInWorld;
  // The position within the tile, while the request below gets the tile's own number. At zoom 2
  // the world is 1024 points wide, so a longitude of 179.365 gives x = 1022.19: tile 3, column
  // 254.
  const [left, top] = [Math.floor(x) % 256, Math.floor(y) % 256];
  const request: TileRequest = {
    directory: 'forecast/ecmwf-hres',
    refTs: ts,
    ts,
    file: 'temp',
    level: 'surface',
    accumulatedHours: 0,
    marks: 'blue',
    z: dataZoom,
    x: Math.floor(x / 256),
    y: Math.floor(y / 256),
  };
  const fields = createTileFields();
  // Only the rows top and top + 1 enter the blend, so the rest of the tile need not be read.
  readTileRows(request, fields, [top, top + 2]);
  let temperature = 0;
  // The two shares add up to 1 on each axis, so the four weights do too. For x = 1022.19 the left
  // column counts 0.81 and the right one 0.19. With left at 255 the right neighbour is column 256,
  // so a row has to hold more than 256 values.
  for (const [column, share] of [1 - (x % 1), x % 1].entries()) {
    for (const [row, part] of [1 - (y % 1), y % 1].entries()) {
      temperature += share * part * fields.values[0][(top + row) * gridSize + left + column]!;
    }
  }
  return { temperature };
}

/** Half a step of a tile's 256. */
const tileLoss = 0.3;

async function showPicker(place: Place): Promise<Sight> {
  await showOnMap(place);
  await open('picker', { lat: place.lat, lon: place.lon });
  // The grid to blend depends on the layer the map is using, so this waits until the interpolator
  // has parameters and asks them for the data zoom.
  const dataZoom = await page.waitForFunction(() => {
    const params = K.tileInterpolator.tileLayerInterpolator['latestParams'];
    return params && K.renderUtils.getDataZoom(params, 8);
  });
  const world = [blendGrid(place, Number(await dataZoom.jsonValue()))];
  return { world, lost: tileLoss, read: () => readTexts('.picker-flag .value') };
}

async function showLabel(place: Place): Promise<Sight> {
  await showOnMap(place);
  // The id holds the plain numbers, as in 48.53/12.162, unlike the padded ones in forecast
  // addresses.
  const label = page.locator(`.labels-layer [data-id="${place.lat}/${place.lon}"]`);
  return {
    world: [{ temperature: weatherAt(place).temperature }],
    // A missing label yields undefined rather than an error. That becomes NaN, which is out of
    // range, so the poll goes on until the label is there.
    read: () => label.evaluateAll(([label]) => [label?.dataset.temp]),
  };
}

async function showPointForecast(place: Place): Promise<Sight> {
  await open('detail', { lat: place.lat, lon: place.lon });
  const { times, runs } = await findForecast(/source=detail/, place);
  // The column is found by its time, so place.ts has to be among the answer's times; whole
  // multiples of three hours see to that.
  const cell = `td >> nth=${times.indexOf(place.ts)}`;
  return {
    world: runs.map((airAt) => airAt(place.ts)),
    read: () => readTexts(`#plugin-detail .tr--temp ${cell}`, `#plugin-detail .tr--wind ${cell}`),
  };
}

async function showFavourite(place: Place): Promise<Sight> {
  await open('favs');
  const card = page.getByRole('article', { name: place.name });
  await card.scrollIntoViewIfNeeded();
  const { days, runs } = await findForecast(/source=favs/, place);
  // The third day of the summary is checked, whatever the place's own time, and the fourth is
  // needed for its end.
  const [{ timestamp, weekday }, next] = days.slice(2) as [Day, Day];
  // A day need not begin on a full hour in UTC. One that starts at 18:30 is sampled from 19:00 to
  // 18:00 the next day, 24 values, and the start of the next day stays out.
  const first = Math.ceil(timestamp / hourMs) * hourMs;
  const hours = Array.from({ length: (next.timestamp - timestamp) / hourMs }, (_, i) => first + i * hourMs);
  const shownDay = card.locator('.day', { hasText: weekday });
  // The card is compared with the day's highest temperature, worked out separately for each run.
  return {
    world: runs.map((airAt) => ({ temperature: Math.max(...hours.map((ts) => airAt(ts).temperature)) })),
    read: () => shownDay.locator('.temperature b').allTextContents(),
  };
}

async function showStartScreen(place: Place): Promise<Sight> {
  const askedAt = Date.now();
  await page.evaluate(
    (home) => {
      K.store.set('startUp', 'location');
      K.store.set('homeLocation', home);
      K.broadcast.emit('back2home');
    },
    { lat: place.lat, lon: place.lon },
  );
  // The result isn't needed, but waiting for it puts the second Date.now() below after the answer,
  // so the two moments enclose the one the screen stands for.
  await findForecast(/source=hp/, place);
  return {
    world: [askedAt, Date.now()].map((ts) => weatherAt({ ...place, ts })),
    read: () => readTexts('.now .temperature', '.now .conditions'),
  };
}

async function showRoute(place: Place): Promise<Sight> {
  const { lat, lon, ts: departure } = place;
  // The route starts at the place at its own time and leads one degree north. readTexts takes the
  // first column, which is why the weather at the start is the right measure.
  await open('rplanner', { view: 'boat', coords: `${lat},${lon};${lat + 1},${lon}`, departure });
  return {
    world: [weatherAt(place)],
    read: () => readTexts('[data-row=temp] text', '[data-row=wind] text'),
  };
}

async function showSounding(place: Place): Promise<Sight> {
  await setTime(place.ts);
  await open('sounding', { lat: place.lat, lon: place.lon });
  const { runs } = await findForecast(/include=[^&]*sounding/, place);
  const plot = page.locator('.sounding-chart .overlay');
  async function read() {
    // Just below the diagram the pointer reads its lowest point.
    await plot.evaluate((element) => {
      const { left, bottom } = element.getBoundingClientRect();
      // Dispatched straight at the overlay, so it arrives although the point lies 5 pixels below
      // it. It is sent again with each poll, before the readout is read.
      element.dispatchEvent(new PointerEvent('pointermove', { clientX: left + 100, clientY: bottom + 5 }));
    });
    return readTexts('.readout .temp', '.readout .wind span');
  }
  return { world: runs.map((airAt) => airAt(place.ts)), read };
}

async function showGlobe(place: Place): Promise<Sight> {
  // The globe stays open from one place to the next and is closed only by leaveGlobe.
  if (!(await page.evaluate(() => K.plugins.globe.isOpen))) await openGlobe(page);
  await setTime(place.ts);
  await turnGlobeTo(page, place, 0.95);
  await page.evaluate(
    ({ lat, lon }) =>
      void K.broadcast.emit('newLocation', { lat, lon, ts: Date.now(), source: 'api', name: '' }),
    place,
  );
  const world = [blendGrid(place, 2)];
  return { world, lost: tileLoss, read: () => readTexts('.globe-picker b') };
}

async function leaveGlobe() {
  await closeGlobe(page);
  // The picker has to be back on the map before it can be closed; otherwise it could appear after
  // the test has ended.
  await page.locator('.picker-flag').waitFor();
  await close('picker');
}

/**
 * Takes the first number in a text, so "-3°C" gives -3. A text without one gives NaN, which fails
 * both bounds and keeps the poll going.
 */
const readNumber = (text: string | null | undefined) => Number(/-?\d+(\.\d+)?/.exec(text ?? '')?.[0]);

async function expectWorld({ world, read, lost = 0 }: Sight, { toTemp, toWind }: Units, message: string) {
  /** Whole numbers, from answers that have tenths. */
  const within = (values: number[], convert: (value: number) => number, lost: number) => {
    // Losses are in K or m/s and so are applied before the conversion, the half for rounding after
    // it. With 0.06 K lost, 20 °C allows 19.44 to 20.56, and the same air in °F allows 67.39 to
    // 68.61.
    const [least, most] = [
      convert(Math.min(...values) - lost) - 0.5,
      convert(Math.max(...values) + lost) + 0.5,
    ];
    return expect.toSatisfy((shown) => shown >= least && shown <= most, `${least} to ${most}`);
  };
  const temperatures = world.map(({ temperature }) => temperature);
  // A wind of 0 is kept and only a missing one is dropped, since ?? passes over undefined but not
  // over zero.
  const speeds = world.flatMap(({ windSpeed }) => windSpeed ?? []);
  const expected = [within(temperatures, toTemp, lost + 0.06)];
  if (speeds.length) expected.push(within(speeds, toWind, 0.1));
  // Polling is needed because a screen may still show the last place or the last units. The order
  // is that of read: temperature, then wind.
  await expect.poll(async () => (await read()).map(readNumber), { message }).toEqual(expected);
}

test.each([
  ['the picker', showPicker, () => close('picker')],
  ['a city’s label', showLabel, () => {}],
  ['the point forecast', showPointForecast, () => close('detail')],
  ['a favourite’s card', showFavourite, () => close('favs')],
  ['the start screen', showStartScreen, () => page.evaluate(() => K.startup.hideStartupElements())],
  ['a route’s column', showRoute, () => close('rplanner')],
  ['a sounding’s ground', showSounding, () => close('sounding')],
  ['the globe', showGlobe, leaveGlobe],
])('%s shows the world’s weather, and follows the units while it is open', async (_, show, leave) => {
  // Registered before anything is opened, so the screen is closed even when a check fails and the
  // shared page is free for the next test.
  onTestFinished(leave);
  await setUnits(unitSets.metric);
  let sight!: Sight;
  for (const place of places) {
    if (show === showLabel && place.isAtSea) continue;
    sight = await show(place);
    await expectWorld(sight, unitSets.metric, place.name);
  }
  // The last place's screen is still open, and its Sight is read again with the same expected air,
  // so only the units differ.
  await setUnits(unitSets.other);
  await expectWorld(sight, unitSets.other, 'other units');
});

test('an airport’s report and its station tell of the same air', async () => {
  await setUnits(unitSets.metric);
  await page.evaluate(() => void K.store.set('metarsRAW', true));
  for (const icao of ['NFTF', 'LSGS']) {
    await open('airport', { id: icao });
    const report = await page
      .locator('.as-written', { hasText: new RegExp(`^${icao} `) })
      .first()
      .innerText();
    // From "121020Z 24008G18KT CAVOK M03/M07 " this takes minute 20, wind 08 and temperature M03.
    // The three characters before the speed are the direction, which may also be VRB, and gusts
    // are skipped.
    const [, minute, wind, degrees] = /\d{4}(\d\d)Z \w{3}(\d+)\S*KT .* (M?\d\d)\/M?\d\d /.exec(report)!;
    // Reports come twice an hour, and the newest is less than an hour old.
    const ts = Date.now() - ((Date.now() - Number(minute) * 60_000) % hourMs);
    const readAirport = () => page.evaluate(() => K.store.get('lastPoiLocation'));
    // In the second round the store may still hold the first airport, so its coordinates are used
    // only once the code matches.
    await expect.poll(readAirport).toMatchObject({ icao });
    const { lat, lon } = (await readAirport())!;
    const air = weatherAt({ lat, lon, ts });
    // A report calls the faintest wind calm.
    const world = air.windSpeed < 0.5 ? [air, { ...air, windSpeed: 0 }] : [air];
    // The report is in °C and knots whatever the settings, so it is checked with metric only. M
    // stands for minus, and M03 is read as -3.
    await expectWorld({ world, read: async () => [degrees!.replace('M', '-'), wind] }, unitSets.metric, icao);

    await open('station', { id: icao, moveToTimestamp: ts });
    const read = () => readTexts('.value-box b >> nth=0', '.value-box b >> nth=1');
    await expectWorld({ world, read }, unitSets.metric, `the station ${icao}`);
    await setUnits(unitSets.other);
    await expectWorld({ world, read }, unitSets.other, `the station ${icao}`);
    await setUnits(unitSets.metric);
  }
  // One after the other they would come back, and take the map along.
  await page.evaluate(() => K.pluginsCtrl.closeAllPlugins());
});

test('units, clock and language, chosen in the settings, reach what is open and what is opened next', async () => {
  const place = places.at(-1)!;
  const german = flatten(readTables('de'));
  const clock = /\d\s?[AP]M/;
  await setUnits(unitSets.metric);
  // Both stay visible beside the settings, so one change of units has to reach a label and the
  // picker alike.
  const sights = [await showLabel(place), await showPicker(place)];
  await open('settings');
  await page
    .getByRole('group', { name: 'Temperature', exact: true })
    .getByRole('button', { name: '°F' })
    .click();
  await page.getByLabel('Time format').selectOption('12h');
  for (const sight of sights) await expectWorld(sight, unitSets.other, 'beside the settings');
  const readOf = (selector: string) => () => page.locator(selector).first().textContent();
  await expect.poll(readOf('#plugin-rhbottom .metric-legend')).toContain('°F');
  await expect.poll(readOf('#plugin-progress-bar')).toMatch(clock);

  // The choice of language reloads the page. The wait for the load starts before the choice, since
  // the event could otherwise be missed.
  await Promise.all([page.waitForEvent('load'), page.getByLabel('Language').selectOption('Deutsch')]);
  await waitUntilDrawn(app);
  const { lat, lon } = place;
  // Each row holds a screen, its parameters and then the texts it must contain. A string has to
  // occur somewhere in the screen's text, and the clock is a pattern for times such as "3 PM".
  for (const [ident, params, ...texts] of [
    ['detail', { lat, lon }, clock, '°F', german.D_HOURS],
    ['station', { id: 'LSGS' }, clock, '°F', german.STATION_ABOUT],
    ['airport', { id: 'LSGS' }, clock, '°F', german.RUNWAYS],
    ['rplanner', { view: 'boat', coords: '45,-12;47,-8' }, clock, '°F', german.WIND],
    ['sounding', { lat, lon }, '°F', german.ND_MODEL],
  ] as const) {
    await open(ident, params);
    for (const text of texts)
      await expect.poll(readOf(`#plugin-${ident}`), { message: ident }).toMatch(text!);
  }
  expect(app.complaints).toEqual([]);
});
