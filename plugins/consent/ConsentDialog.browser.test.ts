/*
 * Presses buttons of the consent dialog and checks what the store then holds: the answer on
 * analytics and the mark of a first refusal. The store outlives each dialog, so a second one in
 * the same test goes on from the first one's answer, and the hook clears user and answers before
 * every test.
 */
import { authParams, http, store, trans, userConsent } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { registerUser } from '../../tests/support/sandboxUser';
import ConsentDialog from './ConsentDialog.svelte';

/** Opens the dialog and presses these buttons; yields those that are there afterwards. */
function answer(...labels: string[]) {
  const target = document.createElement('div');
  const dialog = mount(ConsentDialog, { target });
  onTestFinished(() => unmount(dialog));
  const getButtons = () => [...target.querySelectorAll('button')];
  for (const label of labels) {
    // A press may change the buttons, so the dialog is brought up to date before the next label is
    // sought. A label that is not there makes the test throw.
    flushSync();
    document.body.append(target);
    getButtons()
      .find(({ textContent }) => textContent.trim() === label)!
      .click();
  }
  flushSync();
  return getButtons().map(({ textContent }) => textContent.trim());
}

const readState = () => [store.get('consent')?.analytics, store.get('consentStep1Rejected')];

beforeAll(async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('consent');
});

beforeEach(() => {
  for (const key of ['user', 'consent', 'consentStep1Rejected'] as const) store.remove(key);
});

test('a refusal ends an earlier acceptance at once, signed in or not', () => {
  userConsent.setExplicitConsent(true);
  expect(answer('Change settings', 'Reject')).toContain('Login');
  expect(readState()).toEqual([false, false]);
});

test('a first refusal is remembered until an acceptance settles it', () => {
  answer('Reject');
  // With no earlier consent to change, a refusal sets only the mark and leaves analytics
  // undecided.
  expect(readState()).toEqual([undefined, true]);
  expect(answer()).toContain('Login');
  answer('Allow anonymous analytics');
  expect(readState()).toEqual([true, false]);
});

test('or until a later sign-in does', async () => {
  answer('Reject', 'Login');
  store.remove('user');
  expect(readState()).toEqual([undefined, true]);
  await registerUser();
  // Signing in turns the mark into a stored refusal. This is polled because it may follow the
  // registration with a delay.
  await expect.poll(readState).toEqual([false, false]);
});
