/*
 * Walks through the alert editor and the list of alerts in a browser page while requests are held
 * back, answered with errors or cut off, and then checks the screen, the stored collection and the
 * requests sent. Panes are opened by an event in the page, and goOnTo leads through the editor's
 * steps. A handler for requests has to be in place before the click that sends them, and is taken
 * off before a later part needs the real server. Within a test the parts build on each other:
 * alerts saved early are edited, moved or deleted further down.
 */
import type { PluginIdent } from '@kovraCore';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { dragFinger } from '../../support/dragFinger';
import { installFakeHost, readHostCalls } from '../../support/fakeHost';
import { findBarriers } from '../../support/findBarriers';
import { holdRequests, waitLonger } from '../../support/holdRequests';
import { openApp, waitUntilDrawn } from '../../support/openApp';
import { createUser, signedInAs } from '../../support/signIn';
import { readCollection } from '../../support/userData';

/**
 * A type for the global that the page provides; in the test process itself there is no such value.
 */
declare const K: typeof import('@kovraCore');

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * Names match by substring unless exact is set, and then "W" would also find "NW" and "SW".
 */
const checkbox = (page: Page, name: string) => page.getByRole('checkbox', { name, exact: true });
/**
 * The function runs in the page and can not see the variables of the test, so the pane and its
 * parameters travel as an argument.
 */
const open = (page: Page, plugin: PluginIdent, params?: object) =>
  page.evaluate(([plugin, params]) => K.broadcast.emit('rqstOpen', plugin, params), [
    plugin,
    params,
  ] as const);

/**
 * Waits after each click until the named step is the current one. Without that, a second click
 * could hit the Next button of the step that is just being left.
 */
async function goOnTo(page: Page, ...steps: string[]) {
  for (const step of steps) {
    await button(page, 'Next').click();
    await page.locator('[aria-current="step"]', { hasText: step }).waitFor();
  }
}

