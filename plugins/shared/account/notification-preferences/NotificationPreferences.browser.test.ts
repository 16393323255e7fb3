import { authParams, http, store, trans } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { afterEach, beforeAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { registerUser, setFaults } from '../../../../tests/support/sandboxUser';
import { NotificationPreferences } from './index';

let form: object;

const button = (name: string) => page.getByRole('button', { name, exact: true });

function show() {
  form = mount(NotificationPreferences, { target: document.body });
  flushSync();
}

beforeAll(async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('notifications');
});

afterEach(async () => {
  await unmount(form);
  await setFaults();
  store.remove('user');
  store.remove('notifications');
  localStorage.clear();
});

test("a form that is open on a new phone leaves the account's preferences alone", async () => {
  const own = { sendToMobile: false, frequencyDays: 1, usedTimezoneName: 'Asia/Tokyo' };
  await setFaults({ fault: 500, path: 'users/settings?storeTs' });
  show();
  expect(document.body.textContent.trim()).toBe('');

  await registerUser();
  const data = { settings_notifications: own, settings_notifications_ts: 1000 };
  await http.post('/users/settings', { data: { version: 4, data, storeTs: 1000 } });
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(store.get('notifications')).toBeNull();

  await setFaults();
  await page.getByRole('alert').getByRole('button').click();
  await expect.element(button('Day')).toHaveAttribute('aria-pressed', 'true');
  expect(store.get('notifications')).toEqual(own);

  for (const name of ['6-9', '0-3', '6-9', '2 days']) await button(name).click();
  expect(store.get('notifications')).toEqual({
    ...own,
    frequencyDays: 2,
    preferredNotificationTime: [{ from: 0, to: 3 }],
  });
});

test('a new account gets the defaults, and can ask again for a verification that failed', async () => {
  await registerUser();
  await setFaults({ fault: 500, path: 'email/verification', times: 1 });
  show();
  await expect
    .poll(() => store.get('notifications'))
    .toEqual({ sendToEmail: false, sendToMobile: true, preferredNotificationTime: [], frequencyDays: 3 });

  await page.getByRole('checkbox', { name: 'Send email notifications' }).click();
  await button('Verify email').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('An error occurred');
  await button('Verify email').click();
  await expect.element(page.getByRole('status')).toHaveTextContent('Verification email was sent');
  await expect.element(button('Verify email')).not.toBeInTheDocument();
});
