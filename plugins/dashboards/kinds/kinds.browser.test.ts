/*
 * Tests the kinds of dashboard items in a real browser, from plain checks of shapes and texts to
 * mounted rows and forms that talk to a sandbox service. Tests that need an account register a
 * user first, and `setFaults` makes chosen requests fail or lag until it is called without
 * arguments. Mounted components, listeners and the `isOpen` flag outlive a test unless it undoes
 * them, so the tests end by cleaning up.
 */
import {
  authParams,
  broadcast,
  colors,
  device,
  fetch,
  http,
  idbInstances,
  plugins,
  products,
  servers,
  trans,
  utils,
  type NumericGradient,
} from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { fromStore, writable } from 'svelte/store';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { registerUser, setFaults } from '../../../tests/support/sandboxUser';
import * as api from '../../shared/dashboards/dashboard-client/index';
import DashboardForm from '../screens/DashboardForm.svelte';
import ItemEditForm from '../screens/ItemEditForm.svelte';
import { truncateItemTitle, validateItemText } from '../state/itemTexts';
import { alertKind } from './alert/alertKind';
import { describeSource, isValidInterval } from './dynamic-upload/dynamicUpload';
import { applyPalette, colorToOverlay, resetScale, type Palette } from './palette/palette';
import { paletteKind } from './palette/paletteKind';
import { htmlToPlainText, normalizePluginUrl } from './plugin/pluginPackage.svelte';
import { readItem } from './registry';
import { uploadKind } from './upload/uploadKind';

const { gallery } = servers;
const black = [0, 0, 0, 255];
/**
 * `fields` comes last and may replace the title. The cast lets broken items through, which
 * `readItem` has to refuse.
 */
const toItem = (fields: object) =>
  ({ id: 'a', dashboardId: 'b', title: 'A', ...fields }) as api.DashboardItemRecord;

// Messages and button names are compared as text, so the language file has to be there before the
// first test.
beforeAll(async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('dashboards');
});

// "constructor" and "toString" are names that plain objects inherit, so a lookup that doesn't
// stick to own keys would take them for a scale or a kind. A latitude may be text as long as it is
// a number: "46.1" passes, "../users" does not.
test.each<[boolean, object]>([
  [true, { type: 'color_palette', overlay: 'wind', gradient: [[0, black]] }],
  [false, { type: 'color_palette', overlay: 'wind', gradient: [] }],
  [false, { type: 'color_palette', overlay: 'wind', gradient: [['0', black]] }],
  [false, { type: 'color_palette', overlay: 'wind', gradient: [[0, ['"><img>', 0, 0, 255]]] }],
  [false, { type: 'color_palette', overlay: 'wind', gradient: [[0, [256, 0, 0, 255]]] }],
  [false, { type: 'color_palette', overlay: 'constructor', gradient: [[0, black]] }],
  [true, { type: 'view', overlay: 'ofTomorrow', model: 'x', boundaries: { lat: 1, lon: 2, zoom: 3 } }],
  [false, { type: 'view', overlay: 'wind', model: 'ecmwf', boundaries: { lat: 91, lon: 2, zoom: 3 } }],
  [true, { type: 'fav', favType: 'fav', lat: '46.1', lon: 7 }],
  [false, { type: 'fav', favType: 'airport', lat: 46, lon: 7 }],
  [false, { type: 'alert', lat: '../users', lon: 7, conditions: [] }],
  [false, { type: 'toString' }],
])('can be shown: %s, %j', (expected, fields) => {
  expect(readItem(toItem(fields)) !== undefined).toBe(expected);
});

// In the first case the spaces are trimmed, the empty segment between the two slashes is dropped
// and the file name is removed. "plugin.json" right in the gallery leaves no folder, hence
// undefined. The neighbour "-of-another" fails because the prefix that is compared ends in a
// slash.
test.each([
  [` ${gallery}/a//1.0/plugin.min.js `, `${gallery}/a/1.0`],
  [`${gallery}/a/`, `${gallery}/a`],
  [`${gallery}/plugin.json`, undefined],
  [`${gallery}/a?b`, undefined],
  [`${gallery}/a#b`, undefined],
  [`${gallery}/../media/a`, undefined],
  [`${gallery}/..%2fmedia/a`, undefined],
  [`${gallery}-of-another/a`, undefined],
  [`${gallery.replace('//', '//me@')}/a`, undefined],
  ['https://elsewhere.example/a', undefined],
])('the package at "%s" is %s', (text, expected) => {
  expect(normalizePluginUrl(text)).toBe(expected);
});

