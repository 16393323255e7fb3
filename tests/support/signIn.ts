import type { Page } from 'playwright';
import { inject } from 'vitest';

export interface TestUser {
  id: number;
  username: string;
  email: string;
  password: string;
  /** The `token2` of requests that a test sends in this user's name. */
  token: string;
  authHash: string;
  /** What the app keeps under the store key `user`. */
  info: Record<string, unknown>;
}

/** A new user of the sample back end; those of `team.example` belong to its organisations. */
export async function createUser(domain = 'example.com', appUrl = inject('appUrl')): Promise<TestUser> {
  const username = `u${crypto.randomUUID().replaceAll('-', '').slice(0, 14)}`;
  const wish = { username, email: `${username}@${domain}`, password: 'Password1' };
  const answer = await fetch(`${appUrl}/sandbox/account/api/register`, {
    method: 'POST',
    body: JSON.stringify({ ...wish, passwordConfirm: wish.password }),
  });
  if (!answer.ok) throw new Error(`The registration of a test user failed: ${await answer.text()}`);
  const { userInfo, authHash } = (await answer.json()) as {
    userInfo: { token: string; userInfo: { id: number } };
    authHash: string;
  };
  return { ...wish, id: userInfo.userInfo.id, token: userInfo.token, authHash, info: userInfo.userInfo };
}

/**
 * The `prepare` of `openApp` for a device on which the user signed in earlier:
 * `openApp('/', 'phone', signedInAs(await createUser()))`. A sign-out in the test lasts.
 */
export const signedInAs =
  ({ info, token, authHash }: TestUser) =>
  (page: Page): Promise<unknown> =>
    page.addInitScript(
      (settings) => {
        // Embeds in articles have no storage.
        if (self !== top || !location.protocol.startsWith('http')) return;
        if (sessionStorage.getItem('wasSignedIn')) return;
        sessionStorage.setItem('wasSignedIn', 'true');
        for (const [key, value] of Object.entries(settings)) {
          localStorage.setItem(`settings_${key}`, JSON.stringify(value));
        }
      },
      { user: info, userToken: token, authHash, unverifiedEmailBannerDismissedTs: Date.now() },
    );
