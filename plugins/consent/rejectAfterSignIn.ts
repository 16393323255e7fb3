import { cloudSync, store, userConsent } from '@kovraCore';

let isWaiting = false;

/** Stores the rejection once somebody signs in, however much later, unless their account has a decision. */
export function rejectAfterSignIn(): void {
  if (isWaiting) return;
  isWaiting = true;
  const listener = store.on('user', async (user) => {
    if (!user) return;
    store.off(listener);
    isWaiting = false;
    await cloudSync.loadAndMergeSettingFromCloud().catch(() => {});
    if (store.get('consent')?.explicit) store.remove('consentStep1Rejected');
    else userConsent.setExplicitConsent(false);
  });
}
