/*
 * Checks in a browser that the star's busy state belongs to the webcam and not to the button. The
 * request for the first star is held back, the webcam is swapped under the mounted component, and
 * the second is starred before the first has been answered.
 */
import { authParams, http, userFavs } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { fromStore, writable } from 'svelte/store';
import { expect, onTestFinished, test, vi } from 'vitest';
import { registerUser } from '../../tests/support/sandboxUser';
import type { WebcamRecord } from '../shared/webcams/webcam-client/index';
import WebcamActions from './WebcamActions.svelte';

test('a webcam that is opened while the star of another one is on its way has a star of its own', async () => {
  authParams.init();
  http.init();
  await registerUser();
  const create = (id: number) => ({ id, title: `Cam ${id}`, location: { lat: 46, lon: id } }) as WebcamRecord;
  const cam = writable(create(1));
  const shown = fromStore(cam);
  // A getter over the store, so that the mounted component follows cam.set without being mounted
  // anew.
  const props = {
    get cam() {
      return shown.current;
    },
  };
  const actions = mount(WebcamActions, { target: document.body, props });
  onTestFinished(() => unmount(actions));
  flushSync();

  const send = window.fetch;
  let goOn = () => {};
  const isHeld = new Promise<void>((done) => (goOn = done));
  const sent = vi.spyOn(window, 'fetch').mockImplementation(async (...request) => {
    // Only requests for favourites wait until goOn is called; the others pass straight to the real
    // fetch.
    if (String(request[0]).includes('/data/favs')) await isHeld;
    return send(...request);
  });
  onTestFinished(() => sent.mockRestore());
  const star = document.querySelector<HTMLElement>('.actions button')!;
  star.click();
  await expect.poll(() => star.ariaBusy).toBe('true');
  cam.set(create(2));
  // The first request is still held here, so only the change of webcam can have ended the busy
  // state.
  await expect.poll(() => star.ariaBusy).toBe('false');
  star.click();
  await expect.poll(() => star.ariaBusy).toBe('true');
  goOn();
  // Both favourites have to arrive: the second must not replace or cancel the first.
  await expect.poll(async () => (await userFavs.getAll()).length).toBe(2);
  await expect.poll(() => star.ariaBusy).toBe('false');
});
