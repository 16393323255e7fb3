/*
 * Mounts the list of alerts in a browser and checks which requests it makes and how its places are
 * reordered. Groups come from `groupAlerts`, and results are read from the page, the recorded
 * requests or the account. Much of this happens after the call that causes it, so the tests poll
 * for it. Each test registers its unmounting with `onTestFinished`, which also runs after a failed
 * expectation.
 */
import { authParams, broadcast, http, trans, userAlerts } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { fromStore, writable } from 'svelte/store';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { registerUser, setFaults } from '../../tests/support/sandboxUser';
import type { AlertRecord } from '../shared/alerts/alert-record/index';
import AlertGroupList from './AlertGroupList.svelte';
import { groupAlerts } from './alertGroups';

test('of hundreds of alerts only those near the visible part ask for forecasts and times', async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('alerts');
  const alerts = Array.from({ length: 60 }, (_, index) => {
    const id = `alert-${index}`;
    const place = { lat: 10 + index, lon: 7 };
    // Falling priorities from 100 to 41 fix the order: `alert-0` is expected at the top and
    // `alert-59` at the end.
    return { id, type: 'forecast' as const, ...place, priority: 100 - index, description: 'Warm' };
  });
  const pane = document.createElement('div');
  pane.className = 'plugin__content';
  pane.style.cssText = 'width: 360px; height: 600px; overflow: auto';
  document.body.append(pane);
  // Makes a new response for each request, because the body of a response can be read only once.
  const answer = async () => Response.json({ timestamps: [1] });
  const fetched = vi.spyOn(window, 'fetch').mockImplementation(answer);
  const list = mount(AlertGroupList, { target: pane, props: { groups: groupAlerts(alerts) } });
  onTestFinished(async () => {
    fetched.mockRestore();
    await unmount(list);
    pane.remove();
  });

  await expect.poll(() => pane.textContent).toContain('Warm');
  const listRequests = () => fetched.mock.calls.map(([url]) => url as string);
  await expect.poll(listRequests).toContainEqual(expect.stringContaining('/alert-0/timestamps'));
  // Jumps to the end in one step, so the alerts in the middle are passed over rather than scrolled
  // through.
  pane.scrollTop = pane.scrollHeight;
  await expect.poll(listRequests).toContainEqual(expect.stringContaining('/alert-59/timestamps'));
  // Both ends have asked by now. One request for each of the 60 alerts would already break this
  // limit.
  expect(listRequests().length).toBeLessThan(40);
});

test('times that could not be had are asked for again when the user comes back', async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('alerts');
  await registerUser('team.example');
  const groups = groupAlerts((await userAlerts.getAlerts()) as AlertRecord[]);
  // Set after the alerts are read, and for the times alone, so the list itself is complete.
  await setFaults({ fault: 500, path: '/timestamps' });
  const list = mount(AlertGroupList, { target: document.body, props: { groups } });
  onTestFinished(() => unmount(list));
  const listStatuses = () =>
    Array.from(document.querySelectorAll<HTMLElement>('[data-status]'), ({ dataset }) => dataset.status);
  // Waits until the failure shows before the fault is lifted; otherwise the first request might
  // succeed and nothing would be asked for again.
  await expect.poll(listStatuses).toContain('unknown');
  await setFaults();
  broadcast.emit('onResume');
  await expect.poll(listStatuses).toContain('triggered');
});

test('a place can be moved on while its last move is still on its way to the account', async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('alerts');
  await registerUser('team.example');
  const readGroups = async () => groupAlerts((await userAlerts.getAlerts()) as AlertRecord[]);
  const groups = await readGroups();
  const names = groups.map(({ locationName }) => locationName);
  const list = mount(AlertGroupList, { target: document.body, props: { groups } });
  onTestFinished(() => unmount(list));

  const listPlaces = () => [...document.querySelectorAll('article h2')].map(({ textContent }) => textContent);
  document.querySelector<HTMLElement>('li:last-child .handle')!.focus();
  // Both keys are pressed in one go, so that the second move can begin before the first is stored.
  await userEvent.keyboard('{ArrowUp}{ArrowUp}');
  // Two steps up take the last of three places to the top: A, B, C becomes C, A, B.
  const moved = [names.at(-1), ...names.slice(0, -1)];
  expect(listPlaces()).toEqual(moved);
  // The places may also stand in this order while the first move is being written. What still waited for the account at the
  // end would be refused, which signs the next test's user out.
  const readPriorities = async () =>
    (await readGroups()).map(({ locationName, priority }) => [locationName, priority]);
  await expect.poll(readPriorities).toEqual(moved.map((name, index) => [name, [30_000, 20_000, 0][index]]));
});

test('the place that is dragged is the one that moves, whatever arrives meanwhile', async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('alerts');
  await registerUser('team.example');
  const alerts = (await userAlerts.getAlerts()) as AlertRecord[];
  const groups = writable(groupAlerts(alerts));
  const current = fromStore(groups);
  // The getter reads the store through `fromStore`, so the mounted list receives new groups
  // without being mounted again.
  const props = {
    get groups() {
      return current.current;
    },
  };
  const list = mount(AlertGroupList, { target: document.body, props });
  onTestFinished(() => unmount(list));
  const listPlaces = () => [...document.querySelectorAll('article h2')].map(({ textContent }) => textContent);
  await expect.poll(() => listPlaces().length).toBeGreaterThan(2);
  const names = listPlaces();

  const handle = document.querySelector('li:last-child .handle')!;
  const touch = (type: string) => {
    // Measured anew for each event: once the new place has pushed the first one down, the pointer
    // is let go at its new height.
    const { top } = [...document.querySelectorAll('article h2')]
      .find(({ textContent }) => textContent === names[0])!
      .getBoundingClientRect();
    const event = { pointerType: 'touch', buttons: 1, clientY: top, bubbles: true };
    handle.dispatchEvent(new PointerEvent(type, event));
  };
  touch('pointermove');
  // The huge priority puts the new place above all others in the middle of the drag.
  const arrived = { ...alerts[0]!, id: 'new', lat: 1, lon: 1, locationName: 'Arrived', priority: 1e9 };
  groups.set(groupAlerts([...alerts, arrived]));
  // Brings the new groups into the page at once, before `pointerup` measures it.
  flushSync();
  touch('pointerup');
  // The dragged place lands before the one it was held over, below the new arrival, and the rest
  // keep their order.
  await expect.poll(listPlaces).toEqual(['Arrived', names.at(-1), ...names.slice(0, -1)]);
});
