/*
 * Drives the dashboards pane of the running app in a browser page, while plain requests from the
 * test process play another device of the same user. Usually a test creates a user, fills a
 * dashboard over the service, opens the page at its address and then works through roles and
 * visible names as a person would. Answers of the service are held back or failed at chosen
 * moments, so that the order of answer and action is fixed and not left to chance. Results are
 * polled from the shown list, from the page's own state or from the service.
 */
import type { Locator, Page } from 'playwright';
import { expect, inject, test } from 'vitest';
import { dragFinger } from '../../support/dragFinger';
import { findBarriers } from '../../support/findBarriers';
import { holdRequests, waitLonger } from '../../support/holdRequests';
import { openApp, waitUntilDrawn } from '../../support/openApp';
import { createUser, signedInAs, type TestUser } from '../../support/signIn';

/**
 * Exists for the type checker alone. The functions given to page.evaluate run in the page, where K
 * is a global; the test process has no such object.
 */
declare const K: typeof import('@kovraCore');

/**
 * GeoJSON puts longitude first, so this line runs from 7 to 8 east and from 46 to 47 north. The
 * check of the map's centre further down relies on those latitudes.
 */
const track = JSON.stringify({
  type: 'LineString',
  coordinates: [
    [7, 46],
    [8, 47],
  ],
});
/**
 * The common ground of the items: tests spread it and lay a title over it, and for alerts another
 * type as well.
 */
const place = { type: 'fav', favType: 'fav', lat: 46, lon: 7 };

/** A request of another device to the dashboards' service. */
async function ask<Answer = { id: string }>(
  { token }: TestUser,
  path: string,
  body?: object,
  query = '',
): Promise<Answer> {
  // The extra query comes after the token, so '/trash-bin' with 'groupId=skippers' ends in
  // '?token2=…&groupId=skippers'. Without one a bare '&' is left at the end, which adds no
  // parameter.
  const address = `${inject('appUrl')}/sandbox/data-node/dashboards/api/v1/dashboards${path}?token2=${token}&${query}`;
  // Without a body the second argument is undefined and fetch sends a GET. Any object makes it a
  // POST, even an empty one, which is why the restore call further down passes {}.
  const answer = await fetch(address, body && { method: 'POST', body: JSON.stringify(body) });
  return (await answer.json()) as Answer;
}

/**
 * The dashboard is titled with the user's name, so that tests can find its button among those of
 * other users.
 */
async function createDashboard(user: TestUser, items: object[]): Promise<string> {
  const { id } = await ask(user, '', { groupId: 'skippers', title: user.username });
  // One after the other, since the tests compare the order of the list; requests sent together
  // could arrive in any order.
  for (const item of items) await ask(user, `/${id}/items`, item);
  return id;
}

/**
 * evaluate takes one argument, so both values travel as a tuple. The void keeps the result of emit
 * in the page, as it would otherwise be serialised for the test.
 */
const request = (page: Page, ident: 'dashboards' | 'colors', params?: object) =>
  page.evaluate(([ident, params]) => void K.broadcast.emit('rqstOpen', ident, params), [
    ident,
    params,
  ] as const);

/**
 * The match has to be exact: by default a name matches as a part and in any case, and 'Save' would
 * also find 'Saved', 'Delete' also 'Delete permanently'.
 */
const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true });
const tile = (page: Page, name: string) => page.getByRole('listitem', { name, exact: true });
/**
 * Reads what is there at this moment and does not wait, so it yields an empty array before the
 * list is drawn. That is why the callers poll it.
 */
const listTitles = (page: Page) => page.locator('#plugin-dashboards li h3').allTextContents();
const readOverlay = (page: Page) => page.evaluate(() => K.store.get('overlay'));

/**
 * Both clicks stay within the owner, a tile or the toolbar, because each has its own 'More'
 * button.
 */
async function choose(owner: Locator, action: string) {
  await button(owner, 'More').click();
  await button(owner, action).click();
}

/**
 * The route serves a single request and is then gone, so a repeated attempt gets through to the
 * service.
 */
const failOnce = (page: Page, path: RegExp) =>
  page.route(path, (route) => route.fulfill({ status: 500 }), { times: 1 });

