import type { signInSettings as SignInSettings } from '../../../settings';

declare const __KOVRA_SIGN_IN__: typeof SignInSettings;

/** What the providers of other ways to sign in know the app by; the build settings name it. */
export const signInSettings: Readonly<typeof SignInSettings> = __KOVRA_SIGN_IN__;
