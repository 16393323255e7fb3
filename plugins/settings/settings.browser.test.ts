/*
 * Mounts blocks of the settings in a browser page, works them as a user would, and checks what
 * arrives in the store, in localStorage and in the user's account. `show` removes a block after
 * its test, but the store lives on from one test to the next. Where the account matters, a test
 * registers a user, writes settings with chosen times into the account and merges them, as if
 * another device had saved them.
 */
import { authParams, cloudSync, http, store, trans, userFavs } from '@kovraCore';
import { mount, unmount, type Component } from 'svelte';
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { registerUser } from '../../tests/support/sandboxUser';
import ParticleSettings from './ParticleSettings.svelte';
import ForecastPreferences from './sections/ForecastPreferences.svelte';
import StartupLocationSelect from './sections/StartupLocationSelect.svelte';

function show(block: Component) {
  const mounted = mount(block, { target: document.body });
  onTestFinished(() => unmount(mounted));
}

/**
 * Reads the options of all lists on the page, so just one block with a list should be mounted.
 */
const readOptions = () => [...document.querySelectorAll('option')].map(({ text }) => text);

beforeAll(async () => {
  authParams.init();
  http.init();
  await Promise.all([trans.loadLangFile('settings'), trans.loadLangFile('detail')]);
});

test('the look of the wind is tuned from a preset, and "Normal" forgets it', async () => {
  // A width of 1.5 on top of the defaults fits no preset, so no preset button may appear pressed.
  store.set('particles', { ...store.getDefault('particles'), width: 1.5 });
  show(ParticleSettings);
  await expect.element(page.getByLabelText('Size')).toHaveValue('1.5');
  expect(document.querySelector('[aria-pressed="true"]')).toBeNull();

  await page.getByRole('button', { name: 'High' }).click();
  await expect.element(page.getByLabelText('Density')).toHaveValue('-0.9');
  // The field shows `multiplier` with its sign turned: -0.5 here is stored as 0.5. The other
  // values remain those of the preset High.
  await page.getByLabelText('Density').fill('-0.5');
  expect(store.get('particles')).toEqual({
    multiplier: 0.5,
    velocity: 0.9,
    width: 0.5,
    blending: 1.05,
    opacity: 1.5,
  });

  await page.getByRole('button', { name: 'Normal' }).click();
  await expect.element(page.getByLabelText('Density')).not.toBeInTheDocument();
  // "Normal" stores null, not a copy of its values.
  expect(localStorage.getItem('settings_particles')).toBe('null');
});

test("the forecast's model fits its display, and merely looking takes nothing from an account", async () => {
  show(ForecastPreferences);
  await expect.element(page.getByLabelText('Model:')).toBeDisabled();
  expect(store.get('detailDefaultProduct')).toBe('mblue');

  await registerUser();
  // The time 1000 is long past. Had mounting the form written a setting, its newer time would win
  // the merge and iconD2 would be lost.
  const data = { settings_detailDefaultProduct: 'iconD2', settings_detailDefaultProduct_ts: 1000 };
  await http.post('/users/settings', { data: { version: 4, data, storeTs: 1000 } });
  await cloudSync.loadAndMergeSettingFromCloud();
  await expect.element(page.getByLabelText('Model:')).toHaveDisplayValue('ICON-D2*');
  await expect.element(page.getByRole('status')).toHaveTextContent('will instead use mblue AI.');

  await page.getByRole('checkbox', { name: /Always open/ }).click();
  // iconD2 fits the first display and stays. The next two cannot use it, and the store moves to a
  // model that they can.
  for (const [display, product] of [
    ['Meteog.', 'iconD2'],
    ['Wave&Tide', 'ecmwfWaves'],
    ['Pollen&AirQ', 'cams'],
  ] as const) {
    await page.getByLabelText('Display:').selectOptions(display);
    expect([display, store.get('detailDefaultProduct')]).toEqual([display, product]);
  }
});

test('to look at the default forecast leaves that of another device alone, to fix it does not', async () => {
  store.set('detailDefaultEnabled', false);
  await registerUser();
  // Plays the other device: saves a display with its time in the account, merges, and returns what
  // this device then holds.
  const mergeFromElsewhere = async (display: string, time: number) => {
    const data = { settings_detailDefaultDisplay: display, settings_detailDefaultDisplay_ts: time };
    await http.post('/users/settings', { data: { version: 4, data, storeTs: time } });
    await cloudSync.loadAndMergeSettingFromCloud();
    return store.get('detailDefaultDisplay');
  };
  show(ForecastPreferences);
  expect(await mergeFromElsewhere('waves', 1000)).toBe('waves');
  await page.getByRole('checkbox', { name: /Always open/ }).click();
  // 2000 is newer than the first merge but older than the click, which made "waves" this device's
  // own choice.
  expect(await mergeFromElsewhere('wind', 2000)).toBe('waves');
});

test('a favourite place becomes the home; one that is gone changes nothing by itself', async () => {
  await registerUser();
  const place = { title: 'Llanfairpwllgwyngyllgogerychwyrndrobwll', lat: 53.2, lon: -4.2 };
  const id = await userFavs.add({ type: 'fav', ...place });
  // Routes are no start-up places, so the options after the three fixed ones must not include this
  // one.
  await userFavs.add({ type: 'route', title: 'A route', route: 'car/1,1;2,2', lat: 1, lon: 1 });
  store.set('startUp', 'location');
  store.set('homeLocation', { id: 'gone', lat: 1, lon: 1 });
  show(StartupLocationSelect);
  // The label is cut to 25 characters, while the stored home keeps the full title.
  await expect.poll(() => readOptions().slice(3)).toEqual(['Llanfairpwllgwyngyllgoger']);
  const list = page.getByLabelText('Start-up location');
  await expect.element(list).toHaveDisplayValue('Determine by my IP');
  // The list shows the IP choice because no favourite has the id "gone", yet the stored choice
  // must stay until the user picks something.
  expect(store.get('startUp')).toBe('location');

  await list.selectOptions('Llanfairpwllgwyngyllgoger');
  await expect.poll(() => store.get('homeLocation')).toEqual({ id, ...place });
  await cloudSync.storeSettings();

  store.set('mapCoords', { source: 'globe', lat: 10, lon: 20, zoom: 4.4 });
  await list.selectOptions('Use last location');
  await expect.element(page.getByRole('status')).toHaveTextContent(`N10°0'0", E20°0'0" (zoom 4)`);
  expect(store.get('homeLocation')).toBeNull();
  // Another device of the user starts there.
  await cloudSync.storeSettings();
  const { data } = await http.get<{ data: object }>('/users/settings?storeTs=0', { cache: false });
  // The home was cleared on this device, but the account still has the one stored by the earlier
  // sync.
  expect(data.data).toMatchObject({ settings_homeLocation: { id } });
});