test('a member adds, edits, reorders, deletes and restores items; what fails can be repeated', async () => {
  const user = await createUser('team.example');
  // The markup in the title must be shown as typed. Were it rendered as HTML, the text read by
  // listTitles would lack the tags and the comparisons below would fail.
  const [first, foreign] = [`<b>${user.username}</b>`, 'Foreign'];
  const id = await createDashboard(user, [
    { ...place, title: first },
    { type: 'of_tomorrow', title: 'Unknown' },
    { type: 'plugin', title: foreign, url: 'https://elsewhere.example/plugin' },
  ]);
  // An init script runs at each load of the page, so the longer waits also hold after the reloads
  // further down.
  const { page, complaints, close } = await openApp(`/#/dashboard/${id}`, 'phone', async (page) => {
    await signedInAs(user)(page);
    // Messages go by themselves.
    await page.addInitScript(waitLonger, 10_000);
  });
  const toolbar = page.locator('#plugin-dashboards .toolbar');
  await tile(page, 'Unknown').getByText("This item can't be shown").waitFor();
  await tile(page, foreign).getByText('This is not the address of a plugin').waitFor();
  expect(await button(page, 'Install plugin').isDisabled()).toBe(true);

  await request(page, 'dashboards', { mode: 'add_item', payload: { ...place, title: 'a'.repeat(50) } });
  // Fifty letters are cut to 37 and three dots, which makes 40 characters.
  expect(await page.getByLabel('Title').inputValue()).toBe(`${'a'.repeat(37)}...`);
  // The spaces at both ends must be gone by the time the item is listed as 'Added'.
  await page.getByLabel('Title').fill(' Added ');
  // A key that slips costs nothing.
  await page.keyboard.press('Escape');
  const target = page.getByRole('group', { name: 'Add to dashboard:' });
  await button(target, user.username).click();
  await button(page, 'Add new dashboard').click();
  // Nor does a finger that meant to scroll, even on the form that lies over the typed text.
  const { x: formX, y: formY } = (await button(page, 'Save').boundingBox())!;
  // The finger goes 200 pixels down, from 10 above the top of the button to 190 below it. The form
  // has to be still there, as the next step types into it.
  await dragFinger(page, [formX + 5, formY - 10], [formX + 5, formY + 190]);
  await page.getByPlaceholder('Dashboard title').fill('Newest');
  // As a phone does that has dropped the page meanwhile.
  await page.reload();
  // Nothing is typed again after the reload: the dashboard 'Newest' that is picked next can exist
  // only if the form came back with its title.
  await button(page, 'Save').click();
  await button(target, 'Newest').click();
  // The choice goes back to the first dashboard, whose list is the one compared below.
  await button(target, user.username).click();
  // The question mark must follow directly, so the pattern takes the collection of items but
  // neither a single item nor '/items/order'.
  await failOnce(page, /\/items\?/);
  await button(page, 'Add to dashboard').click();
  await page.getByText("Couldn't add item").waitFor();
  expect(await findBarriers(page, '#plugin-dashboards')).toEqual([]);
  // The answer waits for the second tap, which would else land on the dashboard.
  const release = await holdRequests(page, /\/items\?/);
  await button(page, 'Add to dashboard').dblclick();
  release();
  // A single 'Added' shows that the failed attempt left nothing behind and that the double click
  // sent one request.
  await expect.poll(() => listTitles(page)).toEqual([first, 'Unknown', foreign, 'Added']);

  await choose(tile(page, 'Unknown'), 'Delete');
  await page.getByText('Moved to Deleted items.').waitFor();
  await choose(tile(page, 'Added'), 'Edit');
  await page.getByLabel('Title').fill('Edited');
  await page.keyboard.press('Escape');
  await page.reload();
  // Enter alone saves, so 'Edited' must have outlived both the Escape and the reload.
  await page.getByLabel('Title').press('Enter');
  await expect.poll(() => listTitles(page)).toEqual([first, foreign, 'Edited']);

  await choose(toolbar, 'Reorder items');
  const handle = tile(page, first).locator('.handle');
  // The handle is brought into view first; its box, measured afterwards, is in the coordinates the
  // drag needs.
  await handle.hover();
  const { x, y, height } = (await handle.boundingBox())!;
  // From the middle of the handle to 2.1 heights is a way of 1.6 heights: with a height of 50 from
  // 25 to 105. This has to carry the first item past both others, giving foreign, 'Edited', first.
  await dragFinger(page, [x + 20, y + height / 2], [x + 20, y + 2.1 * height]);
  expect(await findBarriers(page, '#plugin-dashboards')).toEqual([]);
  await page.reload();
  // The reload comes before anything was saved, so the dragged order must have been kept. One step
  // up then turns foreign, 'Edited', first into 'Edited', foreign, first; had the drag been lost,
  // the result would differ.
  await button(tile(page, 'Edited'), 'Move up').click();
  await failOnce(page, /\/items\/order/);
  await button(page, 'Save').click();
  await page.getByText("Couldn't save the new order").waitFor();
  await button(page, 'Save').click();
  await expect.poll(() => listTitles(page)).toEqual(['Edited', foreign, first]);

  await choose(tile(page, first), 'Delete');
  await page.getByText('Moved to Deleted items.').waitFor();
  // The bin is asked for by its organization, and the pane then shows it in place of the
  // dashboard.
  await request(page, 'dashboards', { trashOrgId: 'sailing-school' });
  await button(toolbar, 'Deleted items').click();
  expect(await findBarriers(page, '#plugin-dashboards')).toEqual([]);
  // Cancelling the form must lead back to the bin, since the next step restores from there.
  await button(page, 'Add new dashboard').click();
  await button(page, 'Cancel').click();
  await choose(tile(page, first), 'Restore');
  await button(page, user.username).click();
  // The restored item returns to its old place at the end and not to the front.
  await expect.poll(() => listTitles(page)).toEqual(['Edited', foreign, first]);
  // Asks the service itself, as the pane alone could show an order that was never stored. For
  // arrays toMatchObject also demands the same length.
  await expect
    .poll(() => ask(user, `/${id}/items`))
    .toMatchObject([{ title: 'Edited' }, { title: foreign }, { title: first }]);

  await choose(toolbar, 'Delete dashboard');
  await button(page, 'Yes').click();
  await page.getByRole('status').getByText('No dashboard selected').waitFor();

  // So far the device knows the dashboard from the list only, which has no items.
  const items = page.waitForRequest(/\/items\?/);
  const releaseItems = await holdRequests(page, /\/items\?/);
  await button(toolbar, 'No dashboard selected').click();
  await button(page, 'Regatta').click();
  await items;
  // An empty dashboard offers this button directly. With the answer still held back, the pane must
  // not take a dashboard of unknown content for an empty one. As count does not wait, the moment
  // has to be pinned by the held request.
  expect(await page.getByText('Capture current view').count()).toBe(0);
  releaseItems();
  await button(page, 'Add new item').waitFor();
  // Both requests failed on purpose leave a message with this status in the browser; any other
  // complaint fails the test.
  expect(complaints.filter((text) => !text.includes('status of 500'))).toEqual([]);
  await close();
});

