/*
 * Mounts the alert components in a real browser and checks both what the page shows and what it
 * sends. Every test initialises the parameters, the HTTP client and the alert texts before it
 * registers a user, because the components rely on all of them once mounted. Document body and
 * window are shared between the tests, so each one unmounts its component, and a replaced fetch is
 * put back.
 */
import { authParams, broadcast, http, trans } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { get } from 'svelte/store';
import { expect, onTestFinished, test, vi } from 'vitest';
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
  // The fault has to stand before the user is registered, so that the first read of the
  // organizations is sure to meet it. It is lifted only after the store has reached its error
  // state; the pane then has to recover from that state by itself.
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

test('a change of an alert shows from the tap on, and is sent once', async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('alerts');
  await registerUser('team.example');
  const pane = mount(AlertsPane, { target: document.body, props: { pluginRootElement: document.body } });
  onTestFinished(() => unmount(pane));

  // The spy replaces window.fetch, so the real function is kept here first. Calling window.fetch
  // inside the mock would end in the mock again.
  const send = window.fetch;
  let goOn = () => {};
  const isHeld = new Promise<void>((done) => (goOn = done));
  let writes = 0;
  const sent = vi.spyOn(window, 'fetch').mockImplementation(async (...request) => {
    // Only writes are counted and held back. Reads go straight through, otherwise the list would
    // wait for its rows.
    if (request[1]?.method === 'PUT') {
      writes++;
      await isHeld;
    }
    return send(...request);
  });
  onTestFinished(() => sent.mockRestore());
  // Looks the row up anew at each call, since an element kept from before a change may no longer
  // be the one on the page.
  const findRow = () =>
    [...document.querySelectorAll<HTMLElement>('li[data-status]')].find(({ textContent }) =>
      textContent.includes('Foehn storm'),
    );
  const findBell = () => findRow()!.querySelector<HTMLElement>('.status')!;
  await expect.poll(findRow).toBeDefined();
  findBell().click();
  await expect.poll(() => findBell().ariaBusy).toBe('true');
  // The busy bell proves that the first write is under way, so this second tap falls into the
  // wait. A count of one at the end shows that it sent nothing.
  findBell().click();
  goOn();
  await expect.poll(() => findRow()!.dataset.status).toBe('suspended');
  expect(writes).toBe(1);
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
  // The row was given a suspended alert, yet the payload has to say false.
  expect(opened).toMatchObject([{ payload: { type: 'alert', title: 'Thun', suspended: false } }]);
  broadcast.off(listener);
  await unmount(row);
});