test('an alert is made once whatever fails, and edited without losing a condition', async () => {
  const user = await createUser();
  const app = await openApp('/', 'phone', async (page) => {
    await signedInAs(user)(page);
    // The host never tells how the registration for notifications ended.
    await installFakeHost(page, 'android', {
      'PushNotifications.checkPermissions': 'silent',
      'KovraNotificationLocationPlugin.getInfo': { yield: { locationEntityId: crypto.randomUUID() } },
    });
  });
  const { page } = app;
  await waitUntilDrawn(app);

  // No alert has this id, so the editor has to offer another try. The next open replaces that
  // state without closing the pane first.
  await open(page, 'alerts-edit', { action: 'edit', id: 'gone' });
  await page.locator('#plugin-alerts-edit').getByRole('button', { name: 'Retry' }).waitFor();
  await open(page, 'alerts-edit', { action: 'new', lat: 44, lon: -4, locationName: 'Bay' });
  await goOnTo(page, 'Type', 'Conditions');
  // No condition has been chosen yet, and an alert without one must not get past this step.
  expect(await button(page, 'Next').isDisabled()).toBe(true);
  // On a low screen, too, nothing that Tab reaches lies under the buttons.
  await page.setViewportSize({ width: 390, height: 700 });
  const footer = page.locator('#plugin-alerts-edit footer');
  await page.keyboard.press('Tab');
  // Tab goes from one control to the next until the focus is in the footer. Before that, the lower
  // edge of whatever has the focus may reach at most 1 px below the footer's upper edge.
  while (!(await footer.locator(':focus').count())) {
    const { y, height } = (await page.locator('#plugin-alerts-edit :focus').boundingBox())!;
    expect(y + height).toBeLessThan((await footer.boundingBox())!.y + 1);
    await page.keyboard.press('Tab');
  }
  await page.setViewportSize({ width: 390, height: 844 });
  await checkbox(page, 'Waves').click();
  // What slides open moves under the pointer.
  await page
    .locator('#plugin-alerts-edit section.active .panel')
    .evaluate((panel) => Promise.all(panel.getAnimations().map(({ finished }) => finished)).then(() => {}));
  // One tap after the other, in a list at its end, where what goes below would move it.
  await page.locator('#plugin-alerts-edit .plugin__content').evaluate((list) => list.scrollTo(0, 9999));
  const boxes = ['NW', 'W', 'SW'].map((name) => checkbox(page, name));
  // All three places are measured before the first tap. If the list moved when the message about
  // directions goes away, the later taps would miss their boxes and the check of all three would
  // fail.
  const places = await Promise.all(boxes.map((box) => box.boundingBox()));
  await page.touchscreen.tap(places[0]!.x + 10, places[0]!.y + 10);
  await page.getByText('Choose at least one direction.').waitFor({ state: 'detached' });
  // The first box has been tapped already; tapping it again would clear it.
  for (const { x, y } of places.slice(1) as { x: number; y: number }[]) {
    await page.touchscreen.tap(x + 10, y + 10);
  }
  for (const box of boxes) expect(await box.isChecked()).toBe(true);
  // The last of the sliders is the upper bound. End takes it to 5 m, which the description below
  // repeats.
  await page.getByRole('slider', { name: 'Waves' }).last().press('End');
  // Left by mistake: the same way in leads back to what was chosen.
  await page.keyboard.press('Escape');
  await page.locator('#plugin-alerts-edit').waitFor({ state: 'detached' });
  await open(page, 'alerts-edit', { action: 'new', lat: 44, lon: -4, locationName: 'Bay' });
  await goOnTo(page, 'Type', 'Conditions');
  for (const part of ['#plugin-alerts-edit', '.alert-marker'])
    expect(await findBarriers(page, part)).toEqual([]);
  await goOnTo(page, 'Customization');
  // The text is made from the conditions: the range of the sliders and the directions that were
  // tapped. It is offered as notification text and later stored as the description.
  const description = 'Swell: 0.5 - 5 m, directions: NW,W,SW';
  expect(await page.getByLabel('Notification text').inputValue()).toBe(description);
  await page.getByLabel('I agree').check();
  // The address has the place with three decimals, and the reload below has to find the draft
  // again from there.
  expect(page.url()).toContain('/alerts-edit/new/44.000,-4.000?');
  // As a phone does that has dropped the page meanwhile.
  await page.reload();

  // The server stores it, but its answer is lost.
  await page.route('**/data/alerts?*', async (route) => {
    // Only the request that creates is tampered with; reading goes on as usual.
    if (route.request().method() !== 'POST') return route.fallback();
    // The request really reaches the server, and only then is the page told of a failure. So the
    // alert exists while the editor must believe that it does not.
    await route.fetch();
    await route.fulfill({ status: 502 });
  });
  await button(page, 'Save').click();
  await page.getByText('An unexpected error occurred.').waitFor();
  // Has to come before the second Save, which would otherwise get the same failure again.
  await page.unrouteAll();
  await button(page, 'Save').click();
  await page.getByText('Your Alert has been saved').waitFor();
  const swell = { type: 'swell', rangeSwellMeters: { from: 0.5, to: 5 }, directions: ['NW', 'W', 'SW'] };
  const saved = await readCollection(user, 'alerts');
  // The array must match in length as well, so a second copy made by the repeated Save would fail
  // here. The time condition was not chosen in this test; it is checked again after the edit,
  // where it could get lost.
  expect(saved).toMatchObject([{ locationName: 'Bay', description, conditions: [swell, { type: 'time' }] }]);

  // Another address, of which no answer is kept.
  await page.evaluate((alert) => K.userAlerts.updateAlert({ ...alert, lat: 44.5 } as never), saved[0]);
  // Whether the place lies at sea can not be found out now, yet the edit must keep its swell
  // condition.
  await page.route('**/services/celestial/**', (route) => route.fulfill({ status: 500 }));
  await open(page, 'alerts-edit', { action: 'edit', id: saved[0]!.id });
  await page.getByLabel('Alert name').fill('Biscay');
  await page.keyboard.press('Escape');
  // Escape in a field with typed text leaves the editor open, unlike the Escape further up, which
  // closed it.
  expect(await page.evaluate(() => K.plugins['alerts-edit'].isOpen)).toBe(true);
  await goOnTo(page, 'Type', 'Conditions', 'Customization');
  await button(page, 'Save').press('Enter');
  await page.getByRole('article', { name: 'Biscay' }).waitFor();
  // After saving with the keyboard, the focus has to land on the list and not get lost with the
  // editor.
  await page.locator('#plugin-alerts:focus').waitFor();
  expect(await readCollection(user, 'alerts')).toMatchObject([{ conditions: [swell, { type: 'time' }] }]);

  await open(page, 'alerts-edit', { action: 'edit', id: saved[0]!.id });
  await button(page, 'Delete').click();
  await page.getByRole('alertdialog').waitFor();
  // The question goes with its pane, and bars nothing in the next one.
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'alerts-edit'));
  await page.locator('#plugin-alerts-edit').waitFor({ state: 'detached' });
  await open(page, 'alerts-edit', { action: 'edit', id: saved[0]!.id });
  // From here on the deletion fails on the server. The editor has to tell of it and stay usable,
  // which the step to Type shows afterwards.
  await page.route('**/data/alerts/*', (route) => route.fulfill({ status: 500 }));
  await button(page, 'Delete').click();
  await page.getByRole('alertdialog').getByRole('button').first().click();
  await page.getByText('An unexpected error occurred.').waitFor();
  await page.unrouteAll();
  await goOnTo(page, 'Type');

  // An open while open begins anew, and without the consent that the edit had.
  await open(page, 'alerts-edit', { action: 'new', lat: 10, lon: 10 });
  await page.getByLabel('Alert name').waitFor();
  // Whether the place lies at sea is worth no long wait.
  const answer = await holdRequests(page, '**/services/celestial/**');
  // The step has to be reached while the answer is still held back; it is let go only afterwards.
  await goOnTo(page, 'Type');
  answer();
  await page.getByRole('radio', { name: /^Live alert/ }).check();
  await goOnTo(page, 'Conditions');
  // Looked up inside the editor, because the list of alerts can have a checkbox of the same name.
  await page.locator('#plugin-alerts-edit').getByRole('checkbox', { name: 'Storms' }).click();
  await goOnTo(page, 'Customization');
  // The consent given for the earlier alert does not count for this one, so Save stays barred
  // until the box is checked.
  expect(await button(page, 'Save').isDisabled()).toBe(true);
  await page.getByLabel('I agree').check();
  await button(page, 'Save').click();
  await page.getByText('Your live alert has been saved').waitFor();

  // A finger takes a place by its handle.
  const names = page.locator('#plugin-alerts article h2');
  // Waits for the second forecast drawing, since content that comes in later could shift the
  // handle between measuring and dragging.
  await page.locator('#plugin-alerts .forecast-fragment canvas').nth(1).waitFor();
  const before = await names.allTextContents();
  const handle = page.getByRole('button', { name: 'Move' }).last();
  await handle.evaluate((element) => element.scrollIntoView({ block: 'center' }));
  // A trial does not tap. It only waits until the handle rests and can be hit, which the raw
  // coordinates below do not check by themselves.
  await handle.tap({ trial: true });
  const { x, y } = (await handle.boundingBox())!;
  // Starts 20 px inside the handle and goes up by 100 px, enough to pass the place above. With two
  // places, the new order is the old one reversed.
  await dragFinger(page, [x + 20, y + 20], [x + 20, y - 80]);
  await expect.poll(() => names.allTextContents()).toEqual(before.toReversed());

  // Left while it is stored: the same way in does not offer it a second time.
  const dune = { action: 'new', lat: 12, lon: 10, locationName: 'Dune' };
  // A locator is looked up anew on every use, so this one serves both openings of the editor.
  const live = page.getByRole('radio', { name: /^Live alert/ });
  await open(page, 'alerts-edit', dune);
  await goOnTo(page, 'Type');
  await live.check();
  await goOnTo(page, 'Conditions');
  await page.locator('#plugin-alerts-edit').getByRole('checkbox', { name: 'Storms' }).click();
  await goOnTo(page, 'Customization');
  await page.getByLabel('I agree').check();
  const store = await holdRequests(page, '**/data/alerts?*');
  // The wait is set up together with the click. If it came after, a request that was sent quickly
  // would be missed and the test would hang.
  await Promise.all([page.waitForRequest('**/data/alerts?*'), button(page, 'Save').click()]);
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'alerts-edit'));
  await page.locator('#plugin-alerts-edit').waitFor({ state: 'detached' });
  // Listens before the answer is let go and is awaited only afterwards; the event could otherwise
  // have passed already.
  const isStored = page.evaluate(
    () => new Promise<void>((done) => void K.broadcast.once('alertChanged', () => done())),
  );
  store();
  await isStored;
  // Lets handlers that are still running finish, so none of them is cut off in the middle of a
  // request.
  await page.unrouteAll({ behavior: 'wait' });
  await open(page, 'alerts-edit', dune);
  await goOnTo(page, 'Type');
  // The same parameters that led back to a draft in the first part now give an empty form, since
  // that draft has become a stored alert.
  expect(await live.isChecked()).toBe(false);
  await app.close();
});