// Runs through both orders: the first answer arrives while the settings are open, the second after
// the user has come back to the form.
test('what was sent is not there to be sent again, wherever its user was at the answer', async () => {
  const user = await createUser('team.example');
  const id = await createDashboard(user, []);
  const { page, close } = await openApp(`/#/dashboard/${id}`, 'phone', signedInAs(user));
  // Sends an item, leaves for the settings while the answer is held back and yields the function
  // that lets it through, so the caller decides when it arrives.
  const sendSlowly = async (title: string) => {
    await request(page, 'dashboards', { mode: 'add_item', payload: { ...place, title } });
    const release = await holdRequests(page, /\/items\?/);
    // Waiting and clicking start together, and both must be done before the pane is left;
    // otherwise the settings could open before anything was sent.
    await Promise.all([page.waitForRequest(/\/items\?/), button(page, 'Add to dashboard').click()]);
    await page.evaluate(() => K.broadcast.emit('rqstOpen', 'settings'));
    await page.locator('#plugin-dashboards').waitFor({ state: 'detached' });
    return release;
  };
  const closeSettings = () => page.locator('#plugin-settings.open > .closing-x').click();
  // This offer shows that the empty dashboard has been loaded, so its own request for items is not
  // the one held back later.
  await button(page, 'Upload a file').waitFor();

  const acceptFirst = await sendSlowly('One');
  // Registered before the answer is let go. Finished then waits for the whole body, not just for
  // the headers.
  const isAdded = page.waitForResponse(/\/items\?/);
  acceptFirst();
  await (await isAdded).finished();
  // The answer still has to be worked off by the page. Only once no step back to the dashboards is
  // left may the settings be closed, or the old form would open again.
  await page.waitForFunction(() => !K.pluginsCtrl.hasStepTo('dashboards'));
  await closeSettings();
  await page.locator('#plugin-settings').waitFor({ state: 'detached' });
  expect(await page.evaluate(() => K.plugins.dashboards.isOpenOrOpening)).toBe(false);

  const acceptSecond = await sendSlowly('Two');
  await closeSettings();
  // Here the form does come back, but busy and with its button disabled, so 'Two' can't be sent a
  // second time.
  await page.locator('#plugin-dashboards [aria-busy="true"]').first().waitFor();
  expect(await button(page, 'Add to dashboard').isDisabled()).toBe(true);
  acceptSecond();
  await expect.poll(() => listTitles(page)).toEqual(['One', 'Two']);
  await close();
});

