/*
 * Tests registration and login from the field rules up to mounted forms, with requests that reach
 * an account server. Accounts are made on the spot under random names, so runs don't collide.
 * Whether something was sent is read from the browser's resource timings, which pile up over the
 * page's life; a test that counts them clears them first. Error texts are compared in English, so
 * the language file has to be loaded before.
 */
import { authParams, http, store, trans, user } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { get } from 'svelte/store';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import BotCheck from './BotCheck.svelte';
import { register } from './accountRequests';
import { createUsernameCheck } from './createUsernameCheck';
import LoginForm from './LoginForm.svelte';
import { emailValidator, passwordValidator, usernameValidator } from './form/validators';
import RegistrationForm from './RegistrationForm.svelte';

/**
 * Nine characters, well within the limits of 2 and 16.
 */
const makeName = () => `u${crypto.randomUUID().slice(0, 8)}`;
const countRequests = (path: string) =>
  performance.getEntriesByType('resource').filter(({ name }) => name.includes(path)).length;

/**
 * Registering also signs the new user in, so a test that needs a signed-out start has to remove
 * the user from the store afterwards.
 */
async function registerSomebody() {
  const [username, password] = [makeName(), 'Password1'];
  const account = { email: `${username}@example.com`, username, password, passwordConfirm: password };
  await register({ ...account, cfToken: undefined, marketingConsent: false });
  return account;
}

beforeAll(async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('register');
});

// Brings back the real clock even if a test failed half-way, and signs out whoever the test signed
// in.
afterEach(() => {
  vi.useRealTimers();
  store.remove('user');
});

const rules = { email: emailValidator, password: passwordValidator, username: usernameValidator };

// Several values sit right at a limit: 'Abcdef1' has seven characters where eight are needed, and
// 17 letters are one more than a username may have.
test.each<[keyof typeof rules, string, string | null]>([
  ['email', 'anna@example.com ', null],
  ['email', 'Anna@Example.Com', null],
  ['email', 'анна@пошта.укр', null],
  ['email', 'anna@example.c', "This doesn't look like an email address"],
  ['email', '@example.com', "This doesn't look like an email address"],
  ['password', '', "Password can't be empty"],
  ['password', 'Abcdef1', 'Password is too short'],
  ['password', 'Abcdefgh', 'Password is missing a digit (0-9)'],
  ['password', 'abcdefg1', 'Password is missing an uppercase letter (A-Z)'],
  ['password', 'ABCDEFG1', 'Password is missing a lowercase letter (a-z)'],
  ['password', 'Äbcdefg1', null],
  ['username', 'a', 'Username is too short'],
  ['username', 'a'.repeat(17), 'Username is too long'],
  ['username', ' anna', 'Username contains bad characters'],
  ['username', 'anna😀', 'Username contains bad characters'],
  ['username', 'an,na', 'Username contains bad characters'],
  ['username', "Zoë O'Neil-[山田]+", null],
])('the %s "%s": %s', (rule, value, message) => {
  expect(rules[rule](value)).toBe(message);
});

test('a name is checked once, 750 ms after its last change, and an answer counts only for that name', async () => {
  const { username } = await registerSomebody();
  const { usernameVerdict, checkUsernameTaken } = createUsernameCheck();
  // Types names on a fake clock with exact pauses. The real clock returns before anything is
  // awaited, because polling and the request need it.
  const type = (...steps: [name: string, pauseMs: number][]) => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    for (const [name, pauseMs] of steps) {
      checkUsernameTaken(name);
      vi.advanceTimersByTime(pauseMs);
    }
    vi.useRealTimers();
  };

  performance.clearResourceTimings();
  // 'a' is too short to be sent however long the pause; 'an' and 'ann' are replaced 1 ms before
  // their 750 ms are up. Only the last name is sent, hence one request.
  type(['a', 5000], ['an', 749], ['ann', 749], [username, 750]);
  await expect.poll(() => get(usernameVerdict)).toBe('This username is already taken');
  await expect.poll(() => countRequests('username-taken')).toBe(1);

  // The first name is sent, then the field changes at once, so its answer comes for a former name.
  // The timer of the second name stays behind on the fake clock and doesn't fire.
  type([username, 750], [`${username}x`, 0]);
  // A marker that the check itself would not set: if the outdated answer were taken over, as a
  // text or as null, it would be gone.
  usernameVerdict.set('Not answered yet');
  await expect.poll(() => countRequests('username-taken')).toBe(2);
  // By its answer, that for the former name has been read, too.
  await registerSomebody();
  expect(get(usernameVerdict)).toBe('Not answered yet');
});

