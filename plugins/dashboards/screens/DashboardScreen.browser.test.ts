/*
 * Mounts the dashboard screen with sixty alert items and watches which requests go out while its
 * pane is scrolled from the top to the end.
 */
import { authParams, http, trans } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { ShownDashboard } from '../state/currentDashboard';
import DashboardScreen from './DashboardScreen.svelte';

test('of a long dashboard only the items near the visible part ask for their forecasts', async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('dashboards');
  const items = Array.from({ length: 60 }, (_, order) => {
    const place = { type: 'alert', lat: 10 + order, lon: 7, conditions: [] };
    return { ...place, id: `item-${order}`, dashboardId: 'a', title: `Place ${order}`, order };
  });
  const pane = document.createElement('div');
  pane.className = 'plugin__content';
  // The fixed height makes the pane scroll, so most of the sixty rows start out of sight.
  pane.style.cssText = 'width: 360px; height: 600px; overflow: auto';
  document.body.append(pane);
  // A spy without a replacement lets the requests through and just records them.
  const fetched = vi.spyOn(window, 'fetch');
  const dashboard = { status: 'loaded', items } as unknown as ShownDashboard;
  const screen = mount(DashboardScreen, { target: pane, props: { dashboard, canEdit: false } });
  onTestFinished(async () => {
    fetched.mockRestore();
    await unmount(screen);
    pane.remove();
  });

  const listRequests = () => fetched.mock.calls.map(([url]) => url as string);
  await expect.poll(listRequests).toContainEqual(expect.stringContaining('/item-0/alert/check'));
  expect(pane.querySelectorAll('h3')).toHaveLength(60);
  pane.scrollTop = pane.scrollHeight;
  await expect.poll(listRequests).toContainEqual(expect.stringContaining('/item-59/alert/check'));
  // The first and the last item have asked by now, so a total below 40 shows that many in between
  // were passed over.
  expect(listRequests().length).toBeLessThan(40);
});