// The answer for the first view must close only the form it belongs to, not the one that has been
// opened since.
test('a second view stays while its title is typed, though the first has been added meanwhile', async () => {
  const user = await createUser('team.example');
  const id = await createDashboard(user, []);
  const { page, close } = await openApp(`/#/dashboard/${id}`, 'phone', signedInAs(user));
  const title = page.locator('#plugin-dashboards .add-item input').first();
  const beginView = async (text: string) => {
    await button(page, 'Capture current view').click();
    await title.fill(text);
  };
  // The order matters: 'First' is sent and held, the dashboard is asked for anew, 'Second' is
  // typed, and only then the answer comes.
  await beginView('First');
  const answer = await holdRequests(page, /\/items\?/);
  await Promise.all([page.waitForRequest(/\/items\?/), button(page, 'Add to dashboard').click()]);
  await request(page, 'dashboards', { dashboardId: id });
  await beginView('Second');
  answer();
  // Runs in the page and so can use nothing of the test but what exists there. The page's database
  // tells that the answer has been worked off, while the pane still shows the second form.
  const isAdded = async () =>
    (await K.idbInstances.dashboardItemsIdb.getAll()).some((item) => item.title === 'First');
  await expect.poll(() => page.evaluate(isAdded)).toBe(true);
  // The click needs the second form to be open still, and 'Second' in the list shows that its text
  // was untouched.
  await button(page, 'Add to dashboard').click();
  await expect.poll(() => listTitles(page)).toEqual(['First', 'Second']);
  await close();
});

// Two forms lie over each other here: the item waits below while the dashboard it is meant for is
// being made above.
test('an item that waits for its dashboard stays, though that is made while its user is elsewhere', async () => {
  const user = await createUser('team.example');
  const { page, close } = await openApp('/', 'phone', signedInAs(user));
  const title = page.locator('#plugin-dashboards .add-item input').first();
  // The app was opened at no dashboard, so this item has none to go to yet.
  await request(page, 'dashboards', { mode: 'add_item', payload: place });
  await title.fill('Hut');
  await request(page, 'dashboards', { mode: 'create' });
  await page.getByPlaceholder('Dashboard title').fill(user.username);
  // Takes the making of the dashboard but not requests below a single one, whose addresses go on
  // with a slash.
  const answer = await holdRequests(page, /\/dashboards\?/);
  await Promise.all([page.waitForRequest(/\/dashboards\?/), button(page, 'Save').click()]);
  await request(page, 'colors');
  await page.locator('#plugin-dashboards').waitFor({ state: 'detached' });
  answer();
  // The title comes in as an argument, because the function is serialised for the page and loses
  // the variables around it.
  const isMade = async (title: string) =>
    (await K.idbInstances.dashboardsIdb.getAll()).some((made) => made.title === title);
  await expect.poll(() => page.evaluate(isMade, user.username)).toBe(true);
  await page.locator('#plugin-colors > .closing-x').click();
  // The form of the dashboard would cover it, and make a second one.
  await title.waitFor();
  expect(await title.inputValue()).toBe('Hut');
  await close();
});

