/*
 * Drives the running app in a browser and checks how map files are chosen, shown, saved, shared,
 * renewed and deleted. Each test opens its own app, hands files to the uploader pane or asks the
 * viewer over the page's event bus to open one, and then judges the result mostly by the lines and
 * markers on the map. The page works asynchronously, so the tests poll for a state, and they set
 * up routes and event waiters before the step that triggers them. Where timing matters, they hold
 * requests back and release them at a chosen moment.
 */
import { readFileSync } from 'node:fs';
import type { Page, Route } from 'playwright';
import { expect, inject, onTestFinished, test } from 'vitest';
import type * as core from '../../../core/index';
import { findBarriers } from '../../support/findBarriers';
import { holdRequests } from '../../support/holdRequests';
import { openApp } from '../../support/openApp';
import { createUser, signedInAs } from '../../support/signIn';
import { sleepUntil } from '../../support/sleepUntil';

/**
 * A global of the page, not of the test process. It may be used only within callbacks that run in
 * the browser, such as those of evaluate and waitForFunction.
 */
declare const K: typeof core;

/**
 * Takes the same arguments as openApp. The closing is registered with the running test, so this
 * has to be called from within one, and the app is closed even when an assertion fails.
 */
async function start(...[path, screen, prepare]: Parameters<typeof openApp>) {
  const app = await openApp(path, screen, async (page) => {
    // Drawing them would only keep the shared sandbox busy.
    await page.route('**/thumbnail.jpg', (route) => route.fulfill({ status: 204 }));
    // The caller's routes are added last, and Playwright asks the newest matching route first, so
    // a test can still override the thumbnail answer.
    await prepare?.(page);
  });
  onTestFinished(app.close);
  return app;
}

/**
 * Draws one line and no marker, which expectShapes sees as 1, 0. The name becomes markup once the
 * XML is decoded, so showing it unescaped would create an image element.
 */
const kml = `<kml><Placemark><name>&lt;img src=x&gt;</name><LineString><coordinates>7.4,46.9 7.5,47</coordinates></LineString></Placemark></kml>`;
/**
 * Two positions with the longitude first, so it counts as 0 lines and 2 points, and both lie in
 * France.
 */
const geojson = '{"type":"MultiPoint","coordinates":[[2.2,48.8],[2.4,48.9]]}';

/**
 * Fills the file input directly, without a file dialog. The MIME type is text/plain for every
 * file, so it gives no hint of the format.
 */
const choose = (page: Page, name: string, content: string) =>
  page.setInputFiles('#plugin-uploader [type=file]', {
    name,
    mimeType: 'text/plain',
    buffer: Buffer.from(content),
  });
/**
 * Counts drawn elements, not coordinates: a line is one path however many positions it has. The
 * result is ordered as lines, then points.
 */
const countShapes = (page: Page) =>
  Promise.all(
    ['.tessera-pane path[stroke]', '.tessera-pane img.tessera-marker-icon'].map((shape) =>
      page.locator(shape).count(),
    ),
  );
/**
 * Polls until both counts match at the same look. A state that already holds passes at once, so
 * wait for the page's reaction first if nothing is expected to change.
 */
const expectShapes = (page: Page, lines: number, points: number) =>
  expect.poll(() => countShapes(page)).toEqual([lines, points]);
/**
 * The void drops what emit returns, so evaluate doesn't wait for it. The params are serialised on
 * their way to the page and must be plain data.
 */
const openViewer = (page: Page, params: object) =>
  page.evaluate((params) => void K.broadcast.emit('rqstOpen', 'upload', params), params);

