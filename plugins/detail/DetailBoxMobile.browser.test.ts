import { plugins, utils } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import DetailBoxMobile from './DetailBoxMobile.svelte';
import { detailContext, DetailState, type ShownForecast } from './DetailState.svelte';

test('the choice of displays and models folds by itself, but not while keys, a finger or a list are at it', () => {
  vi.useFakeTimers();
  const box = mount(DetailBoxMobile, {
    target: document.body,
    context: new Map([[detailContext, new DetailState()]]),
  });
  onTestFinished(async () => {
    await unmount(box);
    vi.useRealTimers();
  });
  flushSync();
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

  unfold();
  const touch = (type: string) => button.dispatchEvent(new Event(type, { bubbles: true }));
  touch('touchstart');
  waitLong();
  expect(button.ariaExpanded).toBe('true');
  touch('touchend');
  waitLong();
  expect(button.ariaExpanded).toBe('false');

  // The list of stations beside the pane moves with it.
  plugins['nearest-stations'].isOpen = true;
  unfold();
  waitLong();
  expect(button.ariaExpanded).toBe('true');
  plugins['nearest-stations'].isOpen = false;
  waitLong();
  expect(button.ariaExpanded).toBe('false');
});

test.each([
  [1, 'true'],
  [3, 'false'],
])('with columns of %i h after a wish for 1 h its checkbox is ticked: %s', async (hours, isTicked) => {
  const detail = new DetailState();
  const box = mount(DetailBoxMobile, {
    target: document.body,
    context: new Map([[detailContext, detail]]),
  });
  onTestFinished(() => unmount(box));
  detail.detail1h = true;
  const ts = [0, 1, 2].map((index) => index * hours * utils.tsHour);
  detail.shown = { params: { step: 1 }, data: { data: { ts }, celestial: {} } } as unknown as ShownForecast;
  flushSync();
  document.querySelector<HTMLElement>('.mobile-bottom-icon')!.click();
  flushSync();
  const checkbox = document.querySelector('[role="checkbox"]')!;
  expect([checkbox.ariaChecked, checkbox.ariaDisabled]).toEqual([isTicked, hours === 3 ? 'true' : null]);
  // The wish stays for models that have them.
  expect(detail.detail1h).toBe(true);
});
