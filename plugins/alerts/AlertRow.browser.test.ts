import { authParams, broadcast, http, trans } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { get } from 'svelte/store';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { registerUser, setFaults } from '../../tests/support/sandboxUser';
import {
  ensureUserOrganizations,
  nonEmptyOrganizations,
} from '../shared/dashboards/non-empty-organizations/index';
import AlertRow from './AlertRow.svelte';
import AlertsPane from './AlertsPane.svelte';

test('alerts can be shared as soon as dashboards that could not be read are there', async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('alerts');
  await setFaults({ fault: 500, path: 'groupId=' });
  await registerUser('team.example');
  await ensureUserOrganizations();
  await expect.poll(() => get(nonEmptyOrganizations).status).toBe('error');
  await setFaults();

  const pane = mount(AlertsPane, { target: document.body, props: { pluginRootElement: document.body } });
  onTestFinished(() => unmount(pane));
  await page.getByRole('button', { name: 'More' }).first().click();
  await expect.element(page.getByRole('button', { name: 'Add to dashboard' })).toBeEnabled();
});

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