test("the address is that of the pane beside a shown file, then the file's own, which comes back to nobody", async () => {
  const { page } = await start('/#/uploader', 'desktop');
  await page.locator('#plugin-uploader.open').waitFor();
  await openViewer(page, { id: 'sample-hike' });
  // Compares only the part of the hash before a question mark. The path is passed as an argument
  // because the callback runs in the page and can't see variables of the test.
  const waitForPath = (path: string) =>
    page.waitForFunction((path) => location.hash.split('?')[0] === path, `#${path}`);
  await waitForPath('/uploader/sample-hike');
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'favs'));
  await waitForPath('/favs');
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'favs'));
  await waitForPath('/uploader/sample-hike');
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'favs'));
  await waitForPath('/favs');
  // The file is closed while another pane owns the address. Opening the uploader afterwards must
  // give its plain address, without the id of the closed file.
  await page.locator('#plugin-upload .closing-x').click();
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'uploader'));
  await waitForPath('/uploader');
  await openViewer(page, { id: 'sample-hike' });
  await waitForPath('/uploader/sample-hike');
  // With the pane gone, the file that is still shown gets an address of its own, under upload
  // instead of uploader.
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'uploader'));
  await waitForPath('/upload/sample-hike');
});

test('a file is shown, saved, read by its link without an account, and deleted', async () => {
  const { page } = await start('/#/uploader', 'desktop', signedInAs(await createUser()));
  const pane = page.locator('#plugin-uploader');
  const save = pane.getByRole('button', { name: 'Save file to cloud' });
  // Each row is refused for another reason: extension, missing content, malformed XML, empty file,
  // size. The last one is valid GeoJSON padded with spaces to 5 × 1024 × 1024 = 5,242,880 bytes,
  // so only its length can be at fault.
  for (const [name, content, message] of [
    ['a.txt', kml, 'Unsupported file type'],
    ['a.gpx', '<gpx/>', 'unable to process your file'],
    ['a.kml', '<kml>', 'content is not valid'],
    ['a.json', '', 'unable to process your file'],
    ['a.json', geojson.padEnd(5_242_880), 'larger than 5MB'],
  ] as const) {
    await choose(page, name, content);
    await pane.getByText(message).waitFor();
  }
  // One byte less than the refused file, which pins the limit: 5,242,879 bytes pass and 5,242,880
  // don't.
  await choose(page, 'a.json', geojson.padEnd(5_242_879));
  await save.waitFor();
  await expectShapes(page, 0, 2);
  const description = pane.getByLabel('Description');
  await expect.poll(() => description.inputValue()).toMatch(/^France, /);
  // KML under an xml name must be recognised by its content. It replaces the two points by one
  // line, and the suggested description moves from France to Switzerland.
  await choose(page, 'bern.xml', kml);
  await expectShapes(page, 1, 0);

  await expect.poll(() => description.inputValue()).toMatch(/^Switzerland, /);
  // What can't be shown takes no other file's place.
  for (const [name, message] of [
    ['a.txt', 'Unsupported file type'],
    ['a.gpx', 'unable to process your file'],
  ] as const) {
    await choose(page, name, '<gpx/>');
    await pane.getByText(message).waitFor();
    await expectShapes(page, 1, 0);
    expect(await description.inputValue()).toMatch(/^Switzerland, /);
  }
  // Somebody else's file is shown for a while. Once the viewer closes, the user's own unsaved line
  // has to be back.
  await openViewer(page, { id: 'sample-hike' });
  await page.locator('#plugin-upload').getByText('shared gpx file').waitFor();
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'upload'));
  await expectShapes(page, 1, 0);
  await description.fill('');
  await save.click();
  await pane.getByText('Description is required field').waitFor();
  expect(await findBarriers(page)).toEqual([]);
  await description.fill('<b>Mine</b>');
  await pane.getByRole('checkbox', { name: 'private' }).click();
  // Fails a single upload. The second click on the same button reaches the server, which shows
  // that the file and its description outlast the failure.
  await page.route(/imaker\/uploads\?/, (route) => route.fulfill({ status: 500 }), { times: 1 });
  await save.click();
  await pane.getByText('unable to upload your file').waitFor();
  await save.click();
  // Finds the tags as literal text. Had the description been inserted as markup, only the word
  // Mine would be readable.
  await page.locator('#plugin-upload').getByText('<b>Mine</b>').waitFor();
  await expectShapes(page, 1, 0);

  const own = pane.getByRole('region', { name: 'My files' });
  // The download event doesn't tell the type of the blob, so the wrapper notes it in a data
  // attribute of the body before it calls the real function. It has to be in place before the
  // click.
  await page.evaluate(() => {
    const create = URL.createObjectURL;
    URL.createObjectURL = (blob) => ((document.body.dataset.savedType = (blob as Blob).type), create(blob));
  });
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    own.getByTitle('Download file').click(),
  ]);
  expect([download.suggestedFilename(), readFileSync(await download.path(), 'utf8')]).toEqual([
    'bern.xml',
    kml,
  ]);
  expect(await page.getAttribute('body', 'data-saved-type')).toBe('application/vnd.google-earth.kml+xml');
  await own.getByRole('button', { name: 'Share' }).click();
  // Only the path of the share link is used, so that the guest opens it in the app that start
  // launches for them.
  const path = /\/upload\/\w+$/.exec(await own.locator('input').inputValue())![0];

  // A second app without signedInAs, thus a reader without an account. It stays open so that its
  // reload after the deletion can show that the link is dead.
  const guest = await start(`/#${path}`, 'phone');
  await guest.page.getByText('shared kml file with you').waitFor();
  await expectShapes(guest.page, 1, 0);
  expect(guest.complaints).toEqual([]);

  await own.getByTitle('Delete').click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await own.waitFor({ state: 'detached' });
  await expectShapes(page, 0, 0);
  await guest.page.reload();
  await guest.page.getByText('Failed to load shared file').waitFor();
});

