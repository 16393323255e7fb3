/*
 * Tests how a sign-in through a social provider copes with a failing network, a refusal and a user
 * who signs in otherwise meanwhile. setFaults makes the sandbox server misbehave for a path, and
 * calling it without arguments ends that. The helper signIn records when requests go out and which
 * messages are broadcast.
 */
import { authParams, broadcast, http, store, trans } from '@kovraCore';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { registerUser, setFaults } from '../../../tests/support/sandboxUser';
import { postSocialSignIn, socialSignInParams } from './socialProviders';

beforeAll(async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('register');
});

afterEach(async () => {
  vi.useRealTimers();
  await setFaults();
});

/** Runs a sign-in on a clock that moves only while it waits to try again. */
async function signIn() {
  // Date is faked too and starts at 0, so the recorded times are the waits themselves.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: 0 });
  const requestTimes: number[] = [];
  const messages: string[] = [];
  // It is written out anew for each request.
  const result = { toJSON: () => void requestTimes.push(Date.now()) };
  // Moves the clock on in steps of 500 ms until one more request has gone out, then lets it stand
  // while that request runs for real.
  const passTime = async () => {
    const sent = requestTimes.length;
    while (requestTimes.length === sent) await vi.advanceTimersByTimeAsync(500);
  };
  const listener = broadcast.on('showSocialError', (message) => {
    messages.push(message);
    if (message.includes('again, please wait')) void passTime();
  });
  await postSocialSignIn('Google', result, socialSignInParams());
  broadcast.off(listener);
  return { requestTimes, messages };
}

test('a dead network is tried six times, at growing distances', async () => {
  await setFaults({ fault: 'cut off', path: 'auth/google' });
  // The gaps are 2500, 5000, 7500, 10,000 and 12,500 ms, each 2500 longer than the one before.
  expect(await signIn()).toEqual({
    requestTimes: [0, 2500, 7500, 15_000, 25_000, 37_500],
    messages: [
      ...[1, 2, 3, 4, 5].map(
        (count) => `Having troubles with Google login. Trying it again, please wait. (${count}/5)`,
      ),
      'Failed to login with Google. Please try again or use another option.',
    ],
  });
});

test('a refusal with a message is final', async () => {
  expect(await signIn()).toEqual({
    requestTimes: [0],
    messages: ['The provider did not tell your e-mail address.'],
  });
});

test.each([503, 'slow'])(
  'whoever signs in otherwise meanwhile stays, where the first try is %s',
  async (fault) => {
    await setFaults({ fault, path: 'auth/google' });
    const profile = { email: `${crypto.randomUUID()}@example.com` };
    // Not awaited yet: the other user has to register while this sign-in is still busy.
    const signingIn = postSocialSignIn('Google', { result: { profile } }, socialSignInParams());
    await registerUser();
    const user = store.get('user');
    // With the fault lifted a further try could succeed, and even then it must not replace the
    // user.
    await setFaults();
    await signingIn;
    expect(store.get('user')).toEqual(user);
  },
);