test('an alert that can not be saved is told of although its editor was closed, and is there again as it was left', async () => {
  const user = await createUser();
  const { page, close } = await openApp('/', 'phone', async (page) => {
    await signedInAs(user)(page);
    // Messages go by themselves.
    await page.addInitScript(waitLonger, 5000);
  });
  // Makes the alert directly through the core and without the editor, since only the edit is
  // tested here.
  const id = await page.evaluate(() => {
    const services = { storms: { enabled: true } };
    const alert = { type: 'live', lat: 46, lon: 7, locationName: 'Pass', description: 'Storms', services };
    return K.userAlerts.createAlert(alert as never);
  });
  await open(page, 'alerts-edit', { action: 'edit', id });
  await page.getByLabel('Alert name').fill('Summit');
  await goOnTo(page, 'Type', 'Conditions', 'Customization');
  // The save is held back so that the editor can be closed, opened and closed again while its
  // outcome is open.
  const cut = await holdRequests(page, '**/data/alerts?*');
  await Promise.all([page.waitForRequest('**/data/alerts?*'), button(page, 'Save').click()]);
  const closeEditor = async () => {
    await page.locator('#plugin-alerts-edit .closing-x').click();
    await page.locator('#plugin-alerts-edit').waitFor({ state: 'detached' });
  };
  await closeEditor();
  // They look how far it is.
  await open(page, 'alerts-edit', { action: 'edit', id });
  await page.getByLabel('Alert name').waitFor();
  await closeEditor();
  // Must be in place before the held request goes on, so that the request for the single alert is
  // aborted and the failure arrives with no editor open.
  await page.route('**/data/alerts/*', (route) => route.abort());
  cut();
  await page.getByText('Your change could not be saved.').waitFor();
  await page.unrouteAll({ behavior: 'wait' });
  await open(page, 'alerts-edit', { action: 'edit', id });
  // The server still has the old alert without this name. The typed name has to come from what was
  // kept of the failed edit.
  expect(await page.getByLabel('Alert name').inputValue()).toBe('Summit');
  await close();
});