test('texts keep to their limits', () => {
  const text = (length: number) => ` ${'a'.repeat(length)} `;
  // With its spaces the title has 42 characters, so it passes only if the length is taken after
  // trimming.
  expect(validateItemText(text(40), text(400), 'view')).toBeNull();
  // Both texts are too long here, and the title is the one told of.
  expect(validateItemText(text(41), text(401), 'view')).toBe('Title too long');
  expect(validateItemText(' ', '', 'view')).toBe('Title must not be empty');
  expect(validateItemText('a', text(401), 'view')).toBe('Description too long');
  expect(validateItemText('a', ' ', 'alert')).toBe(trans.t.ALERT_VALIDATION_DESCRIPTION_REQUIRED);
  // The 41 characters are cut to 37, so that the three dots bring them to exactly 40.
  expect([40, 41].map((length) => truncateItemTitle(text(length)))).toEqual([
    'a'.repeat(40),
    `${'a'.repeat(37)}...`,
  ]);
  // The tags are gone and the entity is decoded before the cut: "Sun & moon" ends after five
  // characters.
  expect(htmlToPlainText(' <b>Sun</b> &amp; moon', 5)).toBe('Sun &');
});

test('a dynamic upload is named by its address, and refreshed after whole minutes', () => {
  expect(describeSource('https://a.example/data/track.GPX?v=1')).toEqual({
    host: 'a.example',
    name: 'datatrack',
    type: 'gpx',
  });
  expect(describeSource('https://a.example/feed.json')?.type).toBe('geojson');
  // A bare file name is no web address, so there is nothing to describe.
  expect(describeSource('track.gpx')).toBeUndefined();
  expect([0, -60, 30, 90, NaN, 60, 300].filter(isValidInterval)).toEqual([60, 300]);
});

test('a palette that the account refuses leaves the scale as it was', async () => {
  await registerUser();
  await setFaults({ fault: 500, path: '/data/colors' });
  // `applyPalette` loads and stores before it shows anything, so a refusal ends it before the
  // scale is touched.
  await expect(applyPalette({ overlay: 'levels', gradient: [[0, [1, 2, 3, 255]]] })).rejects.toThrow();
  await setFaults();
  expect(colors.levels.hasCustomColor()).toBe(false);
  // "levels" goes by another name among the overlays, "temp" by its own, and "justGray" has no
  // overlay.
  expect((['levels', 'temp', 'justGray'] as const).map(colorToOverlay)).toEqual([
    'cloudtop',
    'temp',
    undefined,
  ]);
});

// `own` is what the user had before, and `button` is the name that the row of the applied palette
// then gives its button.
test.each<[string, own: NumericGradient | undefined, button: string]>([
  ['their own colors', [[0, [9, 9, 9, 255]]], 'Restore'],
  ['the default', undefined, 'Reset to default'],
])('whoever tries the palettes of others gets %s back', async (_, own, name) => {
  await registerUser();
  await idbInstances.customColorsIdb.loadFromCloud();
  if (own) await colors.levels.setCustomColor(own);
  const createPalette = (red: number): Palette => ({ overlay: 'levels', gradient: [[0, [red, 0, 0, 255]]] });
  const items = [1, 2].map((red) => toItem({ type: 'color_palette', ...createPalette(red) }));
  const rows = items.map((item) =>
    mount(paletteKind.row, { target: document.body, props: { item: readItem(item)!.item, canEdit: false } }),
  );
  const listButtons = () =>
    page
      .getByRole('button', { name: /Apply|Restore|Reset/ })
      .elements()
      .map((button) => button.textContent.trim());
  // Each round clicks the first "Apply" that is left: that of row one, and then, as row one now
  // offers `name`, that of row two. Row one has to turn back by itself. The second `applyPalette`
  // finds an `own` already saved, null where there was none, and keeps it; otherwise the first
  // palette would pass for the user's own.
  for (const shown of [
    [name, 'Apply'],
    ['Apply', name],
  ]) {
    await page.getByRole('button', { name: 'Apply' }).first().click();
    await expect.poll(listButtons).toEqual(shown);
  }
  await page.getByRole('button', { name }).click();
  await expect.poll(listButtons).toEqual(['Apply', 'Apply']);
  expect(colors.levels.getColorGradient()).toEqual(own ?? colors.levels.defaultColorGradient);
  // Loaded again to see what the account holds: the user's gradient without an `own` beside it, or
  // no entry at all.
  await idbInstances.customColorsIdb.loadFromCloud();
  expect(await idbInstances.customColorsIdb.getAll()).toEqual(own ? [{ id: 'levels', gradient: own }] : []);
  await Promise.all(rows.map((row) => unmount(row)));
});