test('the list of the community survives a change of the user and a failed page', async () => {
  const { page } = await start('/#/uploader', 'phone');
  const cards = page.getByRole('region', { name: 'Community' }).locator('li');
  await expect.poll(() => cards.count(), { timeout: 60_000 }).toBe(12);
  const { info, token } = await createUser();
  // The waiter exists before the user changes, as the response could otherwise arrive unnoticed.
  // It is awaited only after the change.
  const firstPage = page.waitForResponse(/public=true/);
  await page.evaluate(
    ([info, token]) => {
      // The token goes first, so that whatever reacts to the new user already finds it in the
      // store.
      K.store.set('userToken', token);
      K.store.set('user', info as never);
    },
    [info, token] as const,
  );
  await firstPage;
  // Still 12 cards: the reloaded first page replaces the old one and isn't appended, which would
  // make 24.
  await expect.poll(() => cards.count()).toBe(12);

  const scrollTo = (top: number) =>
    page.locator('#plugin-uploader .plugin__content').evaluate(async (content, top) => {
      content.scrollTop = top;
      // The promise resolves in the next animation frame, by which time the browser has dispatched
      // the scroll event.
      await new Promise(requestAnimationFrame);
    }, top);
  await page.route(/lastId=/, (route) => route.fulfill({ status: 503 }));
  // Far more than the height of the list. The browser limits it to the end, where the next page is
  // requested.
  await scrollTo(1e5);
  const failure = page.locator('#plugin-uploader .load-failure');
  await failure.waitFor();
  await page.unroute(/lastId=/);
  await failure.getByRole('button', { name: 'Retry' }).tap();
  await expect.poll(() => cards.count()).toBeGreaterThan(12);
});

