import { authParams, broadcast, http, store } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { get } from 'svelte/store';
import { expect, test, vi } from 'vitest';
import { registerUser } from '../../../../tests/support/sandboxUser';
import { ensureOrganizationDashboards, nonEmptyOrganizations } from '../non-empty-organizations/index';
import { OrganizationAvatar } from '../organization-avatar/index';
import { OrgLogo } from './index';

const findButton = () => document.querySelector('button');

test('the logo follows the organisations that have dashboards and opens the last dashboard', async () => {
  authParams.init();
  http.init();
  store.set('lastActiveOrganization', { id: 'left-long-ago', name: 'Former' });
  const opened: unknown[] = [];
  const listener = broadcast.on('rqstOpen', (ident, params) => opened.push([ident, params]));
  const logo = mount(OrgLogo, { target: document.body });
  expect(findButton()).toBeNull();

  await registerUser('team.example');
  await vi.waitUntil(() => findButton()?.title === 'Mountain Guides');
  expect(store.get('lastActiveOrganization')?.id).toBe('mountain-guides');
  store.set('lastActiveOrganization', { id: 'sailing-school', name: 'An old name' });
  await vi.waitUntil(() => findButton()?.title === 'Sailing School');
  expect(findButton()!.textContent.trim()).toBe('S');

  findButton()!.click();
  store.set('lastOpenedDashboardId', 'of-another');
  findButton()!.click();
  expect(opened).toEqual([
    ['dashboards', { dashboardId: 'regatta' }],
    ['dashboards', { dashboardId: 'of-another' }],
  ]);

  store.remove('user');
  await vi.waitUntil(() => !findButton());

  // The next user's account brings their own choice.
  store.set('lastActiveOrganization', { id: 'sailing-school', name: 'Sailing School' });
  const changes: unknown[] = [];
  const choiceListener = store.on('lastActiveOrganization', (choice) => changes.push(choice));
  await registerUser('team.example');
  await vi.waitUntil(findButton);
  await ensureOrganizationDashboards();
  await vi.waitUntil(() => get(nonEmptyOrganizations).status === 'loaded');
  expect(changes).toEqual([]);
  store.off(choiceListener);
  void unmount(logo);
  broadcast.off(listener);
});

test.each([
  ['guides', 'G'],
  ['🏔 Guides', '🏔'],
])('without a logo "%s" shows as "%s"', async (name, sign) => {
  const target = document.createElement('div');
  const avatar = mount(OrganizationAvatar, { target, props: { organization: { name } } });
  expect(target.textContent.trim()).toBe(sign);
  await unmount(avatar);
});
