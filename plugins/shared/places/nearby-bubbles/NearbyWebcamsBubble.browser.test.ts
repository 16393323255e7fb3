/*
 * Checks that the webcams bubble appears although two pictures of the first camera never load. The
 * list and the other pictures come through the real `fetch`.
 */
import { authParams, fetch as requests, http, trans } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { getWebcamsList } from '../../webcams/webcam-client/index';
import { NearbyWebcamsBubble } from './index';

test('a picture that never comes keeps none of the others away', async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('detail');
  const place = { lat: 46.5, lon: 8 };
  const { cams } = await getWebcamsList(requests.getWebcamsListUrl(place, 'thumbnail'));
  const missing = [cams[0]!.images.current, cams[0]!.images.daylight];
  // Taken before the spy is set, or the mock would call itself.
  const { fetch } = window;
  // The promise for a missing picture never settles, which is harder than an error: waiting for
  // all would never end.
  const network = vi
    .spyOn(window, 'fetch')
    .mockImplementation((url, options) =>
      missing.includes(String(url)) ? new Promise(() => {}) : fetch(url, options),
    );
  onTestFinished(() => network.mockRestore());

  const props = { nearbyParams: { ...place, syncCounter: 1 }, syncCounter: 1 };
  const bubble = mount(NearbyWebcamsBubble, { target: document.body, props });
  onTestFinished(() => unmount(bubble));
  await expect.element(page.getByRole('button', { name: 'Webcams' })).toBeVisible();
});
