import { store } from '../settings/store';
import type { ConsentRecord } from '../settings/StoreValues';
import { tsDay } from '../utils';

const version = '2023/11';

function isExpired({ explicit, analytics, timestamp }: ConsentRecord): boolean {
  const ageDays = (Date.now() - timestamp) / tsDay;
  return !explicit || ageDays >= (analytics ? 365 : 90);
}

function save(analytics: boolean, explicit: boolean): void {
  // What nobody has answered must not undo a refusal that the account brings.
  const options = explicit ? {} : { update: 1 };
  store.set('consent', { version, timestamp: Date.now(), analytics, explicit }, options);
}

/** Decides whether the user must be asked about analytics, from what the account server says of their country. */
export function checkConsent(userInfo: { requiresCookieConsent?: boolean } | null | undefined): void {
  const isRequired = Boolean(userInfo?.requiresCookieConsent);
  const consent = store.get('consent');
  store.set('analyticsConsentRequired', isRequired);
  if (!isRequired && !consent && !store.get('consentStep1Rejected')) save(true, false);
  if (isRequired && consent && isExpired(consent)) store.remove('consent');
}

/** The user's own answer. */
export function setExplicitConsent(analytics: boolean): void {
  save(analytics, true);
  store.remove('consentStep1Rejected');
}
