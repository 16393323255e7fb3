/*
 * Takes each screen that has a half-way state listed for the device, brings it into that state,
 * moves the map, reloads the page and expects the same sight as before. The visits of one device
 * share a single page and its lists of changes and complaints, so each empties a list before
 * relying on it.
 */
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from 'vitest';
import type * as core from '../core/index';
import { serveOnFixedDay, type FixedDay } from './stress/serveOnFixedDay';
import { screens, type HalfWay } from './support/halfWay';
import {
  expectSight,
  moveMap,
  open,
  openPage,
  present,
  readSettled,
  type OpenedPage,
} from './support/leftPage';
import { waitUntilDrawn } from './support/openApp';

declare const K: typeof core;

let day: FixedDay;
beforeAll(async () => {
  day = await serveOnFixedDay(present);
});
afterAll(() => day.stop());

describe.each(['phone', 'desktop'] as const)('a reload leaves as it was, half-way on a %s', (on) => {
  let app: OpenedPage;
  beforeAll(async () => {
    app = await openPage(day, { on });
  });
  afterAll(() => app.close());

  const visits = Object.entries(screens).filter(
    (entry): entry is [core.PluginIdent, HalfWay] => typeof entry[1] === 'object' && entry[1].on === on,
  );
  test.each(visits)('%s', async (ident, { params, act, send }) => {
    const { changes, complaints, page } = app;
    complaints.length = 0;
    // Registered before the screen opens, so that a visit that fails closes it too and the next
    // one finds the shared page without it.
    onTestFinished(() => page.evaluate((ident) => K.broadcast.emit('rqstClose', ident), ident));
    await open(page, ident, params);
    await act?.(page.locator(`#plugin-${ident}`), page);
    await moveMap(app);
    const left = await readSettled(app);
    await page.reload();
    await waitUntilDrawn(app);
    await expectSight(page, left);
    if (send) {
      const [button, part] = send;
      // Emptied after the reload, so that only what the click sends can satisfy the poll.
      changes.length = 0;
      await page.locator(`#plugin-${ident}`).getByRole('button', { name: button }).click();
      await expect.poll(() => changes.join()).toContain(part);
    }
    expect(complaints).toEqual([]);
  });
});