test('a text that was typed before the conditions of a shared alert were changed is gone with them', async () => {
  const user = await createUser('team.example');
  // 200 to 340 kelvin is about -73 to 67 °C, so the weather of practically any place meets the
  // condition.
  const conditions = [{ type: 'temperature', rangeKelvin: { from: 200, to: 340 } }];
  const alert = { ...place, type: 'alert', title: 'Hut', description: 'First', conditions };
  const id = await createDashboard(user, [alert]);
  const { page, close } = await openApp(`/#/dashboard/${id}`, 'phone', signedInAs(user));
  const description = page.locator('#plugin-dashboards.open textarea');
  await choose(tile(page, 'Hut'), 'Edit');
  // Left unsaved on purpose. This draft competes with 'Third', which is saved in the editor of the
  // conditions, and the later text has to win.
  await description.fill('Second');
  await button(page, 'Edit alert conditions').click();
  // Each step is awaited by its name before the next click, so that two clicks can't fall on the
  // same step.
  for (const step of ['Location', 'Conditions', 'Customization']) {
    await button(page, 'Next').click();
    await page.getByRole('group', { name: step, exact: true }).waitFor();
  }
  await page.getByLabel('Notification text').fill('Third');
  await button(page, 'Save').click();
  await choose(tile(page, 'Hut'), 'Edit');
  expect(await description.inputValue()).toBe('Third');
  await close();
});

// The page shows the bin as it was, while the service has already given both items back. Deleting
// and restoring then work on a list that is out of date.
test('what a colleague has restored meanwhile leaves the deleted items, and stays on its dashboard', async () => {
  const user = await createUser('team.example');
  // The bin belongs to the group and may hold items of other users, so the titles carry the name
  // of this one.
  const titles = ['One', 'Two'].map((title) => `${title} of ${user.username}`);
  const id = await createDashboard(
    user,
    titles.map((title) => ({ ...place, title })),
  );
  const { page, complaints, close } = await openApp(`/#/dashboard/${id}`, 'phone', signedInAs(user));
  for (const title of titles) {
    await choose(tile(page, title), 'Delete');
    await tile(page, title).waitFor({ state: 'detached' });
  }
  await request(page, 'dashboards', { trashOrgId: 'sailing-school' });
  // The page must have its list before the items are restored elsewhere; loaded later it would not
  // show them at all.
  for (const title of titles) await tile(page, title).waitFor();
  const bin = await ask<{ id: string }>(user, '/trash-bin', undefined, 'groupId=skippers');
  const items = await ask<{ id: string; title: string }[]>(user, `/${bin.id}/items`);
  // Only this test's own items are restored, whatever else the bin holds.
  for (const item of items.filter(({ title }) => titles.includes(title)))
    await ask(user, `/${bin.id}/items/${item.id}/restore`, {});

  await choose(tile(page, titles[0]!), 'Delete permanently');
  await button(page, 'Yes').click();
  await choose(tile(page, titles[1]!), 'Restore');
  // Both tiles have to go before the next check, which does not wait for a message and would pass
  // too early.
  for (const title of titles) await tile(page, title).waitFor({ state: 'detached' });
  expect(await page.getByText('permanently deleted').count()).toBe(0);
  const listKept = async () =>
    (await ask<{ title: string }[]>(user, `/${id}/items`)).map(({ title }) => title);
  // The dashboard must still have both: 'Delete permanently' reached an item that was no longer in
  // the bin, and must not remove it from where it is now.
  await expect.poll(listKept).toEqual(titles);
  expect(complaints.filter((text) => !text.includes('status of 404'))).toEqual([]);
  await close();
});

