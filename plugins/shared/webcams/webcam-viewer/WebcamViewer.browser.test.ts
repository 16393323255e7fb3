import { authParams, broadcast, http, trans } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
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
