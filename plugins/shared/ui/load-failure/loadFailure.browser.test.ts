import { broadcast } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { LatestLoad } from '../../state/latest-load/index';
import { LoadFailure } from './index';

function show(props: object) {
  const shown = mount(LoadFailure, { target: document.body, props });
  flushSync();
  onTestFinished(() => unmount(shown));
  return page.getByRole('button', { name: 'Retry' });
}

test('what has failed to load is tried again at a return, and the button tells of it', async () => {
  const load = new LatestLoad<string>();
  const ask = vi.fn(() => Promise.reject<string>(new Error('busy')));
  await load.run(ask);
  const button = show({ load });
  ask.mockReturnValueOnce(new Promise(() => {}));
  broadcast.emit('onResume');
  await expect.element(button).toHaveAttribute('aria-busy', 'true');
  expect([ask.mock.calls.length, load.status]).toEqual([2, 'failed']);
});

test('what is more than a load happens only when the user asks for it', async () => {
  const onRetry = vi.fn();
  const button = show({ onRetry });
  broadcast.emit('onResume');
  expect(onRetry).not.toHaveBeenCalled();
  await button.click();
  expect(onRetry).toHaveBeenCalledOnce();
});