test('a dynamic file is renewed, and no answer outlives the viewer', async () => {
  // The first answer is valid JSON but holds no file, so the viewer has to offer Retry. Later
  // requests reach the server, and the resume event alone must bring the file.
  const { page } = await start('/#/upload/sample-hike', 'phone', (page) =>
    page.route('**/sample-hike/content', (route) => route.fulfill({ body: 'null' }), { times: 1 }),
  );
  await page.locator('#plugin-upload').getByText('Retry').waitFor();
  await page.evaluate(() => K.broadcast.emit('onResume'));
  await page.getByText('shared gpx file').waitFor();
  expect(await findBarriers(page)).toEqual([]);
  // Counts different stroke colours, not paths, to see that the track is drawn in many shades.
  const countColors = () =>
    page
      .locator('.tessera-pane path[stroke]')
      .evaluateAll((paths) => new Set(paths.map((path) => path.getAttribute('stroke'))).size);
  await expect.poll(countColors).toBeGreaterThan(20);

  const held: Route[] = [];
  await page.route('**/dynamic-upload/refresh*', (route) => route.fulfill({ status: 204 }));
  await page.route('**/ferries.geojson', (route) => void held.push(route));
  // Waits until exactly one request is pending and removes it from the list, so the next call can
  // wait for the next one. The page gets no answer until the test gives it.
  const takeRequest = async () => {
    await expect.poll(() => held.length).toBe(1);
    return held.pop()!;
  };
  const contentUrl = encodeURIComponent(`${inject('appUrl')}/sandbox/media/live/ferries.geojson`);
  const dynamic = {
    dynamic: true,
    contentUrl,
    type: 'geojson',
    dashboardId: 'a',
    itemId: 'b',
    minUpdateInterval: 1,
  };
  await openViewer(page, dynamic);
  await (await takeRequest()).continue();
  await expectShapes(page, 3, 3);
  await (await takeRequest()).fulfill({ json: JSON.parse(geojson) });
  await expectShapes(page, 0, 2);
  // An unreadable answer must not clear the map: the two points of the round before stay, and the
  // viewer asks again.
  await (await takeRequest()).fulfill({ body: 'broken' });

  const late = await takeRequest();
  await expectShapes(page, 0, 2);
  // Compares the request object itself, since others go to the same address. The waiter must
  // precede the opening of the next file, which is what aborts the pending request.
  const aborted = page.waitForEvent('requestfailed', (request) => request === late.request());
  await openViewer(page, { ...dynamic, contentUrl: '%2Fusers%2Fsettings' });
  await page.getByText("Failed to load your organization's dynamic geojson file").waitFor();
  await aborted;
  await expectShapes(page, 0, 0);
});

test('a file lies in the part of the map that the pane leaves free, also after its owner has signed in', async () => {
  const { page } = await start('/#/uploader', 'tablet');
  const pane = page.locator('#plugin-uploader.open');
  await pane.waitFor();
  await choose(page, 'wide.json', '{"type":"LineString","coordinates":[[7,46],[9.4,46.2]]}');
  const line = page.locator('.tessera-pane path[stroke]');
  // Checks the horizontal extent only. With the pane starting at x = 600, a line at x = 50 may be
  // less than 550 wide.
  const isInSight = async () => {
    const [file, manager] = await Promise.all([line.boundingBox(), pane.boundingBox()]);
    return file!.x > 0 && file!.x + file!.width < manager!.x;
  };
  await expect.poll(isInSight).toBe(true);
  await pane.getByRole('button', { name: 'Login' }).click();
  const { email, password } = await createUser();
  await page.getByLabel('Email Address').fill(email);
  await page.getByLabel('Password', { exact: true }).fill(password);
  await page.keyboard.press('Enter');
  await pane.waitFor();
  await expect.poll(isInSight).toBe(true);

  // It stays for the look at its weather, and after a new start, until it is deleted.
  await pane.getByLabel('Description').fill('Our valley');
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'uploader'));
  await pane.waitFor({ state: 'detached' });
  expect(await line.count()).toBe(1);
  // The address must have dropped the pane before the reload, or the new start could open it again
  // and the line would prove nothing about a closed pane.
  await page.waitForFunction(() => !location.hash.includes('uploader'));
  await page.reload();
  await line.waitFor();
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'uploader'));
  await pane.getByText('wide.json').waitFor();
  expect(await pane.getByLabel('Description').inputValue()).toBe('Our valley');
  await pane.getByRole('button', { name: 'Delete' }).click();
  await expect.poll(() => line.count()).toBe(0);
  expect(await page.evaluate(() => K.store.get('openedFile'))).toBeNull();
});

