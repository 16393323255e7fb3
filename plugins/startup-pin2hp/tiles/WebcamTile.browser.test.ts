/*
 * Follows a webcam tile through one good load and one failed renewal, with a fake server that
 * counts its calls. The age must belong to the picture that shows, not to the newer one that could
 * not be had.
 */
import { http, utils } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import WebcamTile from './WebcamTile.svelte';

test('a picture whose successor can not be had keeps its own age', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  const asked = { times: 0, addresses: 0 };
  const server = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url) => {
    if (String(url).includes('last-updated-on')) {
      asked.times++;
      // Each answer names a picture two minutes old at the time of asking, so the second speaks of
      // a newer picture.
      return Response.json({ webcamId: [7], lastUpdatedOn: [Date.now() - 2 * utils.tsMinute] });
    }
    // The count is still 0 at the first call, which gets an address; later calls get a 404.
    return asked.addresses++
      ? new Response('', { status: 404 })
      : Response.json('https://webcams.example/first.jpg');
  });
  http.init();
  const target = document.body.appendChild(document.createElement('div'));
  const tile = mount(WebcamTile, { target, props: { title: 'Summit', webcamId: 7 } });
  onTestFinished(async () => {
    await unmount(tile);
    target.remove();
    server.mockRestore();
    vi.useRealTimers();
  });
  const read = () => [
    target.querySelector('.caption')!.textContent,
    target.querySelector<HTMLElement>('.webcam')!.style.getPropertyValue('--picture'),
  ];
  const picture = 'url("https://webcams.example/first.jpg")';
  await expect.poll(read).toEqual(['2m ago', picture]);

  await vi.advanceTimersByTimeAsync(10 * utils.tsMinute);
  // Waits until both the time and the address have been asked for twice, so the failure has taken
  // place.
  await expect.poll(() => asked).toEqual({ times: 2, addresses: 2 });
  await vi.advanceTimersByTimeAsync(utils.tsMinute);
  // 2 + 10 + 1 minutes. Taking the time from the second answer would give 3m.
  await expect.poll(read).toEqual(['13m ago', picture]);
});