test('colors that another device has changed since are the ones that come back', async () => {
  await registerUser();
  const { customColorsIdb } = idbInstances;
  await customColorsIdb.loadFromCloud();
  // Goes straight to the service, past the local copy, as a change from another device would.
  const changeElsewhere = (gradient: NumericGradient) =>
    http.put(`${customColorsIdb.apiEndpoint}/levels`, { data: { id: 'levels', gradient } });
  const [shared, own, newest] = [1, 2, 3].map((red): NumericGradient => [[0, [red, 0, 0, 255]]]);
  const palette: Palette = { overlay: 'levels', gradient: shared! };
  await changeElsewhere(own!);
  // The local copy knows nothing of `own` yet. Only because `applyPalette` loads from the cloud
  // first is it kept and brought back below.
  await applyPalette(palette);
  await resetScale(palette);
  expect(colors.levels.getColorGradient()).toEqual(own);
  await applyPalette(palette);
  // The saved gradient is now no longer that of the palette, so `resetScale` removes nothing and
  // shows the newest.
  await changeElsewhere(newest!);
  await resetScale(palette);
  expect(colors.levels.getColorGradient()).toEqual(newest);
});

test('of two files that are opened in a row the last one stays, though the first takes longer', async () => {
  const address = `${location.origin}/sandbox/media/live/ferries.geojson`;
  const createFile = (title: string) => ({
    title,
    uploadType: 'geojson',
    createdAt: new Date(),
    contentUrl: encodeURIComponent(`${address}?${title}&uid=${device.getDeviceID()}`),
  });
  // The path includes the title in the query, so only the first file is held up.
  await setFaults({ fault: 'slow', path: 'ferries.geojson?Slow', delayMs: 1000 });
  Object.assign(plugins.dashboards, { isOpen: true });
  const opened: unknown[] = [];
  const listener = broadcast.on('rqstOpen', (_, file) => opened.push((file as { title: string }).title));
  const rows = ['Slow', 'Quick'].map((title) => {
    const item = readItem(toItem({ type: 'upload', ...createFile(title) }))!.item;
    return mount(uploadKind.row, { target: document.body, props: { item, canEdit: false } });
  });
  for (const name of ['Slow', 'Quick']) await page.getByRole('heading', { name }).click();
  // While nothing has opened, the expression is 0 and not true, so the poll goes on until a file
  // has opened and no spinner is left.
  await expect.poll(() => opened.length && !document.querySelector('.spinner')).toBe(true);
  expect(opened).toEqual(['Quick']);
  broadcast.off(listener);
  Object.assign(plugins.dashboards, { isOpen: false });
  await setFaults();
  await Promise.all(rows.map((row) => unmount(row)));
});

test('fresh data change only the fields that the user has left alone', async () => {
  const item = fromStore(writable(toItem({ type: 'view', description: 'Old' })));
  const props = {
    // A getter, so the form reads the store's present item; a plain property would stay with the
    // first one.
    get item() {
      return item.current;
    },
    onClose() {},
  };
  const form = mount(ItemEditForm, { target: document.body, props });
  await page.getByLabelText('Description').fill('Mine');
  // Only the description was typed in, so the new title must come through and the new description
  // must not.
  flushSync(() => (item.current = toItem({ type: 'view', title: 'Theirs', description: 'Theirs too' })));
  await expect.element(page.getByLabelText('Title')).toHaveValue('Theirs');
  await expect.element(page.getByLabelText('Description')).toHaveValue('Mine');
  await unmount(form);
});

