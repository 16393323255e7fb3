import { beforeAll, expect, test, vi } from 'vitest';
import * as authParams from '../network/authParams';
import * as http from '../network/http';
import { servers } from '../network/servers';
import { store } from '../settings/store';
import { handleLoginResponse, reloadInfo, type SignInAnswer } from './userSession';

beforeAll(() => {
  localStorage.clear();
  store.set('country', 'gb');
  authParams.init();
  http.init();
});

test('an answer about the session before does not sign out who has just signed in', async () => {
  let answerNow!: () => void;
  const signedIn = new Promise<void>((resolve) => (answerNow = resolve));
  const request = fetch;
  vi.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...order) => {
    const answer = await request(...order);
    await signedIn;
    return answer;
  });
  const confirmation = reloadInfo();

  const username = `user${crypto.randomUUID()}`;
  const [email, password] = [`${username}@example.com`, 'Password1'];
  const data = { username, email, password, passwordConfirm: password };
  const answer = await http.post<SignInAnswer>(`${servers.account}/api/register`, { data });
  expect(await handleLoginResponse(answer, 'email')).toBe(true);
  answerNow();
  expect((await confirmation)?.data.auth).toBe(true);
  expect(store.get('user')).toMatchObject({ username });
});