test("a failed load is told and mends itself; others' changes come at each return, but not under a form", async () => {
  const user = await createUser('team.example');
  const id = await createDashboard(user, [
    { ...place, title: 'One' },
    { ...place, title: 'Two' },
  ]);
  const { page, close } = await openApp(`/#/dashboard/${id}`, 'phone', signedInAs(user));
  const comeBack = () => page.evaluate(() => void K.broadcast.emit('onResume'));
  const addElsewhere = (title: string) => ask(user, `/${id}/items`, { ...place, title });
  await expect.poll(() => listTitles(page)).toEqual(['One', 'Two']);

  // Added behind the page's back and followed by a failing service, so 'Three' can only appear
  // once a load succeeds.
  await addElsewhere('Three');
  const service = /\/dashboards\/api\//;
  // Without a limit of times this lasts over the reload, until it is taken away again below.
  await page.route(service, (route) => route.fulfill({ status: 503 }));
  await page.reload();
  const failure = page.getByRole('alert').filter({ hasText: "Couldn't load dashboard" });
  await button(failure, 'Retry').waitFor();
  // The device shows what it had kept, beside the message. 'Three' is still unknown to it.
  await expect.poll(() => listTitles(page)).toEqual(['One', 'Two']);
  expect(await findBarriers(page, '#plugin-dashboards')).toEqual([]);
  await page.unroute(service);
  // Nobody presses 'Retry': the return to the app alone has to load the list and remove the
  // message.
  await comeBack();
  await expect.poll(() => listTitles(page)).toEqual(['One', 'Two', 'Three']);
  await failure.waitFor({ state: 'detached' });

  // A renewal is under way when the form opens. Its answer, and another return after it, must
  // leave the typed text alone.
  const renewal = page.waitForRequest(/\/items\?/);
  const release = await holdRequests(page, /\/items\?/);
  await comeBack();
  await renewal;
  await choose(tile(page, 'Two'), 'Edit');
  await page.getByLabel('Title').fill('Typed');
  // The service lists 'One', 'Two', 'Three', so the second entry is the item that is open in the
  // form.
  const [, two] = await ask<{ id: string }[]>(user, `/${id}/items`);
  // Sent through the page's http because ask knows GET and POST only. The pane is not told, so the
  // form goes on with an item that is gone.
  await page.evaluate((path) => K.http.del(path), `/dashboards/api/v1/dashboards/${id}/items/${two!.id}`);
  release();
  await comeBack();
  // Saving must fail with the text kept. After 'Cancel' the list catches up and lacks 'Two'.
  await button(page, 'Save').click();
  await page.getByText("Couldn't save").waitFor();
  expect(await page.getByLabel('Title').inputValue()).toBe('Typed');
  await button(page, 'Cancel').click();
  await expect.poll(() => listTitles(page)).toEqual(['One', 'Three']);

  await page.evaluate(() => void K.broadcast.emit('rqstClose', 'dashboards'));
  await page.locator('#plugin-dashboards').waitFor({ state: 'detached' });
  await addElsewhere('Four');
  // Opening the pane again counts as a return as well: 'Four' must come without a reload of the
  // page.
  await request(page, 'dashboards', { dashboardId: id });
  await expect.poll(() => listTitles(page)).toEqual(['One', 'Three', 'Four']);
  await close();
});

