/*
 * Opens four screens in turn, changes something in each, reloads the page and checks that every
 * change is back. Each visit pairs an act with a read, and the readings taken before the reload
 * are put on a stack. After it the visits run backwards, so each screen meets its own reading at
 * the top of that stack. An upload too big to keep comes in between, and the session record is
 * searched for the typed password.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import type * as core from '../../core/index';
import { openApp, waitUntilDrawn } from '../support/openApp';

declare const K: typeof core;

interface Visit {
  ident: core.PluginIdent;
  params?: object;
  /** What the user does there. */
  act: (page: Page) => Promise<unknown>;
  /** What shows of it. */
  read: (page: Page) => Promise<unknown>;
}

/**
 * Must differ from the 46, 9 that the sounding step moves to, or its reading would never change.
 */
const place = { lat: 47, lon: 8 };

/**
 * Password fields are left out because they are expected to come back empty. Value and tick go in
 * pairs, so a changed checkbox counts as much as typed text.
 */
const readFields = (page: Page) =>
  page
    .locator('#plugin-login input:not([type="password"])')
    .evaluateAll((fields) => (fields as HTMLInputElement[]).map((field) => [field.value, field.checked]));

const visits: Visit[] = [
  {
    ident: 'airport',
    params: { id: 'LSZH' },
    act: (page) => page.getByTestId('airport-tab-notam').click(),
    read: (page) => page.locator('#plugin-airport [role="tab"][aria-selected="true"]').allTextContents(),
  },
  {
    ident: 'hurricanes',
    act: (page) => page.locator('.storm-card').last().getByRole('button').first().click(),
    // Undefined as long as no digits or hyphens follow the name in the address, so choosing a
    // storm changes the reading.
    read: (page) => page.evaluate(() => /hurricanes\/[\d-]+/.exec(location.hash)?.[0]),
  },
  {
    ident: 'sounding',
    params: place,
    async act(page) {
      // As a click on the map does.
      await page.evaluate(() => K.singleclick.singleclick.emit('sounding', { lat: 46, lon: 9 } as never));
      // Until then the address may still get that of the first place.
      await page.waitForURL(/sounding\/46/);
    },
    read: (page) => page.evaluate(() => /sounding[\d./]+/.exec(location.hash)?.[0]),
  },
  {
    ident: 'login',
    async act(page) {
      await page.getByTestId('login-register-now').click();
      await page.getByLabel('Email Address').fill('ann@example.com');
      await page.getByLabel('Username').fill('ann');
      for (const field of await page.locator('#plugin-login [type="password"]').all())
        await field.fill('Secret-1');
      await page.getByTestId('login-subscribe-to-newsletter').click();
    },
    read: readFields,
  },
];

test('what was chosen and typed in one screen after the other outlasts the page, but no password', async () => {
  const app = await openApp('/#?wind,47.0,8.0,6', 'desktop');
  const { page } = app;
  await waitUntilDrawn(app);
  const sights: unknown[] = [];
  for (const { ident, params, act, read } of visits) {
    await page.evaluate(([ident, params]) => K.broadcast.emit('rqstOpen', ident, params), [
      ident,
      params,
    ] as const);
    await page.locator(`#plugin-${ident}.open`).waitFor();
    // Read before acting: the poll below passes only once the reading has moved away from this
    // one, which proves that the act had an effect worth restoring.
    const fresh = await read(page);
    await act(page);
    await expect.poll(() => read(page), { message: ident }).not.toEqual(fresh);
    sights.push(await read(page));
  }
  // A file that is too large to be kept costs nothing else.
  await page.evaluate(() => {
    // Six million characters exceed the roughly five megabytes that browsers grant to session
    // storage.
    const content = JSON.stringify({ type: 'Point', coordinates: [8, 47], note: 'a'.repeat(6e6) });
    K.broadcast.emit('rqstOpen', 'upload', { content, type: 'geojson' });
  });
  await page.locator('#plugin-upload.open').waitFor();
  const record = await page.evaluate(() => {
    // Sent by hand so that the record can be read while the page still stands.
    dispatchEvent(new Event('pagehide'));
    return Object.values(sessionStorage).join();
  });
  // Finding the address first shows that typed text was recorded, so the missing password is not
  // just the result of an empty record.
  expect(record).toContain('ann@example.com');
  expect(record).not.toContain('Secret-1');

  await page.reload();
  for (const { ident, read } of visits.toReversed()) {
    await page.locator(`#plugin-${ident}.open`).waitFor();
    // The argument is evaluated once, so the poll repeats the reading but takes only one sight
    // from the stack.
    await expect.poll(() => read(page), { message: ident }).toEqual(sights.pop());
    await page.evaluate((ident) => K.broadcast.emit('rqstClose', ident), ident);
  }
  expect(app.complaints).toEqual([]);
  await app.close();
});