test('a file whose route is in the planner stays opened, and is on the map again once that is closed', async () => {
  const { page, complaints } = await start('/#/uploader', 'phone');
  await page.locator('#plugin-uploader.open').waitFor();
  const points = [46.5, 46.6, 46.7].map((lat) => `<trkpt lat="${lat}" lon="8"/>`).join('');
  await choose(page, 'walk.gpx', `<gpx><trk><trkseg>${points}</trkseg></trk></gpx>`);
  // The planner's own line is another one.
  const file = page.locator('.tessera-pane path[stroke]:not(.distance-rplanner-line)');
  await expect.poll(() => file.count()).toBe(1);
  await page.getByRole('button', { name: 'Open in route planner' }).tap();
  const planner = page.locator('#plugin-rplanner.open');
  await planner.waitFor();
  await expect.poll(() => file.count()).toBe(0);
  await page.evaluate(() => K.mobileUtils.onAndroidBackButton());
  await expect.poll(() => file.count()).toBe(1);
  await page.evaluate(() => K.broadcast.emit('rqstOpen', 'rplanner'));
  await planner.waitFor();
  await expect.poll(() => file.count()).toBe(0);
  await page.reload();
  // K can exist before its store does, hence the check with in. The opened file has to be known
  // again before the planner is closed.
  await page.waitForFunction(() => 'store' in K && K.store.get('openedFile'));
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'rplanner'));
  await expect.poll(() => file.count()).toBe(1);
  expect(complaints).toEqual([]);
});

test("the pictures of somebody else's file load once the user wants them", async () => {
  const asked: string[] = [];
  const { page } = await start('/', 'phone', (page) =>
    page.route('https://icons.example/**', (route) => {
      asked.push(route.request().url());
      return route.fulfill({ path: 'img/favicon.ico' });
    }),
  );
  // Nothing on the start page tells that the map is ready, so this asks for it. The typeof check
  // avoids a ReferenceError while the script is still loading.
  await page.waitForFunction(() => typeof K !== 'undefined' && K.map.map);
  const style = '<Style><IconStyle><Icon><href>https://icons.example/a.png</href></Icon></IconStyle></Style>';
  const content = `<kml><Placemark>${style}<Point><coordinates>7,46</coordinates></Point></Placemark></kml>`;
  await openViewer(page, { content, type: 'kml', title: 'Huts' });
  await expectShapes(page, 0, 1);
  // The marker is already drawn here, so its place is taken without any request to the other
  // website.
  expect(asked).toEqual([]);
  await page.getByRole('button', { name: 'Show pictures from other websites' }).click();
  await expect.poll(() => asked).toHaveLength(1);
  await expectShapes(page, 0, 1);
  await page
    .getByRole('button', { name: 'Show pictures from other websites' })
    .waitFor({ state: 'detached' });
});

test('a dynamic file that was left open for longer than its interval is loaded anew at the return', async () => {
  const now = Date.now();
  // Freezes the page's date while its timers keep running, so the interval can't pass by itself.
  const { page } = await start('/', 'phone', (page) => page.clock.setFixedTime(now));
  const address = `${inject('appUrl')}/sandbox/media/live/ferries.geojson`;
  await openViewer(page, {
    dynamic: true,
    contentUrl: encodeURIComponent(address),
    type: 'geojson',
    dashboardId: 'a',
    itemId: 'b',
    minUpdateInterval: 3600,
  });
  await expectShapes(page, 3, 3);
  const asked = page.waitForRequest(address);
  // Two hours, that is 7,200,000 ms, after the frozen time. The request waiter is already set, as
  // the file is loaded again on the return.
  await sleepUntil(page, now + 2 * 3_600_000);
  await asked;
  await page.getByText('Updated Now').waitFor();
});

