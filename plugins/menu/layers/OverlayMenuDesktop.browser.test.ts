import { authParams, cloudSync, http, store } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, test } from 'vitest';
import { registerUser } from '../../../tests/support/sandboxUser';
import { topOverlays } from '../../shared/map/overlay-list/index';
import OverlayMenuDesktop from './OverlayMenuDesktop.svelte';

test('layers to arrange are there from the start, and give way to those of an account', async () => {
  authParams.init();
  http.init();
  const menu = mount(OverlayMenuDesktop, { target: document.body });
  await expect.poll(() => store.get('favOverlaysDesktop')).toEqual(topOverlays);

  await registerUser();
  const data = { settings_favOverlaysDesktop: ['waves', 'wind'], settings_favOverlaysDesktop_ts: 1000 };
  await http.post('/users/settings', { data: { version: 4, data, storeTs: 1000 } });
  await cloudSync.loadAndMergeSettingFromCloud();
  expect(store.get('favOverlaysDesktop')).toEqual(['waves', 'wind']);

  store.set('favOverlaysDesktop', []);
  await expect.poll(() => store.get('favOverlaysDesktop')).toEqual(topOverlays);
  await unmount(menu);
});