test('the answer to one alert leaves another one on the way back', async () => {
  const user = await createUser();
  const { page, close } = await openApp('/', 'phone', signedInAs(user));
  // The place and the name tell the two alerts apart. Waiting for the name field makes sure that
  // the new form is there before anything is typed.
  const begin = async (locationName: string, lat: number) => {
    await open(page, 'alerts-edit', { action: 'new', lat, lon: 8, locationName });
    await page.getByLabel('Alert name').waitFor();
  };
  await begin('First', 46);
  await goOnTo(page, 'Type', 'Conditions');
  await checkbox(page, 'Temperature').click();
  await goOnTo(page, 'Customization');
  await page.getByLabel('I agree').check();
  const answer = await holdRequests(page, '**/data/alerts?*');
  await Promise.all([page.waitForRequest('**/data/alerts?*'), button(page, 'Save').click()]);
  // Takes the first alert's editor off the screen while its save is unanswered, so that the second
  // one can begin.
  await open(page, 'settings');
  await page.locator('#plugin-settings.open').waitFor();
  await begin('Second', 47);
  await page.getByLabel('Alert name').fill('Typed');
  await open(page, 'report-issue');
  await page.locator('#plugin-alerts-edit').waitFor({ state: 'detached' });
  // The first alert is answered while the second is only something to go back to. A cleanup that
  // did not tell them apart would throw away the typed name.
  answer();
  const countStored = () => page.evaluate(async () => (await K.userAlerts.readKnownAlerts()).length);
  // Makes sure that the answer has been dealt with before the way back is tried; otherwise the
  // test could pass too early.
  await expect.poll(countStored).toBe(1);
  await page.locator('#plugin-report-issue > .closing-x').click();
  expect(await page.getByLabel('Alert name').inputValue()).toBe('Typed');
  await close();
});

