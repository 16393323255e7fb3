import { authParams, http } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import AlertGroupList from './AlertGroupList.svelte';
import { groupAlerts } from './alertGroups';

test('of hundreds of alerts only those near the visible part ask for forecasts and times', async () => {
  authParams.init();
  http.init();
  const alerts = Array.from({ length: 60 }, (_, index) => {
    const id = `alert-${index}`;
    return { id, type: 'forecast' as const, lat: 10 + index, lon: 7, priority: 100 - index };
  });
  const pane = document.createElement('div');
  pane.className = 'plugin__content';
  pane.style.cssText = 'width: 360px; height: 600px; overflow: auto';
  document.body.append(pane);
  const fetched = vi.spyOn(window, 'fetch');
  const list = mount(AlertGroupList, { target: pane, props: { groups: groupAlerts(alerts) } });
  onTestFinished(async () => {
    fetched.mockRestore();
    await unmount(list);
    pane.remove();
  });

  const listRequests = () => fetched.mock.calls.map(([url]) => url as string);
  await expect.poll(listRequests).toContainEqual(expect.stringContaining('/alert-0/timestamps'));
  pane.scrollTop = pane.scrollHeight;
  await expect.poll(listRequests).toContainEqual(expect.stringContaining('/alert-59/timestamps'));
  expect(listRequests().length).toBeLessThan(40);
});
