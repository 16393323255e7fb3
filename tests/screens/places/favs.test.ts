/*
 * Works through the list of favourites from searching and renaming to deleting, on a desktop and
 * on a phone, and compares the rows with what the account holds. Requests are failed, answered by
 * hand or held back, to show what a row does while its data or its saving is late. The first test
 * is one long story: each rename builds on the name given before, and a change that could not be
 * saved must outlive a reload. The last test measures whether rows shift when late contents
 * arrive.
 */
import type { Locator } from 'playwright';
import { expect, test } from 'vitest';
import { dragFinger } from '../../support/dragFinger';
import { findBarriers } from '../../support/findBarriers';
import { holdRequests } from '../../support/holdRequests';
import { openApp, waitUntilDrawn } from '../../support/openApp';
import { createUser, signedInAs } from '../../support/signIn';
import { askDataNode, readCollection } from '../../support/userData';

declare const K: typeof import('@kovraCore');

test('favourites show their weather, and are searched, renamed, pinned and deleted', async () => {
  const user = await createUser('team.example');
  const app = await openApp('/#/favs', 'desktop', signedInAs(user));
  const { page } = app;
  const pane = page.locator('#plugin-favs');
  // The name has to match exactly, because 'Bern' would otherwise also find 'Bern air' and 'Bern
  // webcam'.
  const row = (name: string) => pane.getByRole('article', { name, exact: true });
  const readTitles = () => pane.locator('article .title').allTextContents();
  // Asks the account and not the page, so it tells what has really been saved.
  const readAccountTitles = async () => (await readCollection(user, 'favs')).map(({ title }) => title);
  const choose = async (title: string, action: string) => {
    // Opened by a key, the menu does not close by itself.
    await row(title).getByRole('button', { name: 'More' }).press('Enter');
    await row(title).getByText(action).click();
  };

  // Whoever clicks the menu's entry again, however late, does not sign out: the link lies beside it.
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'menu'));
  const readEdges = async (link: Locator) => {
    // Once it has come to rest.
    await link.click({ trial: true });
    const { x, width } = (await link.boundingBox())!;
    return [x, x + width] as const;
  };
  const entry = page.getByTestId('my-favourites');
  const [, end] = await readEdges(entry);
  await entry.click();
  const [start] = await readEdges(pane.getByRole('link', { name: 'Logout' }));
  // The link begins to the right of where the entry ended, so the two share no horizontal
  // position.
  expect(start).toBeGreaterThan(end);

  await row('Zermatt').locator('.triggered').getByText('Mild enough').waitFor();
  await pane.getByRole('button', { name: 'My Alerts 1' }).waitFor();
  await row('Zürich Airport')
    .getByText(/^LSZH: /)
    .waitFor();
  await row('Bern air').getByText('Air Qual. Index').waitFor();
  await expect
    .poll(async () => (await readTitles()).slice(0, 3))
    .toEqual(['Zermatt', 'Zürich Airport', 'Bern']);

  await pane.getByRole('button', { name: 'Search' }).click();
  // A lone bracket is no valid regular expression; the search must take it as plain text and find
  // nothing.
  await pane.getByRole('searchbox').fill('(');
  await pane.getByText('Nothing found').waitFor();
  // The title doesn't contain these letters: the airport is found by its code, and in lower case.
  await pane.getByRole('searchbox').fill('lszh');
  await expect.poll(readTitles).toEqual(['Zürich Airport']);
  await pane.getByRole('button', { name: 'Cancel search' }).click();

  // Collects the writes to single favourites. Exactly two are expected below, the rename to Home
  // and the pin: the one given up with Escape and the name of two letters must send none.
  const writes: string[] = [];
  page.on(
    'request',
    (request) => request.method() === 'PUT' && request.url().includes('/favs/') && writes.push(request.url()),
  );
  const rename = async (title: string, next: string) => {
    await choose(title, 'Rename');
    await pane.getByRole('textbox').fill(next);
    await page.keyboard.press('Enter');
  };
  await choose('Bern', 'Rename');
  await pane.getByRole('textbox').fill('Given up');
  await page.keyboard.press('Escape');
  await rename('Bern', 'Be');
  await row('Bern').getByText('at least 3 characters').waitFor();
  await rename('Bern', 'Home');
  await choose('Home', 'Pin to top');
  await expect.poll(async () => (await readTitles())[0]).toBe('Home');
  await expect.poll(() => writes).toHaveLength(2);
  await pane.getByRole('button', { name: 'Filter' }).click();
  expect(await findBarriers(page, '#plugin-favs')).toEqual([]);
  expect(app.complaints).toEqual([]);

  // Two changes meet a failing server and differ: the new name is kept on the device for later,
  // while the deletion is refused with a message at its row.
  await page.route('**/data/favs/*', (route) => route.fulfill({ status: 500 }));
  await rename('Zermatt', 'Valley');
  await choose('Zürich Airport', 'Delete');
  await row('Zürich Airport').getByText('could not be saved').waitFor();
  await page.unrouteAll();
  // What the account could not be told waits on the device, also for the next page.
  await page.reload();
  await row('Valley').waitFor();
  await expect.poll(readAccountTitles).toContain('Valley');
  const release = await holdRequests(page, '**/data/favs?*');
  // Two renames while the answer is held; once it is released, the account must end with the later
  // name and not with Valley.
  await rename('Valley', 'Hut');
  await rename('Hut', 'Zermatt');
  release();
  await expect.poll(readAccountTitles).toContain('Zermatt');
  await choose('Zürich Airport', 'Delete');
  await row('Zürich Airport').waitFor({ state: 'detached' });
  await page.getByRole('status').getByText('Item permanently deleted').waitFor();
  // The button that had the focus went away with its row, so the focus must land on a title that
  // is still there.
  await pane.locator('article .title:focus').waitFor();
  // Home is second here although it was pinned: the pin changes the order on the screen, not that
  // of the account's list.
  expect(await readAccountTitles()).toEqual(['Zermatt', 'Home', 'Bern air', 'Bern webcam', 'Zurich to Sion']);
  await app.close();
});

