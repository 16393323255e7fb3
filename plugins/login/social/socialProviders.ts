import {
  broadcast,
  device,
  errors,
  http,
  pluginsCtrl,
  rootScope,
  servers,
  signInSettings,
  store,
  trans,
  utils,
} from '@kovraCore';
import { completeSignIn, noteUser, readServerMessage } from '../accountRequests';

export type Provider = 'Apple' | 'Google' | 'Facebook';

type SignInParams = ReturnType<typeof socialSignInParams>;

interface ApplePlugin {
  authorize: (options: Record<string, string>) => Promise<unknown>;
}

interface SocialLoginPlugin {
  initialize: (options: object) => Promise<unknown>;
  login: (options: { provider: string; options: object }) => Promise<unknown>;
}

const mostRetries = 5;
const retryStepMs = 2500;
const nonceLength = 16;
const nonceAlphabet = '0123456789ABCDEFGHIJKLMNOPQRSTUVXYZabcdefghijklmnopqrstuvwxyz-._';

const { platform } = rootScope;
const { appleServiceId, googleClientIds, facebook } = signInSettings;
const googleClientId = platform === 'android' ? googleClientIds.android : googleClientIds.ios;

/** Whether this build is registered with the provider. */
export const isRegisteredWith: Record<Provider, boolean> = {
  Apple: Boolean(appleServiceId),
  Google: Boolean(googleClientId),
  Facebook: Boolean(facebook.appId && facebook.clientToken),
};

export const socialSignInParams = () => ({
  purpose: 'client-login',
  deviceId: device.getDeviceID(),
  clientLang: store.get('usedLang'),
  targetMobile: true,
  platform,
  redirectUrl: encodeURI(location.href),
});

/** The account server's own page, for phones that lack the services of the native sign-in. */
export function getWebSignInAddress(): string {
  const params = { ...socialSignInParams(), redirectUrl: encodeURIComponent(location.href) };
  return `${servers.account}/auth/huawei?${utils.qs(params)}`;
}

export function makeNonce(): string {
  let nonce = '';
  while (nonce.length < nonceLength) {
    for (const byte of crypto.getRandomValues(new Uint8Array(nonceLength)))
      nonce += nonceAlphabet[byte] ?? '';
  }
  return nonce.slice(0, nonceLength);
}

const show = (message: string) => broadcast.emit('showSocialError', message);
const nameProvider = (text: string, provider: Provider) => text.replaceAll('[provider]', provider);

function fail(provider: Provider, logText: string, error?: unknown): void {
  show(nameProvider(trans.t.FAILED_TO_LOGIN_WITH, provider));
  errors.logError(provider.toLowerCase(), logText, error);
}

function findServerMessage(error: unknown): string | undefined {
  try {
    return readServerMessage(error);
  } catch {
    return undefined;
  }
}

/** Goes on after the popup has closed: the provider's part is done, and would have to be repeated. */
export async function postSocialSignIn(
  provider: Provider,
  user: unknown,
  state: SignInParams,
  nonce?: string,
): Promise<void> {
  const address = `${servers.account}/auth/${provider.toLowerCase()}/app`;
  const hasGoneOn = pluginsCtrl.noteScreens();
  const isOvertaken = noteUser();
  for (let attempt = 1; !isOvertaken(); attempt++) {
    try {
      const answer = await http.post(address, { data: { user, state, nonce } });
      if (isOvertaken()) return;
      if (!(await completeSignIn(answer, provider, hasGoneOn)))
        show(nameProvider(trans.t.FAILED_TO_LOGIN_WITH, provider));
      return;
    } catch (error) {
      const message = findServerMessage(error);
      if (message) return show(message);
      if (attempt > mostRetries) return fail(provider, 'failed to call account', error);
    }
    show(`${nameProvider(trans.t.LOGIN_TROUBLES, provider)} (${attempt}/${mostRetries})`);
    await utils.wait(attempt * retryStepMs);
  }
}

// In all three, an empty result of the host means that the user has cancelled.
export async function appleSignIn(params: SignInParams): Promise<void> {
  const plugin = utils.getNativePlugin<ApplePlugin>('SignInWithApple');
  if (!plugin) return fail('Apple', 'Apple Auth Plugin not ready');
  const nonce = makeNonce();
  try {
    const result = await plugin.authorize({
      clientId: appleServiceId,
      redirectURI: `${servers.account}/login`,
      scopes: 'email name',
      nonce,
      state: JSON.stringify(params),
    });
    if (result) await postSocialSignIn('Apple', result, params, nonce);
  } catch (error) {
    fail('Apple', 'apple error', error);
  }
}

const signInBySocialLogin =
  (provider: Provider, registration: object, options: object, logText: string) =>
  async (params: SignInParams): Promise<void> => {
    const plugin = utils.getNativePlugin<SocialLoginPlugin>('SocialLogin');
    if (!plugin) return fail(provider, 'SocialLogin Plugin not ready');
    const name = provider.toLowerCase();
    try {
      await plugin.initialize({ [name]: registration });
      const result = await plugin.login({ provider: name, options });
      if (result) await postSocialSignIn(provider, result, params);
    } catch (error) {
      fail(provider, logText, error);
    }
  };

export const googleSignIn = signInBySocialLogin(
  'Google',
  { [platform === 'android' ? 'webClientId' : 'iOSClientId']: googleClientId },
  { scopes: ['email', 'profile'] },
  'login error',
);

export const facebookSignIn = signInBySocialLogin(
  'Facebook',
  facebook,
  { permissions: ['public_profile', 'email'], limitedLogin: true },
  'facebook login error',
);

export async function lacksGoogleServices(): Promise<boolean> {
  if (platform !== 'android') return false;
  const host = utils.getNativePlugin<{
    getGoogleServicesAvailability: () => Promise<{ status: string } | undefined>;
  }>('KovraServicesPlugin');
  const answer = await utils.bestEffort(
    'google',
    () => host?.getGoogleServicesAvailability(),
    undefined,
    'Unable to ask for the Google services',
  );
  return answer?.status === 'denied';
}
