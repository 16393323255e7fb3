import { authParams, broadcast, http, trans } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { FrameLoader } from './FrameLoader';
import { WebcamViewer, WebcamViewerState } from './index';

beforeAll(() => {
  authParams.init();
  http.init();
  return trans.loadLangFile('webcams');
});

async function show(id: number) {
  const viewer = new WebcamViewerState();
  const mounted = mount(WebcamViewer, { target: document.body, props: { viewer } });
  onTestFinished(() => {
    viewer.reset();
    return unmount(mounted);
  });
  await viewer.load(id);
}

test('the link on the picture opens the webcam and does not play it', async () => {
  const id = 94891;
  await show(id);
  const opened: unknown[] = [];
  const listener = broadcast.on('rqstOpen', (...request) => opened.push(request));
  onTestFinished(() => broadcast.off(listener));

  await page.getByRole('link', { name: 'open webcam detail' }).click();
  expect(opened).toEqual([['webcams-detail', { id }]]);
  expect(location.hash).toBe('');
  await expect.element(page.getByRole('button', { name: 'Play the timelapse' })).toBeVisible();
});

test.each([
  ['webcam', '/v2.0/detail/', '.not-found'],
  ['picture', '/picture/', '.failed'],
])('a %s that could not be loaded comes when the user returns', async (_, path, failure) => {
  const { fetch } = window;
  const network = vi
    .spyOn(window, 'fetch')
    .mockImplementation((url, options) =>
      String(url).includes(path) ? Promise.resolve(new Response('', { status: 503 })) : fetch(url, options),
    );
  onTestFinished(() => network.mockRestore());
  await show(94883);
  await expect.poll(() => document.querySelector(failure)).not.toBe(null);
  network.mockRestore();
  broadcast.emit('onResume');
  await expect.element(page.getByRole('button', { name: 'Play the timelapse' })).toBeVisible();
  await expect.poll(() => document.querySelector(failure)).toBe(null);
});

test('a picture whose server falls silent counts as failed, so that the timelapse goes on without it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { fetch } = window;
  const network = vi
    .spyOn(window, 'fetch')
    .mockImplementation((url, options) =>
      String(url).includes('silent.jpg') ? new Promise(() => {}) : fetch(url, options),
    );
  const loader = new FrameLoader();
  onTestFinished(() => {
    loader.release();
    network.mockRestore();
    vi.useRealTimers();
  });
  const url = 'https://webcams.example/silent.jpg';
  void loader.prefetch(url);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(loader.states.get(url)).toBe('failed');
});
