import { authParams, broadcast, http, trans } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { FrameLoader } from './FrameLoader';
import { WebcamViewer, WebcamViewerState } from './index';

test('the link on the picture opens the webcam and does not play it', async () => {
  authParams.init();
  http.init();
  await trans.loadLangFile('webcams');
  const viewer = new WebcamViewerState();
  const mounted = mount(WebcamViewer, { target: document.body, props: { viewer } });
  onTestFinished(() => {
    viewer.reset();
    return unmount(mounted);
  });
  await viewer.load(94891);
  const opened: unknown[] = [];
  const id = broadcast.on('rqstOpen', (...request) => opened.push(request));
  onTestFinished(() => broadcast.off(id));

  await page.getByRole('link', { name: 'open webcam detail' }).click();
  expect(opened).toEqual([['webcams-detail', { id: 94891 }]]);
  expect(location.hash).toBe('');
  await expect.element(page.getByRole('button', { name: 'Play the timelapse' })).toBeVisible();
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