test("a second member applies the first one's palette, opens their file and installs their plugin", async () => {
  const [author, other] = [await createUser('team.example'), await createUser('team.example')];
  const id = await createDashboard(author, []);
  // Goes as text into the import of the first member and has to come out of the second member's
  // page unchanged.
  const gradient = [
    [0, [255, 0, 0, 255]],
    [9000, [0, 0, 255, 255]],
  ];
  const first = await openApp(`/#/dashboard/${id}`, 'phone', signedInAs(author));
  // Not a constant, because the second half puts the other member's page here; add looks the
  // variable up at each call.
  let { page } = first;
  const add = () => button(page, 'Add to dashboard').click();

  await button(page, 'Upload a file').click();
  await page
    .locator('input[type=file]')
    .setInputFiles({ name: 'leg.json', mimeType: 'application/json', buffer: Buffer.from(track) });
  await page.getByText('File name').waitFor();
  await add();
  await button(page, 'Add new item').click();
  await page
    .getByLabel('External plugin URL')
    .fill(`${inject('appUrl')}/sandbox/gallery/kovra-plugin-beaufort/plugin.json`);
  await button(page, 'Add external plugin').click();
  await add();
  // The wait after this click lets endless animations pass: their end time is Infinity, and
  // waiting for them would never finish.
  await button(page, 'Add new item').click();
  // The offers unfold, and their buttons would move away under the pointer.
  await page.waitForFunction(() =>
    document
      .querySelector('#plugin-dashboards')!
      .getAnimations({ subtree: true })
      .every(
        ({ playState, effect }) =>
          playState !== 'running' || effect!.getComputedTiming().endTime === Infinity,
      ),
  );
  await button(page, 'Add dynamic upload').click();
  await page.getByLabel('Data source URL').fill(`${inject('appUrl')}/sandbox/media/live/ferries.geojson`);
  // 0 is refused with a message and 2 is accepted. The address is not typed again, so the refusal
  // must have left it in the form.
  await page.getByLabel('Update interval').fill('0');
  await add();
  await page.getByText('The interval must be a whole number').waitFor();
  await page.getByLabel('Update interval').fill('2');
  await add();
  await page.getByText('Refreshes every 2 min').waitFor();

  const offers = button(page, 'Add new item');
  await offers.click();
  // The back button of the phone must fold the offers and leave the pane open.
  await page.evaluate(() => K.mobileUtils.onAndroidBackButton());
  await expect.poll(() => offers.getAttribute('aria-expanded')).toBe('false');
  await offers.click();
  expect(await findBarriers(page, '#plugin-dashboards')).toEqual([]);
  await button(page, 'Open color palette editor').click();
  await page.getByLabel('Select overlay:').selectOption({ label: 'Cloud tops' });
  await button(page, 'Import / Export color').click();
  await page.locator('#plugin-colors textarea').fill(JSON.stringify(gradient));
  await button(page, 'Import gradient').click();
  await failOnce(page, /\/data\/colors\//);
  await button(page, 'Save created color').click();
  await page.getByText("Couldn't save the colors").waitFor();
  await button(page, 'Save created color').click();
  await button(page, 'Saved').waitFor();
  expect(await findBarriers(page, '#plugin-colors')).toEqual([]);
  await add();
  // Both panes have a button of this name. The first click hands the palette over to the
  // dashboards' form; the second, once the editor is gone, puts it on the dashboard.
  await page.locator('#plugin-colors').waitFor({ state: 'detached' });
  await add();
  await button(page, 'Reset to default').waitFor();
  await choose(tile(page, 'Color palette for Cloud tops'), 'Duplicate');
  // The copy holds the same palette, so both tiles must show it as the one in use.
  await expect.poll(() => button(page, 'Reset to default').count()).toBe(2);
  expect(first.complaints.filter((text) => !text.includes('status of 500'))).toEqual([]);
  await first.close();

  const anyWeather = { type: 'temperature', rangeKelvin: { from: 200, to: 340 } };
  await ask(author, `/${id}/items`, {
    ...place,
    type: 'alert',
    title: 'Always',
    description: 'Any weather',
    conditions: [anyWeather],
  });
  const second = await openApp(`/#/dashboard/${id}`, 'desktop', signedInAs(other));
  ({ page } = second);
  await tile(page, 'Always').locator('.triggered-times').waitFor();
  expect(await findBarriers(page, '#plugin-dashboards')).toEqual([]);
  // Applying one of the two equal palettes marks both, changes the overlay and sets the gradient.
  await button(page, 'Apply').first().click();
  await expect.poll(() => button(page, 'Reset to default').count()).toBe(2);
  await expect.poll(() => readOverlay(page)).toBe('cloudtop');
  await expect.poll(() => page.evaluate(() => K.colors.levels.getColorGradient())).toEqual(gradient);

  await button(page, 'Install plugin').click();
  await button(page, 'Yes, install').click();
  await button(page, 'Open plugin').click();
  await page.locator('#plugin-kovra-plugin-beaufort').waitFor();
  await request(page, 'dashboards', { dashboardId: id });
  await button(page, 'Uninstall plugin').click();
  await button(page, 'Install plugin').waitFor();
  await page.locator('#plugin-kovra-plugin-beaufort').waitFor({ state: 'detached' });
  await tile(page, 'leg.json').getByRole('heading').click();
  await page.locator('#plugin-upload').getByText('leg.json').waitFor();
  const readCentre = () => page.evaluate(() => Math.floor(K.map.map.getCenter().lat));
  // A centre anywhere between 46 and 47 passes, for example 46.5, the middle of the track.
  await expect.poll(readCentre).toBe(46);
  expect(second.complaints).toEqual([]);
  await second.close();
});

test('a file that is chosen for a dashboard lies in the part of the map that the pane leaves free', async () => {
  const user = await createUser('team.example');
  const { page, close } = await openApp('/#/dashboard/add-item/upload', 'tablet', signedInAs(user));
  await page
    .locator('#plugin-dashboards.open input[type=file]')
    .setInputFiles({ name: 'leg.json', mimeType: 'application/json', buffer: Buffer.from(track) });
  const line = page.locator('.tessera-pane path[stroke]');
  // The line must begin right of the window's edge and end left of the pane: at 40 with a width of
  // 300 it ends at 340, which fits beside a pane at 500. Polled, because the map may still be
  // moving.
  const isInSight = async () => {
    const [file, pane] = await Promise.all([
      line.boundingBox(),
      page.locator('#plugin-dashboards').boundingBox(),
    ]);
    return file!.x > 0 && file!.x + file!.width < pane!.x;
  };
  await expect.poll(isInSight).toBe(true);
  await page.locator('#plugin-dashboards > .closing-x').click();
  // The preview belongs to the form and leaves the map with it.
  await line.waitFor({ state: 'detached' });
  await close();
});

test('a visitor is welcomed; a reader of a public dashboard can use its items and change nothing', async () => {
  const user = await createUser('team.example');
  const app = await openApp('/#/dashboard/coastal-notices');
  const { page } = app;
  await page.getByText('Welcome to Kovra Organizations and Dashboards!').waitFor();
  // The same object is sent and compared below, to show that the item survives the way to the
  // login.
  const offer = { mode: 'add_item', payload: { ...place, title: 'Summit' } };
  await request(page, 'dashboards', offer);
  await page.locator('#plugin-dashboards').getByRole('button', { name: 'Login' }).click();
  const readWaiting = () => page.evaluate(() => K.store.get('loginAndFinishAction'));
  await expect.poll(readWaiting).toMatchObject({ action: 'dashboards', params: offer });
  // Takes the waiting action away, so that it isn't still pending when the user is set below.
  await page.evaluate(() => {
    K.broadcast.emit('rqstClose', 'login');
    K.store.remove('loginAndFinishAction');
  });
  await request(page, 'dashboards', { dashboardId: 'coastal-notices' });
  await waitUntilDrawn(app);
  // Signs in within the running page. The token is set before the user, so it is there when the
  // user changes.
  await page.evaluate(({ token, info }) => {
    const { store } = K;
    store.set('userToken', token);
    store.set('user', info as never);
  }, user);

  // The list must be complete first; the count of buttons after it does not wait and would also be
  // 0 on an empty pane.
  await expect.poll(async () => (await listTitles(page)).length).toBe(7);
  expect(
    await page
      .locator('#plugin-dashboards')
      .getByRole('button', { name: /^(More|Add new item|Subscribe)/ })
      .count(),
  ).toBe(0);
  const view = tile(page, 'Waves in the Adriatic').getByRole('heading');
  const times = page.waitForRequest(/ecmwf-wam.*minifest/);
  const releaseTimes = await holdRequests(page, /ecmwf-wam.*minifest/);
  await view.click();
  await times;
  // What is chosen while the view waits for its model takes its place.
  await page.evaluate(() => K.overlays.rain.onClick());
  await expect.poll(() => readOverlay(page)).toBe('rain');
  releaseTimes();
  // The user's own choice, which the view overrides while it is shown but must not overwrite.
  await page.evaluate(() => K.store.set('pois', 'cities'));
  await view.click();
  await page.locator('#plugin-dashboards').waitFor({ state: 'detached' });
  await expect.poll(() => readOverlay(page)).toBe('waves');
  // The next start has the user's own.
  const readPois = () => [K.store.get('pois'), K.store.get('pois', { forceGet: true })];
  expect(await page.evaluate(readPois)).toEqual(['empty', 'cities']);
  // Two decimals are compared by default, so the centre may be off by less than 0.005 degrees.
  await expect.poll(() => page.evaluate(() => K.map.map.getCenter().lng)).toBeCloseTo(16.2);
  expect(app.complaints).toEqual([]);

  await request(page, 'dashboards', { dashboardId: 'duty-room' });
  await page.getByText("You don't have access to this dashboard").waitFor();

  // An answer that names no bin does not pass for an empty one.
  await page.route(/trash-bin.*groupId=rescue/, (route) => route.fulfill({ json: {} }));
  await request(page, 'dashboards', { trashOrgId: 'mountain-guides' });
  await page.getByText('Some items may be missing').waitFor();
  // Just one group's answer is replaced, so items from elsewhere are still listed under the
  // warning.
  await tile(page, 'Chamonix').waitFor();
  await app.close();
});