test('on a phone one signs in from the favourites, a failing card spoils only its row, a swipe shows the actions, and the pin offers layers', async () => {
  const user = await createUser();
  // Given to each favourite below. The country code is no real one, and no flag may be requested
  // for it.
  const place = { lat: 47, lon: 8, cc: '../x' };
  for (const fav of [
    { type: 'airport', title: 'Odd', icao: '../x?y' },
    { type: 'station', title: 'Calm', stationId: 'wmo-1' },
    { type: 'station', title: 'Sensor', stationId: 'airq-airq-7' },
    { type: 'route', title: 'Crossing', route: 'boat/45,-12;47,-8' },
  ]) {
    await askDataNode(user, '/users/v1/data/favs', { ...place, ...fav });
  }
  const paths: string[] = [];
  const app = await openApp('/#/favs', 'phone', async (page) => {
    page.on('request', (request) =>
      paths.push(new URL(request.url()).pathname.replace('/sandbox/data-node', '')),
    );
    // The gusts are as strong as the wind, and neither dew point nor pressure is given, so the
    // card must mention none of the three.
    const calm = { id: 'wmo-1', type: 'wmo', diff: 5, temp: 12, wind: 5, gust: 5, dir: 270 };
    await page.route('**/pois/v2/stations/wmo-1*', (route) => route.fulfill({ json: calm }));
  });
  const { page } = app;
  await waitUntilDrawn(app);
  await page.locator('#plugin-favs').getByRole('button', { name: 'Login' }).tap();
  await page.getByLabel('Email Address').fill(user.email);
  await page.getByLabel('Password').fill(user.password);
  // Held before the sign-in is sent, so there is a time in which the pane is signed in but has no
  // list.
  const releaseFavs = await holdRequests(page, '**/data/favs*');
  await page.keyboard.press('Enter');
  // Nobody knows yet whether there are any.
  await page.locator('#plugin-favs').getByRole('status').waitFor();
  releaseFavs();
  const row = (name: string) => page.getByRole('article', { name });
  await row('Odd').getByText('Error loading your fav item').waitFor();
  await row('Calm').getByText('270° /').waitFor();
  await row('Crossing')
    .getByText(/Type: Boat/)
    .waitFor();
  expect(await row('Calm').textContent()).not.toMatch(/gusts|DP:|Pressure/);
  // Whoever pulls the list down is after the card that failed.
  await row('Sensor').getByText('Error loading your fav item').waitFor();
  await page.route('**/pois/v2/airq/airq-7*', (route) =>
    route.fulfill({ json: { id: 'airq-7', diff: 5, aqi: 20 } }),
  );
  // Stands for the pull. The sensor's route now answers, so its card must recover without a reload
  // of the page.
  await page.evaluate(() => K.broadcast.emit('reloadFavs'));
  await row('Sensor').getByText('Air Qual. Index').waitFor();
  await expect
    .poll(() => paths)
    .toEqual(expect.arrayContaining(['/airports/metar/..%2Fx%3Fy', '/pois/v2/airq/airq-7']));
  expect(paths.filter((path) => path.includes('country-flags'))).toEqual([]);

  // Waits until the sheet has come to rest.
  await row('Calm').hover();
  const { y } = (await row('Calm').boundingBox())!;
  // Starts 60 pixels below the row's top edge and moves 100 pixels to the left, which uncovers the
  // row's actions.
  await dragFinger(page, [300, y + 60], [200, y + 60]);
  await page.locator('.slider.open').getByRole('button', { name: 'Create alert' }).tap();
  await expect.poll(() => page.getByLabel('Alert name').inputValue()).toBe('Calm');
  // Two quick taps at the same spot would be a double tap; clicks are counted by the mouse.
  await page.locator('#plugin-alerts-edit > .closing-x').click();
  await page.locator('#plugin-favs > .closing-x').click();

  await page.evaluate(() => K.store.set('favOverlaysMobile', ['waves', 'wind']));
  // The layer's times stay held until both choices are in the store, so neither choice may wait
  // for them.
  const releaseTimes = await holdRequests(page, /ecmwf-wam.*minifest/);
  const pin = page.locator('[data-plugin="fav-layers"] > button');
  const menu = page.locator('#plugin-fav-layers');
  await pin.tap();
  await menu.getByRole('button', { name: 'Waves' }).tap();
  // Choosing a layer closes the menu, so the pin has to be tapped again for the models.
  await menu.waitFor({ state: 'detached' });
  // A model that is chosen while the layer is on its way is for that layer.
  await pin.tap();
  await menu.getByRole('button', { name: 'Forecast models' }).tap();
  expect(await findBarriers(page, '#plugin-fav-layers')).toEqual([]);
  await menu.getByRole('button', { name: 'GFS' }).tap();
  await expect
    .poll(() => page.evaluate(() => [K.store.get('overlay'), K.store.get('product')]))
    .toEqual(['waves', 'gfsWaves']);
  releaseTimes();
  await app.close();
});

