import { authParams, broadcast, http, trans } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { get } from 'svelte/store';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { registerUser } from '../../tests/support/sandboxUser';
import {
  ensureUserOrganizations,
  nonEmptyOrganizations,
} from '../shared/dashboards/non-empty-organizations/index';
import AlertRow from './AlertRow.svelte';

test('a suspended alert is shared as one that rings: on a dashboard nobody could resume it', async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('alerts');
  await registerUser('team.example');
  await ensureUserOrganizations();
  await expect.poll(() => get(nonEmptyOrganizations).organizations.length).toBeGreaterThan(0);

  const alert = {
    id: 'a',
    type: 'forecast' as const,
    lat: 46,
    lon: 7,
    locationName: 'Thun',
    suspended: true,
  };
  const row = mount(AlertRow, {
    target: document.body,
    props: {
      alert: { ...alert, status: 'suspended' as const, timestamps: [] },
      onOpen() {},
      onToggle() {},
      onDelete() {},
    },
  });
  const opened: unknown[] = [];
  const listener = broadcast.on('rqstOpen', (_ident, params) => opened.push(params));
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByRole('button', { name: 'Add to dashboard' }).click();
  expect(opened).toMatchObject([{ payload: { type: 'alert', title: 'Thun', suspended: false } }]);
  broadcast.off(listener);
  await unmount(row);
});
