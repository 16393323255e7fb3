/*
 * Opens the guides on a fake iOS or Android host and checks that their pictures and videos load,
 * how many steps they list and what their buttons set off. A guide is opened through the app's
 * broadcast, and its locator then goes to a helper that unfolds the sections and counts the media.
 * The expected numbers belong to the guides' content, so they change along with it.
 */
import type { Locator, Page } from 'playwright';
import { expect, test } from 'vitest';
import { installFakeHost, readHostCalls } from '../../support/fakeHost';
import { findBarriers } from '../../support/findBarriers';
import { openApp } from '../../support/openApp';

async function openGuide(page: Page, ident: string): Promise<Locator> {
  await page.waitForFunction(() => 'broadcast' in K);
  // The cast only satisfies the type of the event, which knows plugins by name; the ident itself
  // is passed on unchanged.
  await page.evaluate(
    (ident) => (K as unknown as typeof import('@kovraCore')).broadcast.emit('rqstOpen', ident as 'garmin'),
    ident,
  );
  const pane = page.locator(`#plugin-${ident}.open`);
  await pane.waitFor();
  return pane;
}

/** Opens every section of a tab and yields how many pictures and videos it has, once all have loaded. */
async function readWholeTab(pane: Locator, tab?: string): Promise<number> {
  if (tab) await pane.getByRole('button', { name: tab, exact: true }).click();
  // Waits until the stack holds at most one child, so that the links and media of two tabs are not
  // gathered together.
  await expect.poll(() => pane.locator('.stack > div').count()).toBeLessThan(2);
  await pane
    .locator('.section-link')
    .evaluateAll((links) => links.forEach((link) => (link as HTMLElement).click()));
  const media = pane.locator('.plugin__content :is(video, img)');
  // A video has only videoWidth and an image only naturalWidth; either is 0 until something has
  // loaded. Yielding the addresses makes a failed poll name the missing media.
  const findEmpty = () =>
    media.evaluateAll((all: (HTMLVideoElement & HTMLImageElement)[]) =>
      all.filter((element) => !element.videoWidth && !element.naturalWidth).map(({ src }) => src),
    );
  await expect.poll(findEmpty).toEqual([]);
  return media.count();
}

test('on iOS every picture and video of every guide is there, and the buttons lead on', async () => {
  const { page, close } = await openApp('/#/garmin', 'phone', (page) => installFakeHost(page, 'ios'));
  const watch = await openGuide(page, 'garmin');
  await expect.poll(() => watch.locator('video').count()).toBe(2);
  const counts = [];
  for (const tab of ['Widget', 'Watch Face', 'Data Field', 'METAR'])
    counts.push(await readWholeTab(watch, tab));
  expect(counts).toEqual([4, 5, 7, 3]);
  expect(await findBarriers(page, '#plugin-garmin')).toEqual([]);

  const bike = await openGuide(page, 'garmin-edge');
  expect(await readWholeTab(bike)).toBe(4);
  // The wait is set up before the click, or a page that opens quickly could be missed.
  const opening = page.context().waitForEvent('page');
  await bike.getByRole('button', { name: 'Install the Data Field' }).click();
  const storePage = await opening;
  await storePage.getByRole('heading', { name: 'watch-store/apps/data-field' }).waitFor();
  await storePage.close();

  const widgets = await openGuide(page, 'widgets');
  // The order matters: list items are counted after readWholeTab has opened the sections.
  expect([await readWholeTab(widgets), await widgets.locator('li').count()]).toEqual([5, 8]);
  expect([await readWholeTab(widgets, 'Lock screen'), await widgets.locator('li').count()]).toEqual([
    3,
    3 + 6,
  ]);

  const face = await openGuide(page, 'watch-faces');
  expect(await readWholeTab(face)).toBe(2);
  await face.getByRole('button', { name: 'Add Apple Watch Face' }).click();
  await expect.poll(() => readHostCalls(page, 'KovraWatchPlugin.addWatchFace')).toHaveLength(1);
  await close();
});

test('on Android the guide to widgets has its own steps, and asks the host to pin one', async () => {
  const { page, close } = await openApp('/#/widgets', 'phone', (page) => installFakeHost(page, 'android'));
  const widgets = await openGuide(page, 'widgets');
  expect([await readWholeTab(widgets), await widgets.locator('li').count()]).toEqual([4, 5]);
  expect(await findBarriers(page, '#plugin-widgets')).toEqual([]);
  await widgets.getByRole('button', { name: 'Add Kovra widget' }).click();
  // Comparing the whole list also proves that the host was asked just once.
  await expect
    .poll(() => readHostCalls(page, 'KovraServicesPlugin.addWidget'))
    .toEqual([{ widget_type: 'days' }]);
  await close();
});