test('what is late on one favourite leaves the others where they are', async () => {
  const app = await openApp('/#/favs', 'phone', signedInAs(await createUser('team.example')));
  const { page } = app;
  const rows = page.locator('#plugin-favs article');
  const triggered = rows.locator('.triggered');
  // The pane may still be moving in.
  const readPlaces = () =>
    rows.evaluateAll((list) => {
      // Measures from the first row, so a movement of the whole pane cancels out: tops of 100, 180
      // and 300 give 80 and 200.
      const [first = 0, ...others] = list.map((row) => row.getBoundingClientRect().top);
      return others.map((top) => top - first);
    });
  await triggered.waitFor();

  // How many pollutants a station tells of depends on the wind; usually there are five.
  const pollutants = ['pm25', 'pm10', 'o3', 'no2', 'so2'].map((key) => ({ [key]: 12, [`${key}_aqi`]: 45 }));
  // Merges the five pairs into one answer, with pm25 as 12 and pm25_aqi as 45, and likewise for
  // the others.
  const air = Object.assign({ id: 'airq-7', diff: 5, aqi: 45 }, ...pollutants) as object;
  await page.route('**/pois/v2/airq/*', (route) => route.fulfill({ json: air }));
  // The device knows the user's alerts by now.
  const release = await holdRequests(page, /\/(timestamps|pois\/v2)\b/);
  await page.reload();
  await rows.getByText(/^LSZH: /).waitFor();
  await rows.locator('.forecast-fragment .day').first().waitFor();
  const unchecked = rows.getByText('Mild enough');
  await unchecked.waitFor({ state: 'attached' });
  // The text is already there but hidden: it keeps its room, so the row need not grow when the
  // alert has been checked.
  expect(await unchecked.isVisible(), 'nobody takes what is not checked for quiet').toBe(false);
  // Taken while the late answers are still held; the second measurement waits until all three
  // kinds of content have come.
  const places = await readPlaces();
  release();
  await triggered.waitFor();
  await rows.getByText('Air Qual. Index').waitFor();
  await rows.getByText('Humidity').first().waitFor();
  const moves = (await readPlaces()).map((top, index) => Math.abs(top - places[index]!));
  // No row may have moved by 5 pixels or more, up or down, relative to the first.
  expect(Math.max(...moves)).toBeLessThan(5);
  await app.close();
});