test('in Korea nothing is sent without both consents, nor with a confirmation of the former password', async () => {
  store.set('country', 'kr');
  // The count at the end covers the whole test, so requests of earlier tests must not be in it.
  performance.clearResourceTimings();
  const form = mount(RegistrationForm, { target: document.body });
  const username = makeName();
  const password = page.getByLabelText('Password', { exact: true });
  const confirmation = page.getByLabelText('Confirm Password');
  await page.getByLabelText('Email Address').fill(`${username}@example.com `);
  await page.getByLabelText('Username').fill(username);
  await password.fill('Password1');
  await confirmation.fill('Password1');
  await page.getByRole('checkbox', { name: /14 years/ }).click();
  // Only one of the two consents is given; Enter must not get round the disabled button.
  await userEvent.type(confirmation, '{Enter}');
  await expect.element(page.getByRole('button', { name: 'Register' })).toBeDisabled();

  // Changes the password after it was confirmed: the confirmation has to turn wrong although
  // nobody touched it.
  await password.fill('Password2');
  await expect.element(confirmation).toHaveAccessibleDescription("Password and confirmation don't match");
  await page.getByRole('checkbox', { name: /Consent for/ }).click();
  await page.getByRole('button', { name: 'Register' }).click();
  // The refused attempt puts the focus on the field at fault, and the Enter below relies on the
  // focus being there.
  await expect.element(confirmation).toHaveFocus();

  await confirmation.fill('Password2');
  await userEvent.keyboard('{Enter}');
  // The address was typed with a blank at its end and comes back without it.
  await expect.poll(user.getEmail).toBe(`${username}@example.com`);
  // One request in all proves that neither Enter without consent nor the click with the wrong
  // confirmation sent anything.
  await expect.poll(() => countRequests('api/register')).toBe(1);
  await unmount(form);
});

test('a password manager that fills in the fields without an event signs the user in', async () => {
  const { email, password } = await registerSomebody();
  store.remove('user');
  const form = mount(LoginForm, { target: document.body });
  // Setting value from a script fires no input event, so the form learns of it only if it reads
  // the fields itself on submit.
  for (const [label, value] of [
    ['Email Address', email],
    ['Password', password],
  ] as const)
    (page.getByLabelText(label, { exact: true }).element() as HTMLInputElement).value = value;
  await page.getByRole('button', { name: 'Login' }).click();
  await expect.poll(user.getEmail).toBe(email);
  await unmount(form);
});

test('the bot check loads its service, hands on the token and takes its widget away', async () => {
  // A tiny service that answers at once: render calls back with a token made from the site key and
  // returns a widget, and remove notes which widget it was given.
  const service = `globalThis.sampleCheck = {
    render(box, { sitekey, callback }) { callback('token for ' + sitekey); return 'widget'; },
    remove(widget) { this.removed = widget; },
  };`;
  // A blob address lets the component load the script as it would any other, without a server.
  const script = URL.createObjectURL(new Blob([service], { type: 'text/javascript' }));
  const onToken = vi.fn();
  const props = { script, globalName: 'sampleCheck', siteKey: 'site', onToken };
  const check = mount(BotCheck, { target: document.body, props });
  await expect.poll(() => onToken.mock.calls).toEqual([['token for site']]);
  await unmount(check);
  expect(Reflect.get(globalThis, 'sampleCheck')).toMatchObject({ removed: 'widget' });
});
