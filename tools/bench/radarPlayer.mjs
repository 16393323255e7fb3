import { openPage } from './harness.mjs';

/** Runs before the app. */
export function switchLightningOff() {
  localStorage.setItem('settings_blitzOn', 'false');
}

/** Waits until the player has drawn its time, and nothing loads. */
export const waitForPicture = (page) =>
  page.waitForFunction(
    () =>
      globalThis.K?.store &&
      K.store.get('lastRenderedTimestamp') === K.store.get('radsatTimestamp') &&
      !document.querySelector('.big-loader'),
    null,
    { timeout: 90_000 },
  );

export async function openPlayer(path, prepare) {
  const opened = await openPage(path, prepare);
  await waitForPicture(opened.page);
  return opened;
}
