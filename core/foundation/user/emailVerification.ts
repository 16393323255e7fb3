/*
 * Asks a user whose e-mail address is not verified to verify it, and opens the account's page for
 * that in the browser plugin of the native app. The banner's first button leads to that page, and
 * once the plugin reports that its browser is finished, the callback registered last is run. That
 * callback and the note that the plugin is already listened to are kept for as long as the page
 * lives.
 */
import { getDeviceID } from '../host/device';
import { logError } from '../network/errors';
import { servers } from '../network/servers';
import { appServices } from '../page/appServices';
import { platform, version } from '../page/rootScope';
import { store } from '../settings/store';
import { t } from '../texts/trans';
import { getNativePlugin, qs, templateHtml, tsDay } from '../utils';
import { getUserId, isEmailVerified } from './userState';

interface BrowserPlugin {
  open: (options: Record<string, string>) => Promise<void>;
  addListener: (event: 'browserFinished', listener: () => void) => unknown;
}

/**
 * Keeps a second opening from adding a second listener, with which one closing would run the
 * callback twice.
 */
let isBrowserWatched = false;
let hearClosing = () => {};

/** The user comes back from the account's page, on which the address may have been verified. */
export const onVerificationClosed = (callback: () => void): void => void (hearClosing = callback);

function openVerificationPage(): void {
  const browser = getNativePlugin<BrowserPlugin>('Browser');
  if (!browser) return logError('user', 'Browser plugin is not available');
  const values = {
    purpose: 'mobile',
    authHash: store.get('authHash') ?? '',
    deviceId: getDeviceID(),
    ver: version,
    platform,
    lang: store.get('usedLang'),
    userId: String(getUserId()),
  };
  const encoded = Object.entries(values).map(([name, value]) => [name, encodeURIComponent(value)]);
  // The arrow function looks `hearClosing` up when the event comes, so a callback registered after
  // the first opening is heard as well.
  if (!isBrowserWatched) browser.addListener('browserFinished', () => hearClosing());
  isBrowserWatched = true;
  browser
    .open({
      url: `${servers.account}/email/verify-code?${qs(Object.fromEntries(encoded))}`,
      windowName: 'Kovra Account',
      toolbarColor: '#000000',
      presentationStyle: 'popover',
    })
    .catch(() => logError('user', 'Unable to open the verification page'));
}

/** Asks at most once a week to verify the e-mail address. */
export function showUnverifiedEmailBanner(): void {
  const email = store.get('user')?.email;
  // Without a stored time this is 0, long more than seven days ago, so the first banner is not
  // held back.
  const lastShown = Number(store.get('unverifiedEmailBannerDismissedTs') ?? 0);
  if (!email || isEmailVerified() || Date.now() - lastShown < 7 * tsDay) return;
  // Noted when the banner is shown, whichever button is clicked: even one that nobody answers
  // holds the next back for seven days.
  store.set('unverifiedEmailBannerDismissedTs', Date.now());
  const button = { primary: true, closeOnClick: true };
  appServices.displayTopMessage({
    type: 'warning',
    hideClosingX: true,
    html: templateHtml(t.NOTIF_VERIFY_EMAIL_BANNER, { email }),
    buttons: [
      { ...button, label: t.NOTIF_VERIFY_NOW, onclick: openVerificationPage },
      { ...button, label: t.NOTIF_NOT_NOW },
    ],
  });
}