test('a save changes only what its user has typed, and that even back after an answer that was lost', async () => {
  await registerUser('team.example');
  const { id } = await api.createDashboard({ groupId: 'guides', title: 'Shared', isPublic: false });
  const item = await api.addDashboardItem(id, { type: 'view', title: 'Old', overlay: 'wind' });
  const form = mount(ItemEditForm, { target: document.body, props: { item, onClose() {} } });
  // Else the failure is told above the page.
  Object.assign(plugins.dashboards, { isOpen: true });
  const save = async (title: string) => {
    await page.getByLabelText('Title').fill(title);
    await page.getByRole('button', { name: 'Save' }).click();
  };
  const theirs = { description: 'Theirs', overlay: 'rain' };
  // Another member changes two other fields after the form has got its item. A save that sent the
  // whole item would undo this.
  await http.patch(`/dashboards/api/v1/dashboards/${id}/items/${item.id}`, { data: theirs });
  const readItems = async () => (await api.fetchDashboard(id, new AbortController().signal)).items;
  // The service stores the change but its answer arrives cut off, so the form reports a failure
  // although the title is already "Mine".
  await setFaults({ fault: 'truncated', path: item.id, times: 1 });
  await save('Mine');
  await expect.element(page.getByText("Couldn't save the item")).toBeVisible();
  expect(await readItems()).toMatchObject([{ title: 'Mine', ...theirs }]);
  // "Old" is also the title of the item that the form was given. A form that compared only with
  // that item would find no change and leave "Mine" in place.
  await save('Old');
  await expect.poll(readItems).toMatchObject([{ title: 'Old', ...theirs }]);
  Object.assign(plugins.dashboards, { isOpen: false });
  await unmount(form);
});

test('whoever renames a dashboard does not publish again what another member has made private', async () => {
  await registerUser('team.example');
  const dashboard = await api.createDashboard({ groupId: 'guides', title: 'Old', isPublic: true });
  const props = { dashboard, onSaved() {}, onCancel() {} };
  const form = mount(DashboardForm, { target: document.body, props });
  // The form still holds the dashboard with `isPublic: true`, so it must send the title alone.
  await api.updateDashboard(dashboard.id, { title: 'Theirs', isPublic: false });
  await page.getByLabelText('Title').fill('Mine');
  await page.getByRole('button', { name: 'Save' }).click();
  const read = async () => (await api.fetchDashboard(dashboard.id, new AbortController().signal)).dashboard;
  await expect.poll(read).toMatchObject({ title: 'Mine', isPublic: false });
  await unmount(form);
});

test("an alert's forecast is called outdated once it is old, not after one renewal that fails", async () => {
  fetch.init(products);
  // `setTimeout` stays real, as a faked one would stand still for whatever waits by it, such as
  // `expect.poll`.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  const { item } = readItem(toItem({ type: 'alert', lat: 46, lon: 7, conditions: [] }))!;
  const row = mount(alertKind.row, { target: document.body, props: { item, canEdit: false } });
  const requests = vi.spyOn(window, 'fetch');
  // Registered at once, so that the clock, the spy and the faults are put back even if an
  // expectation fails halfway.
  onTestFinished(async () => {
    requests.mockRestore();
    await setFaults();
    await unmount(row);
    vi.useRealTimers();
  });
  const failure = page.getByText(trans.t.DASHBOARDS_ALERT_FORECAST_LOAD_ERROR);
  // The first load has to succeed before the faults start, for the row needs a forecast that can
  // grow old.
  await expect.poll(() => document.querySelector('.strip')?.childElementCount).toBeGreaterThan(0);

  await setFaults({ fault: 503, path: '/forecast/' });
  requests.mockClear();
  // Eleven minutes on, the forecast is old enough for the resume to ask for a new one, and that
  // request fails.
  vi.setSystemTime(Date.now() + 11 * utils.tsMinute);
  broadcast.emit('onResume');
  const countRequests = () =>
    requests.mock.calls.filter(([url]) => String(url).includes('/forecast/')).length;
  await expect.poll(countRequests).toBe(1);
  await Promise.allSettled(requests.mock.results.map(({ value }) => value));
  // The next one tells that the first has ended.
  await expect
    .poll(() => {
      // Moves the faked clock on by a tenth of a minute per try, until the next renewal is sent.
      vi.advanceTimersByTime(utils.tsMinute / 10);
      return countRequests();
    })
    .toBe(2);
  // One renewal has failed by now, but the forecast at hand is not yet old enough for the message.
  expect(failure.elements()).toEqual([]);
  // Ten more minutes bring its age beyond twenty, and now the message must appear.
  vi.advanceTimersByTime(10 * utils.tsMinute);
  await expect.element(failure).toBeVisible();
});
