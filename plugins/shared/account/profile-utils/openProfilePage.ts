import { broadcast, device, errors, rootScope, servers, store, user, utils } from '@kovraCore';

interface Browser {
  open: (options: Record<string, string>) => Promise<void>;
  addListener: (event: 'browserFinished', listener: () => void) => Promise<{ remove: () => Promise<void> }>;
}

/** Shows the account page in the host's in-app browser; an account that was closed there is signed out here. */
export async function openProfilePage(): Promise<void> {
  broadcast.emit('rqstClose', 'favs');
  const browser = utils.getNativePlugin<Browser>('Browser');
  if (!browser) {
    // A browser has the account's session, and would keep a secret in its history.
    window.open(`${servers.account}/profile?lang=${store.get('usedLang')}`, '_blank', 'noopener');
    return;
  }
  const authHash = store.get('authHash');
  const query = utils.qs({
    authHash: authHash && encodeURIComponent(authHash),
    deviceId: device.getDeviceID(),
    lang: store.get('usedLang'),
    platform: rootScope.platform,
    purpose: 'mobile',
    userId: user.getUserId(),
    ver: rootScope.version,
  });
  const listener = await browser.addListener('browserFinished', async () => {
    void listener.remove();
    const account = await user.reloadInfo();
    if (!account && !store.get('user')) await user.logout();
  });
  const page = {
    url: `${servers.account}/profile?${query}`,
    windowName: 'Kovra Account',
    toolbarColor: '#000000',
    presentationStyle: 'popover',
  };
  // The host's error may quote the address, which holds a secret.
  await browser.open(page).catch(() => {
    void listener.remove();
    errors.logError('profileUtils', 'Unable to open the profile page');
  });
}
