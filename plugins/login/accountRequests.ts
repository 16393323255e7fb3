import { device, errors, http, pluginsCtrl, rootScope, servers, store, trans, user } from '@kovraCore';
import * as v from 'valibot';
import { forgetCredentials, keepCredentialsForSaving } from '../shared/account/profile-utils/index';

export interface Registration {
  email: string;
  username: string;
  password: string;
  passwordConfirm: string;
  cfToken: string | undefined;
  marketingConsent: boolean;
}

const signedIn = v.looseObject({
  userInfo: v.looseObject({
    auth: v.literal(true),
    token: v.optional(v.string()),
    userInfo: v.looseObject({ id: v.number() }),
  }),
  authHash: v.optional(v.string()),
});

const refusal = v.object({ message: v.pipe(v.string(), v.nonEmpty()) });

/** What the account server has to tell the user. Throws for a body that is no JSON. */
export function readServerMessage(error: unknown): string | undefined {
  const text = error instanceof errors.HttpError && error.responseText;
  const body: unknown = text ? JSON.parse(text) : undefined;
  return v.is(refusal, body) ? body.message : undefined;
}

/** Yields what tells whether somebody else has signed in since, whose place a sign-in that is late must not take. */
export function noteUser(): () => boolean {
  const userId = user.getUserId();
  return () => user.isLoggedIn() && user.getUserId() !== userId;
}

/** Hands a successful request's answer to the core; yields whether the user is signed in by it. */
export async function completeSignIn(
  answer: http.HttpAnswer,
  method: string,
  hasGoneOn: () => boolean,
): Promise<boolean> {
  const data = (v.is(signedIn, answer.data) ? answer.data : {}) as user.SignInAnswer;
  return user.handleLoginResponse({ ...answer, data }, method, hasGoneOn);
}

function explainFailure(action: string, error: unknown, password: string): string {
  const { status = 0, responseText = '' } = error instanceof errors.HttpError ? error : {};
  if (status < 400 || status > 499) {
    // A server's error page may quote the request.
    const response = responseText
      .replaceAll(JSON.stringify(password).slice(1, -1), '***')
      .replaceAll(password, '***');
    errors.logError('login', `${action} failed, response="${response}", status=${status}`);
  }
  try {
    return readServerMessage(error) ?? trans.t.GENERAL_ERROR;
  } catch {
    errors.logError('login', 'Failed to get error message from server:');
    return trans.t.GENERAL_ERROR;
  }
}

/** Rejects with an error whose message is for the user and may hold a server's markup. */
async function enter(
  action: 'login' | 'register',
  data: { email: string; password: string } & Record<string, unknown>,
): Promise<void> {
  const { email, password } = data;
  const hasGoneOn = pluginsCtrl.noteScreens();
  const isOvertaken = noteUser();
  const answer = await http.post(`${servers.account}/api/${action}`, { data }).catch((error: unknown) => {
    throw new Error(explainFailure(action, error, password));
  });
  if (isOvertaken()) return;
  keepCredentialsForSaving({ username: email, password });
  if (!(await completeSignIn(answer, 'email', hasGoneOn).finally(forgetCredentials)))
    throw new Error(trans.t.GENERAL_ERROR);
}

const { platform, target, version } = rootScope;

// Keyboards put a blank behind an address that they complete.
export const signIn = (email: string, password: string) =>
  enter('login', { deviceId: device.getDeviceID(), target, platform, email: email.trim(), password });

export const register = (registration: Registration) =>
  enter('register', {
    deviceId: device.getDeviceID(),
    ua: navigator.userAgent,
    target,
    ver: version,
    platform,
    lang: store.get('usedLang'),
    purpose: 'client3',
    ...registration,
    email: registration.email.trim(),
  });