test('alerts show their status, and are reordered, suspended and shared on a dashboard', async () => {
  const user = await createUser('team.example');
  // Starts as an empty function because the real one is assigned inside the callback that prepares
  // the page.
  let answer = () => {};
  const app = await openApp('/#/alerts', 'desktop', async (page) => {
    await signedInAs(user)(page);
    answer = await holdRequests(page, '**/alerts/*/timestamps*');
  });
  const { page } = app;
  const place = (name: string) => page.getByRole('article', { name });
  const readPlaces = () => page.locator('#plugin-alerts article h2').allTextContents();
  const readStatuses = () =>
    page
      .locator('#plugin-alerts li[data-status]')
      .evaluateAll((rows) => rows.map((row) => row.dataset.status));
  const moveUp = (name: string) => place(name).locator('.handle').press('ArrowUp');

  // A status has to be there even before the timestamps have been answered; only then are they let
  // go.
  await place('Zermatt').getByRole('status').first().waitFor();
  answer();
  // Four rows for three places: the first two belong to Zermatt, then one each for Hossegor and
  // Innsbruck.
  await expect.poll(readStatuses).toEqual(['triggered', 'normal', 'suspended', 'normal']);
  await expect.poll(readPlaces).toEqual(['Zermatt', 'Hossegor', 'Innsbruck']);

  await page.locator('#plugin-alerts .forecast-fragment canvas').nth(2).waitFor();
  expect(await findBarriers(page, '#plugin-alerts')).toEqual([]);
  await moveUp('Innsbruck');
  // Read in the order of the collection and not of the screen. Two alerts share 20,000, one has
  // 10,000 and one still has none, so a move need not write to every alert.
  await expect
    .poll(async () => (await readCollection(user, 'alerts')).map(({ priority }) => priority))
    .toEqual([10_000, undefined, 20_000, 20_000]);
  await expect.poll(readPlaces).toEqual(['Zermatt', 'Innsbruck', 'Hossegor']);
  await page.locator('[data-status="triggered"]').getByRole('button', { name: 'Suspend the alert' }).click();
  // Innsbruck now stands before Hossegor, and within Zermatt the alert just suspended has gone
  // below the normal one: normal and suspended, then normal, then suspended.
  await expect.poll(readStatuses).toEqual(['normal', 'suspended', 'normal', 'suspended']);
  await place('Zermatt').getByRole('button', { name: 'Resume the alert' }).click();
  await page.locator('[data-status="triggered"]').waitFor();
  expect(app.complaints).toEqual([]);

  await page.route('**/data/alerts/*', (route) => route.fulfill({ status: 500 }));
  await place('Innsbruck').locator('h2').dragTo(place('Zermatt').locator('li').last());
  await page.getByText('An unexpected error occurred.').waitFor();
  // The move was refused by the server, so the places have to stand as they did before the drag.
  await expect.poll(readPlaces).toEqual(['Zermatt', 'Innsbruck', 'Hossegor']);
  await place('Hossegor').getByRole('button', { name: 'Resume the alert' }).click();
  await page.getByText('could not be saved').waitFor();

  await open(page, 'alerts', {
    message: '<b>Done</b><img src="x" onerror="alert(1)"><a href="https://example.com">here</a>',
  });
  // Neither an image nor a link in the message may become an element of the toast, while its text
  // still has to appear.
  expect(await page.locator('#plugin-alerts .toast', { hasText: 'Done' }).innerHTML()).not.toMatch(
    /<img|<a /,
  );

  // The sample dashboards are everybody's: nothing is added to them.
  const sent: unknown[] = [];
  await page.route('**/dashboards/*/items?*', (route) => {
    if (route.request().method() !== 'POST') return route.fallback();
    // Keeps the body together with the path, since the path shows which dashboard was meant. The
    // reply repeats the body with an id, as if it had been stored.
    sent.push({ ...route.request().postDataJSON(), path: new URL(route.request().url()).pathname });
    return route.fulfill({ json: { ...route.request().postDataJSON(), id: 'new' } });
  });
  await open(page, 'alerts-edit', { action: 'new-dashboard', lat: 46, lon: 8, locationName: 'Hut' });
  await button(page, 'No dashboard selected').click();
  await button(page, 'Add new dashboard').click();
  // Leaving the dialog for a new dashboard must not block the choice, so the list is opened again
  // and an existing one is taken.
  await button(page, 'Cancel').click();
  await button(page, 'No dashboard selected').click();
  await button(page, 'Regatta').click();
  await goOnTo(page, 'Location', 'Conditions');
  // Counting does not wait, which is enough here because goOnTo has already seen the step appear.
  // Waves are not offered for this place.
  expect(await checkbox(page, 'Waves').count()).toBe(0);
  await checkbox(page, 'New snow').click();
  // The chosen condition and the dashboard have to outlive the reload; the description below, 20 -
  // 40 cm of new snow, depends on it.
  await page.reload();
  await goOnTo(page, 'Customization');
  await page.getByLabel('I agree').check();
  await button(page, 'Save').click();
  await expect
    .poll(() => sent)
    .toMatchObject([
      {
        path: expect.stringContaining('/regatta/'),
        type: 'alert',
        title: 'Hut',
        description: 'New snow: 20 - 40 cm',
        userInterest: 'other',
        priority: 0,
      },
    ]);

  // The address does not say which alert it is.
  const change = page.waitForRequest((request) => request.method() === 'PATCH');
  await page.route('**/items/shared*', (route) => route.fulfill({ status: 500 }));
  // The alert to edit is handed over with the call, built from the body sent before. The request
  // for the item itself fails, so the editor has to get by with that.
  await open(page, 'alerts-edit', {
    action: 'edit-dashboard',
    dashboardId: 'regatta',
    itemId: 'shared',
    prefill: { ...(sent[0] as object), type: 'forecast', locationName: 'Hut' },
  });
  await goOnTo(page, 'Location');
  await page.getByLabel('Alert name').fill('Refuge');
  await page.reload();
  await goOnTo(page, 'Conditions', 'Customization');
  await button(page, 'Save').click();
  // The new name has gone into the title, and the description is unchanged although the page was
  // loaded again in between.
  expect((await change).postDataJSON()).toMatchObject({
    title: 'Refuge',
    description: 'New snow: 20 - 40 cm',
  });
  await app.close();
});

