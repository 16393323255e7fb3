import { authParams, http, trans } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import AlertGroupList from './AlertGroupList.svelte';
import { groupAlerts } from './alertGroups';

test('of hundreds of alerts only those near the visible part ask for forecasts and times', async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('alerts');
  const alerts = Array.from({ length: 60 }, (_, index) => {
    const id = `alert-${index}`;
    const place = { lat: 10 + index, lon: 7 };
    return { id, type: 'forecast' as const, ...place, priority: 100 - index, description: 'Warm' };
  });
  const pane = document.createElement('div');
  pane.className = 'plugin__content';
  pane.style.cssText = 'width: 360px; height: 600px; overflow: auto';
  document.body.append(pane);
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
  pane.scrollTop = pane.scrollHeight;
  await expect.poll(listRequests).toContainEqual(expect.stringContaining('/alert-59/timestamps'));
  expect(listRequests().length).toBeLessThan(40);
});