test("a look at somebody else's file leaves the one that the user has opened", async () => {
  const { page } = await start('/#/uploader', 'phone');
  await page.locator('#plugin-uploader.open').waitFor();
  await choose(page, 'a.json', geojson);
  await expectShapes(page, 0, 2);
  await openViewer(page, { content: kml, type: 'kml' });
  await expectShapes(page, 1, 0);
  await page.reload();
  await expectShapes(page, 1, 0);
  await page.evaluate(() => K.broadcast.emit('rqstClose', 'upload'));
  await expectShapes(page, 0, 2);
});

test('an upload that ends leaves the user where they have gone, and the file with them until they close it', async () => {
  const { page } = await start('/#/uploader', 'phone', signedInAs(await createUser()));
  const pane = page.locator('#plugin-uploader.open');
  const choosing = pane.getByRole('button', { name: 'Choose a file' });
  await choosing.waitFor();
  await choose(page, 'bern.kml', kml);
  await pane.getByLabel('Description').fill('Ridge');
  // The upload is held before the tap, so it is sure to be unfinished while the user moves on to
  // another pane.
  const letGo = await holdRequests(page, /imaker\/uploads/);
  await pane.getByRole('button', { name: 'Save file to cloud' }).tap();
  const alert = { action: 'new', lat: 47, lon: 8, locationName: 'Hut' } as const;
  await page.evaluate((alert) => K.broadcast.emit('rqstOpen', 'alerts-edit', alert), alert);
  await page.locator('#plugin-alerts-edit.open').waitFor();
  letGo();
  await page.locator('.top-message').getByText('Data saved to your collection').waitFor();
  const isThere = () =>
    page.evaluate(() => [K.plugins['alerts-edit'].isOpen, K.plugins.upload.isOpenOrOpening]);
  // After a save the viewer normally opens with the file. Here it must neither be open nor on its
  // way, and the other pane stays.
  expect(await isThere()).toEqual([true, false]);

  await page.evaluate(() => K.mobileUtils.onAndroidBackButton());
  await expectShapes(page, 1, 0);
  await pane.locator('.plugin__content').getByRole('button', { name: 'close', exact: true }).tap();
  await choosing.waitFor();
  await expectShapes(page, 0, 0);

  // Whoever deletes one file keeps the other that they look at.
  await choose(page, 'a.json', geojson);
  await expectShapes(page, 0, 2);
  const own = pane.getByRole('region', { name: 'My files' });
  await own.getByTitle('Delete').tap();
  await page.getByRole('button', { name: 'Yes' }).tap();
  await own.waitFor({ state: 'detached' });
  await expectShapes(page, 0, 2);
});

test('whoever signs in keeps what they have opened before, and gets nothing of another user', async () => {
  const { page } = await start('/#/uploader', 'phone');
  const pane = page.locator('#plugin-uploader.open');
  await pane.waitFor();
  await choose(page, 'a.json', geojson);
  await expectShapes(page, 0, 2);
  const signIn = async () => {
    const { info, token } = await createUser();
    const user = { user: info as never, userToken: token };
    await page.evaluate(({ user, userToken }) => {
      // As after a session that has ended by itself.
      K.store.remove('user');
      K.store.set('userToken', userToken);
      K.store.set('user', user);
    }, user);
  };
  // From nobody to a user: the file chosen before stays. The second call creates a different user,
  // for whom the file and its line must be gone.
  await signIn();
  await pane.getByRole('button', { name: 'Save file to cloud' }).waitFor();
  await expectShapes(page, 0, 2);
  await signIn();
  await pane.getByRole('button', { name: 'Choose a file' }).waitFor();
  await expectShapes(page, 0, 0);
});
