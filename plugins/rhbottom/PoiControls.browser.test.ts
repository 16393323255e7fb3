/*
 * Tests the map's point and layer controls in a browser with the real store. The first test needs
 * the login and HTTP set up before mounting, and registers a user whose cloud settings are then
 * merged while the controls are on the page.
 */
import { authParams, cloudSync, http, store } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, test } from 'vitest';
import { registerUser } from '../../tests/support/sandboxUser';
import { page } from 'vitest/browser';
import LayerCheckboxes from './LayerCheckboxes.svelte';
import PoiControls from './PoiControls.svelte';

test('one button stands for a group, and a new computer takes over what the account has pinned', async () => {
  authParams.init();
  http.init();
  const controls = mount(PoiControls, { target: document.body });
  await expect.poll(() => store.get('favPois')).toEqual(['cams', 'cities', 'stations', 'metars', 'empty']);

  await registerUser();
  // Wind and temperature belong to the group whose button is "stations", so three pinned entries
  // come out as two.
  const data = { settings_favPois: ['tide', 'wind', 'temp'], settings_favPois_ts: 1000 };
  await http.post('/users/settings', { data: { version: 4, data, storeTs: 1000 } });
  await cloudSync.loadAndMergeSettingFromCloud();
  await expect.poll(() => store.get('favPois')).toEqual(['tide', 'stations']);
  await unmount(controls);
});

test('whoever switches the lines of a link off and on starts with these lines from then on', async () => {
  // Set without storing, so that the values found at the end can come from nowhere but the clicks.
  store.set('isolinesType', 'gh', { doNotStore: true });
  store.set('isolinesOn', true, { doNotStore: true });
  const checkboxes = mount(LayerCheckboxes, { target: document.body });
  const isolines = page.getByRole('checkbox').first();
  // The lines start switched on, so the first click turns them off and the second on again. Each
  // state is awaited before the next click.
  for (const isOn of [false, true]) {
    (isolines.element() as HTMLElement).click();
    await expect.poll(() => isolines.element().ariaChecked).toBe(String(isOn));
  }
  const saved = (['isolinesOn', 'isolinesType'] as const).map((key) => store.get(key, { forceGet: true }));
  expect(saved).toEqual([true, 'gh']);
  await unmount(checkboxes);
});
