import { broadcast, errors, rootScope, utils } from '@kovraCore';

interface Credentials {
  username: string;
  password: string;
}

interface SavePasswordPlugin {
  promptDialog: (credentials: Credentials) => Promise<void>;
}

let kept: Credentials | undefined;

async function promptSavePasswordDialog(): Promise<void> {
  const credentials = kept!;
  forgetCredentials();
  const plugin = utils.getNativePlugin<SavePasswordPlugin>('KovraSavePassword');
  if (!plugin) return errors.logError('save-password', 'SavePassword plugin not available');
  try {
    await plugin.promptDialog(credentials);
  } catch {
    // The host's error may quote what it was given.
    errors.logError('save-password', 'Save password plugin failed');
  }
}

export function forgetCredentials(): void {
  kept = undefined;
  broadcast.off('promptSavePassword', promptSavePasswordDialog);
}

/** iOS offers to save these when the core takes the next sign-in; if that fails, the caller has them forgotten. */
export function keepCredentialsForSaving(credentials: Credentials): void {
  if (rootScope.platform !== 'ios') return;
  forgetCredentials();
  kept = credentials;
  broadcast.on('promptSavePassword', promptSavePasswordDialog);
}
