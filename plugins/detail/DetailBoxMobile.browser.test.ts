import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import DetailBoxMobile from './DetailBoxMobile.svelte';
import { detailContext, DetailState } from './DetailState.svelte';

test('the choice of displays and models folds by itself, but not under the keys that are in it', () => {
  vi.useFakeTimers();
  const box = mount(DetailBoxMobile, {
    target: document.body,
    context: new Map([[detailContext, new DetailState()]]),
  });
  onTestFinished(async () => {
    await unmount(box);
    vi.useRealTimers();
  });
  const button = document.querySelector<HTMLElement>('.mobile-bottom-icon')!;
  const waitLong = () => {
    vi.advanceTimersByTime(60_000);
    flushSync();
  };
  const unfold = () => {
    button.click();
    flushSync();
    expect(button.ariaExpanded).toBe('true');
  };

  unfold();
  waitLong();
  expect(button.ariaExpanded).toBe('false');

  unfold();
  const choice = document.querySelector<HTMLElement>('.panel [role="radio"]:enabled')!;
  choice.focus();
  waitLong();
  expect(button.ariaExpanded).toBe('true');
  choice.blur();
  waitLong();
  expect(button.ariaExpanded).toBe('false');
});
