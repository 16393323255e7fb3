/*
 * Tests the two ways in which a user can tell something: the form that reports an issue and the
 * dialog that asks for a review. Reports are made from real files in a temporary folder or from
 * the picker of a fake host, sent with uploads that fail or are held back, and partly read back
 * from the service. For the review, startOnDay opens the app with a made-up past and records its
 * traffic, and restAfterPicking then plays the calm moment at which the dialog may appear.
 */
import { createCanvas } from '@napi-rs/canvas';
import { mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { afterAll, expect, inject, test } from 'vitest';
import { installFakeHost, readHostCalls } from '../../support/fakeHost';
import { findBarriers } from '../../support/findBarriers';
import { holdRequests, waitLonger } from '../../support/holdRequests';
import { openApp, waitUntilDrawn } from '../../support/openApp';
import { createUser, signedInAs } from '../../support/signIn';

/**
 * Types the page's global K. The casts to it vanish at run time, so nothing of the app is loaded
 * into the test process.
 */
type Core = typeof import('@kovraCore');

const dataNode = () => `${inject('appUrl')}/sandbox/data-node`;
/** More than a video may have. */
const manyBytes = 20 * 1024 * 1024 + 1;

/**
 * The random ending gives each run a folder of its own. It is removed as a whole after the last
 * test, since the browser may read the files until then.
 */
const folder = mkdtempSync(join(tmpdir(), 'report-'));
afterAll(() => rmSync(folder, { recursive: true }));

/** Yields the path of a file that is filled up to its size with nothing; the browser reads it from there by itself. */
function writeFile(name: string, content: Uint8Array, bytes = content.length): string {
  const path = join(folder, name);
  writeFileSync(path, content);
  // Cutting to a greater length fills up with zero bytes. A picture keeps its content at the front
  // and can still be decoded; with the default size nothing changes.
  truncateSync(path, bytes);
  return path;
}

function drawPicture(name: string, width: number, bytes?: number): string {
  // Pictures differ in their width alone, which is what the test reads back; the height is 100.
  const canvas = createCanvas(width, 100);
  canvas.getContext('2d').fillRect(0, 0, width / 2, 100);
  return writeFile(name, canvas.toBuffer('image/png'), bytes);
}

test('a report keeps text and files when an upload fails, and arrives whole at the second try', async () => {
  // Messages go by themselves, on a busy machine before anybody has looked.
  const app = await openApp('/#/report-issue', 'phone', (page) => page.addInitScript(waitLonger, 5000));
  const { page } = app;
  // The random part finds this very report again in the service's list, which other tests fill
  // too.
  const description = `The wind stands still ${crypto.randomUUID()}`;
  const send = page.getByRole('button', { name: 'Send us error report' });
  await page.getByPlaceholder('Describe the issue').fill(description);
  // A key that slips costs nothing.
  await page.keyboard.press('Escape');
  // Text alone doesn't open the way to sending; here that takes a file.
  expect(await send.isDisabled()).toBe(true);

  // Two of the three are one byte over 20 MB. The picture gets in all the same, because it is made
  // smaller before it is sent; the video is refused with the message below.
  await page
    .locator('#plugin-report-issue input[type=file]')
    .setInputFiles([
      drawPicture('huge.png', 3840, manyBytes),
      writeFile('long.mp4', new Uint8Array(), manyBytes),
      drawPicture('small.png', 200),
    ]);
  await page.getByText('Maximum file size is 20MB').waitFor();
  await page.getByAltText('small.png').click();
  await page.getByAltText('Fullscreen preview').waitFor();
  // Closes the preview only. The form with its files must be there for the sending that follows.
  await page.keyboard.press('Escape');

  // The refused video takes no number, so 0 is huge.png and 1 is small.png. The first upload
  // succeeds and the second fails, as the message says.
  await page.route('**/files/1?*', (route) => route.fulfill({ status: 500 }), { times: 1 });
  await send.click();
  await page.getByText('Error sending report issue: small.png was not accepted (HTTP 500)').waitFor();
  expect(await findBarriers(page, '#plugin-report-issue')).toEqual([]);
  await send.click();
  await page.getByText('Thank you for the report!').waitFor();

  type Received = { description: string; metadata: object; files: { filename: string; url: string }[] };
  const reports = (await (await fetch(`${dataNode()}/services/v1/issue-reporting`)).json()) as Received[];
  // Searched from the end and by the description, so that reports of other tests don't matter.
  const { files, metadata } = reports.findLast((report) => report.description === description)!;
  expect(metadata).toMatchObject({ target: 'mobile', device: 'mobile' });
  expect(metadata).not.toHaveProperty('openedFrom');
  // In a PNG the width follows 8 bytes of signature, 4 of length and 4 of chunk type, hence the
  // big-endian number at offset 16.
  const readWidth = async (url: string) =>
    Buffer.from(await (await fetch(url)).arrayBuffer()).readUInt32BE(16);
  // 3840 has become 1920 and 200 is unchanged. Each name appears once, so the second try has not
  // doubled the file that had already arrived.
  expect(await Promise.all(files.map(async ({ filename, url }) => [filename, await readWidth(url)]))).toEqual(
    [
      ['huge.png', 1920],
      ['small.png', 200],
    ],
  );

  await page.getByRole('button', { name: 'Send new report' }).click();
  await expect.poll(() => page.getByPlaceholder('Describe the issue').inputValue()).toBe('');
  await expect.poll(() => page.locator('#plugin-report-issue li').count()).toBe(0);
  await app.close();
});

test('whoever closes the form while a report is being sent finds a new one', async () => {
  const { page, close } = await openApp('/#/report-issue', 'phone');
  await page.getByPlaceholder('Describe the issue').fill('No rain');
  await page.locator('#plugin-report-issue input[type=file]').setInputFiles([drawPicture('late.png', 200)]);
  await page.getByAltText('late.png').waitFor();
  // Held back so that the form can be closed while its first file is on the way.
  const accept = await holdRequests(page, '**/files/0?*');
  const isUploading = page.waitForRequest('**/files/0?*');
  await page.getByRole('button', { name: 'Send us error report' }).click();
  await isUploading;
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstClose', 'report-issue'));
  await page.locator('#plugin-report-issue').waitFor({ state: 'detached' });
  accept();
  // The draft disappears from the storage when the report is done. Opened earlier, the form could
  // rightly still show the old text.
  await page.waitForFunction(() => !localStorage.getItem('reportDraft/0'));
  await page.evaluate(() => (K as unknown as Core).broadcast.emit('rqstOpen', 'report-issue'));
  expect(await page.getByPlaceholder('Describe the issue').inputValue()).toBe('');
  await close();
});

test('a report under way is still so when its form is opened again, and no other user gets its text', async () => {
  const [first, second] = [await createUser(), await createUser()];
  const { page, close } = await openApp('/#/report-issue', 'phone', async (page) => {
    await signedInAs(first)(page);
    // Messages go by themselves.
    await page.addInitScript(waitLonger, 5000);
  });
  const text = page.getByPlaceholder('Describe the issue');
  const send = page.getByRole('button', { name: 'Send us error report' });
  // The event goes in as an argument, because the function runs in the page without the variables
  // around it.
  const ask = (event: 'rqstOpen' | 'rqstClose') =>
    page.evaluate((event) => (K as unknown as Core).broadcast.emit(event, 'report-issue'), event);
  // Sends, closes and reopens the form while the answer is held back, and lets it through only
  // when the read-only text shows that the form knows of the sending. Used for the failure and for
  // the success.
  const sendAndComeBack = async () => {
    const picker = page.locator('#plugin-report-issue input[type=file]');
    await picker.setInputFiles([drawPicture('late.png', 200)]);
    await page.getByAltText('late.png').waitFor();
    const answer = await holdRequests(page, '**/files/0?*');
    await Promise.all([page.waitForRequest('**/files/0?*'), send.click()]);
    await ask('rqstClose');
    await page.locator('#plugin-report-issue').waitFor({ state: 'detached' });
    await ask('rqstOpen');
    await page.locator('#plugin-report-issue textarea[readonly]').waitFor();
    answer();
  };
  await text.fill('No rain');
  // Fails the first round; the route is used up then, and the second round arrives.
  await page.route('**/files/0?*', (route) => route.fulfill({ status: 500 }), { times: 1 });
  await sendAndComeBack();
  await page.getByText('Error sending report issue').waitFor();
  await sendAndComeBack();
  await page.getByText('Thank you for the report!').waitFor();
  await page.getByRole('button', { name: 'Send new report' }).click();

  // An unsent draft of the first user. The change of user must close the form by itself and leave
  // nothing of the text to the next one.
  await text.fill('No snow');
  await page.evaluate(({ token, info }) => {
    const { store } = K as unknown as Core;
    store.set('userToken', token);
    store.set('user', info as never);
  }, second);
  await page.locator('#plugin-report-issue').waitFor({ state: 'detached' });
  await ask('rqstOpen');
  expect(await text.inputValue()).toBe('');
  await close();
});

test('in a host the files come from its picker, which hears of every removal', async () => {
  const compressedPath = `${inject('appUrl')}/img/avatar.jpg`;
  // Six files with the same picture, told apart by their ids, which count from 1 while the names
  // in the form count from 0.
  const items = [1, 2, 3, 4, 5, 6].map((id) => ({
    id: `${id}`,
    kind: 'image',
    mimeType: 'image/jpeg',
    compressedPath,
  }));
  const { page, close } = await openApp('/#/report-issue', 'phone', (page) =>
    installFakeHost(page, 'ios', { 'KovraMediaPlugin.pickAndCompress': { yield: { items } } }),
  );
  await page.getByPlaceholder('Describe the issue').fill('No rain');
  // 'item-1' is therefore the second file, and the host must hear of the id '2'.
  for (const name of ['Attach screenshot', 'Delete: item-1'])
    await page.getByRole('button', { name }).click();
  const report = page.waitForRequest('**/issue-reporting?*');
  await page.getByRole('button', { name: 'Send us error report' }).click();
  // Six were picked, one was deleted and four are sent, so the form took five of them. The names
  // are numbered anew without a gap.
  expect((await report).postDataJSON().files).toEqual(
    [0, 1, 2, 3].map((index) => ({ filename: `file-${index}.jpg`, mimeType: 'image/jpeg' })),
  );
  await page.getByRole('button', { name: 'Send new report' }).click();
  await expect.poll(() => readHostCalls(page, 'KovraMediaPlugin.removeFromPicked')).toEqual([{ id: '2' }]);
  // Starting a new report empties the host's picker too, and does so once.
  await expect.poll(() => readHostCalls(page, 'KovraMediaPlugin.clearAll')).toHaveLength(1);
  await close();
});

/**
 * Opens the app as on the given day of use. The two arrays it yields go on filling while the test
 * runs, which is why they can be polled.
 */
async function startOnDay(day: number, path: string, settings: object = {}) {
  const questions: URL[] = [];
  const answers: unknown[] = [];
  // The first day counts as 1, so day 14 began 13 days ago. The given settings come last and win
  // over these.
  const stored = { firstUserSession: Date.now() - (day - 1) * 86_400_000, sessionCounter: 20, ...settings };
  const app = await openApp(path, 'phone', async (page) => {
    await installFakeHost(page, 'android', {
      'KovraWidgetPlugin.isWidgetInstalled': { yield: { value: true } },
    });
    await page.addInitScript(waitLonger, [7000, 3000]);
    // Written before the scripts of the app run, so it finds them at its start. The values are
    // passed as an argument, since the page doesn't see the test's variables.
    await page.addInitScript((stored) => {
      for (const [key, value] of Object.entries(stored))
        localStorage.setItem(`settings_${key}`, JSON.stringify(value));
    }, stored);
    // Listens before the app is opened, so that a question asked at its start isn't missed. What
    // is posted is an answer, the rest are questions.
    page.on('request', (request) => {
      if (!request.url().includes('/appreview/')) return;
      if (request.method() === 'POST') answers.push(request.postDataJSON());
      else questions.push(new URL(request.url()));
    });
  });
  await waitUntilDrawn(app);
  return { ...app, questions, answers };
}

/** Yields whether the dialog was asked for. */
const restAfterPicking = (page: Page, opensScreen = false) =>
  page.evaluate((opensScreen) => {
    // Everything happens in one call, so that nothing can come between the move, the opened
    // screen, the end of the waits and the reading.
    const { broadcast, picker, plugins } = K as unknown as Core;
    picker.emitter.emit('pickerMoved', { lat: 50, lon: 14 });
    if (opensScreen) broadcast.emit('pluginOpened', 'share');
    endWaits();
    return plugins['app-review-dialog'].isOpenOrOpening;
  }, opensScreen);

test('on the 14th day a review is asked for at a calm moment, and the answers are sent once', async () => {
  const { page, questions, answers, close } = await startOnDay(14, '/#/report-issue');
  await expect.poll(() => questions.length).toBe(1);
  // 20 sessions over the 13 days that have passed make 1.54, sent as '1.5'; over 14 days it would
  // be 1.4.
  expect(Object.fromEntries(questions[0]!.searchParams)).toMatchObject({
    widget: 'true',
    logged: 'false',
    sessionsPerDay: '1.5',
  });
  // The pane that the link has opened stays, and keeps the dialog away.
  await page.getByPlaceholder('Describe the issue').fill('Still here');
  expect(await restAfterPicking(page)).toBe(false);
  await page.locator('#plugin-report-issue > .closing-x').click();
  // Another screen opened after the move breaks the calm, so the dialog must stay away although no
  // pane covers the map.
  expect(await restAfterPicking(page, true)).toBe(false);
  await expect.poll(() => restAfterPicking(page)).toBe(true);

  const dialog = page.getByRole('dialog');
  // The first button leads to the topics. 'Incorrect location' is pressed before 'Bugs', yet the
  // answer names BUGS first, so the order of pressing isn't kept.
  for (const name of ['I have a suggestion', 'Incorrect location', 'Bugs', 'Other suggestions']) {
    await dialog.getByRole('button', { name }).click();
  }
  await dialog.getByRole('textbox').fill('More tides');
  expect(await findBarriers(page, '#plugin-app-review-dialog')).toEqual([]);
  for (const name of ['Submit', 'close']) await dialog.getByRole('button', { name }).click();
  await restAfterPicking(page);
  await page.locator('#plugin-app-review-dialog').waitFor({ state: 'detached' });
  // One entry in the array means one request: toMatchObject compares the length too, so a second
  // answer would fail here. It goes out after the closing, as it tells where the dialog was
  // closed.
  await expect
    .poll(() => answers)
    .toMatchObject([
      {
        problemDomains: ['BUGS', 'LOCATION'],
        decision: 'improvement',
        message: 'More tides',
        closed: 'thankyou',
        system: 'android',
      },
    ]);
  expect(await restAfterPicking(page)).toBe(false);
  await close();
});

test('"Maybe later" brings the sheet of the system, without the server; 13 days alone are too few', async () => {
  // A day short of the 14 that the dialog needs, so only the earlier 'Maybe later' can bring the
  // sheet.
  const { page, questions, close } = await startOnDay(13, '/#/menu', { appReviewDialogLeaveForLater: true });
  // Plays another calm moment each time before it counts. The second call below therefore proves
  // that the sheet doesn't come again.
  const countSheets = async () => {
    await restAfterPicking(page);
    return (await readHostCalls(page, 'InAppReview.requestReview')).length;
  };
  await expect.poll(countSheets).toBe(1);
  expect(await countSheets()).toBe(1);
  expect(questions).toEqual([]);
  const state = await page.evaluate(() => {
    const { mobileUtils, store } = K as unknown as Core;
    const leftForLater = store.get('appReviewDialogLeaveForLater');
    const isDue = (day: number) => mobileUtils.isAppReviewNecessaryConditionFulfilled(day);
    const afterSheet = isDue(14);
    // Until here the sheet just shown makes even day 14 not due. With 1 in its place, day 14 is
    // due again and day 13 still isn't, which sets the limit apart from the pause after a sheet.
    store.set('systemAppReviewDialogShown', 1);
    return { leftForLater, afterSheet, day13: isDue(13), day14: isDue(14) };
  });
  expect(state).toEqual({ leftForLater: false, afterSheet: false, day13: false, day14: true });
  await close();
});
