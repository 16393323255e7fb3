import { utils } from '@kovraCore';
import { readable } from 'svelte/store';

interface AppPlugin {
  addListener: (event: 'resume', listener: () => void) => Promise<{ remove: () => Promise<void> }>;
}

/** Calls back whenever the phone app returns to the foreground; yields the way to stop. */
export function onHostResume(listener: () => void): () => void {
  const handle = utils.getNativePlugin<AppPlugin>('App')?.addListener('resume', listener);
  const registration = Promise.resolve(handle).catch(() => undefined);
  return () => void registration.then((registered) => registered?.remove()).catch(() => {});
}

async function mayNotify(): Promise<boolean> {
  try {
    const answer = await utils.getNativePlugin('KovraServicesPlugin')?.getNotificationPermissions?.();
    return (answer as { status?: string } | undefined)?.status === 'authorized';
  } catch {
    return false;
  }
}

/** Whether notifications are allowed, by which alone live alerts reach the user. */
export const liveAlertsSupported = readable(false, (set) => {
  const check = () => void mayNotify().then(set);
  check();
  return onHostResume(check);
});
