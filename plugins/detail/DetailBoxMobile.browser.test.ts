/*
 * Mounts the mobile box with a DetailState in its context and checks its options: they stay open
 * until they are folded, and the checkbox for columns of one hour tells what the table has, not
 * what was wished for.
 */
import { closables, utils } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import DetailBoxMobile from './DetailBoxMobile.svelte';
import { detailContext, DetailState, type ShownForecast } from './DetailState.svelte';

test('the options stay while somebody chooses among them and reads the table, until they are folded', async () => {
  const box = mount(DetailBoxMobile, {
    target: document.body,
    context: new Map([[detailContext, new DetailState()]]),
  });
  // The fake clock lets ten minutes pass at once further down, so that a timer that folds the
  // options would show.
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval', 'Date'] });
  onTestFinished(async () => {
    vi.useRealTimers();
    await unmount(box);
  });
  const button = document.querySelector<HTMLElement>('.mobile-bottom-icon')!;
  const isOpen = () => {
    // Svelte applies changes of state later, in a batch; without the flush the attribute could
    // still be the old one.
    flushSync();
    return button.ariaExpanded === 'true';
  };

  button.click();
  expect(isOpen()).toBe(true);
  document.querySelector<HTMLElement>('.panel [role="radio"]:enabled')!.click();
  document.body.click();
  vi.advanceTimersByTime(600_000);
  expect(isOpen()).toBe(true);
  button.click();
  expect(isOpen()).toBe(false);

  button.click();
  expect(isOpen()).toBe(true);
  // The open options must be the latest closable, so closing that folds them just as the button
  // does.
  expect(closables.closeLatest()).toBe(true);
  expect(isOpen()).toBe(false);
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
  // Three hours give columns at 0, 3 and 6 h though the request has step 1, which makes lacksHours
  // true; one hour gives 0, 1 and 2 h.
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