test('the live alerts of the device follow its permissions and the server', async () => {
  const locationEntityId = crypto.randomUUID();
  const getInfo = 'KovraNotificationLocationPlugin.getInfo';
  // Collects the bodies of the changes that name services. The listener is added while the page is
  // prepared, so that a change sent right at the start is not missed.
  const patches: { services: Record<string, { enabled: boolean }> }[] = [];
  const app = await openApp('/#/alerts', 'phone', async (page) => {
    await installFakeHost(page, 'ios', {
      [getInfo]: { yield: { locationEntityId } },
      'KovraServicesPlugin.getLocationPermissions': { yield: { status: 'notDetermined' } },
    });
    page.on('request', (request) => {
      if (request.method() === 'PATCH' && request.postData()?.includes('services'))
        patches.push(request.postDataJSON());
    });
  });
  const { page } = app;
  // Turns each change into the names of what it enables: storms and cap give "storms,cap", and a
  // change that enables nothing gives an empty text.
  const listEnabled = () =>
    patches.map(({ services }) =>
      Object.keys(services)
        .filter((key) => services[key]!.enabled)
        .join(),
    );
  // Both answers are set before the event, since the app has to meet the new permissions when it
  // comes back to the front.
  const resumeWith = (location: string, notifications: string) =>
    page.evaluate(
      ([location, notifications]) => {
        fakeHost.answers['KovraServicesPlugin.getLocationPermissions'] = { yield: { status: location } };
        fakeHost.answers['KovraServicesPlugin.getNotificationPermissions'] = {
          yield: { status: notifications },
        };
        fakeHost.emit('App', 'resume');
      },
      [location, notifications],
    );

  await button(page, 'Enable location access').waitFor();
  // One change at the start with nothing enabled, as location access has not been decided.
  await expect.poll(listEnabled).toEqual(['']);
  await expect.poll(() => checkbox(page, 'Storms').isDisabled()).toBe(true);
  // Partial permissions: access only while in use asks for more, and provisional notifications
  // still have to be enabled.
  await resumeWith('authorizedWhenInUse', 'provisional');
  await page.getByText('allow Location > Always').waitFor();
  await button(page, 'Enable notifications').waitFor();
  expect(await findBarriers(page, '#plugin-alerts')).toEqual([]);
  await resumeWith('authorizedAlways', 'denied');
  await page.getByText('allow notifications in your system settings').waitFor();
  await button(page, 'Open application settings').click();
  await expect.poll(() => readHostCalls(page, 'KovraServicesPlugin.openApplicationSettings')).toHaveLength(1);
  // Starts to wait before the host knows the token, so the request that passes it on can not slip
  // by.
  const told = page.waitForRequest((request) => Boolean(request.postData()?.includes('secret-token')));
  await page.evaluate(
    ([getInfo, locationEntityId]) =>
      (fakeHost.answers[getInfo] = { yield: { locationEntityId, deviceToken: 'secret-token' } }),
    [getInfo, locationEntityId] as const,
  );
  await resumeWith('authorizedAlways', 'authorized');
  await button(page, 'Open application settings').waitFor({ state: 'detached' });
  await told;

  // The first change is never answered.
  await page.route('**/notif/v1/locations/*', () => {}, { times: 1 });
  await checkbox(page, 'Storms').click();
  await expect.poll(listEnabled).toEqual(['', 'storms']);
  // The change for storms is still without an answer. The next one has to carry both, so the first
  // choice is not dropped.
  await checkbox(page, 'CAP').click();
  await expect
    .poll(() => readHostCalls(page, 'KovraNotificationLocationPlugin.startUpdateService'))
    .toHaveLength(1);
  // Read without polling, as the service has started by then: three changes and no repeats. The
  // unanswered one may not raise a message either.
  expect(listEnabled()).toEqual(['', 'storms', 'storms,cap']);
  expect(await page.locator('#plugin-alerts .toast').count()).toBe(0);

  await page.route('**/notif/v1/locations/*', (route) =>
    route.fulfill({ status: 500, body: 'Out of order' }),
  );
  await checkbox(page, 'Heavy rain').click();
  await page.getByText('Out of order').waitFor();
  // The refused choice is taken back on its own, while the one accepted before stays checked.
  await expect
    .poll(() => Promise.all(['Heavy rain', 'CAP'].map((name) => checkbox(page, name).isChecked())))
    .toEqual([false, true]);

  // Ten clicks on the heading bring up the details of the device, which name its id but must leave
  // out the token.
  await button(page, 'Live alerts').click({ clickCount: 10 });
  const entity = await page.locator('#plugin-alerts pre').first().textContent();
  expect(entity).toContain(locationEntityId);
  expect(entity).not.toContain('secret-token');
  await app.close();
});
