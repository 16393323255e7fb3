import { plugins, utils } from '@kovraCore';
import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import DetailBoxMobile from './DetailBoxMobile.svelte';
import { detailContext, DetailState, type ShownForecast } from './DetailState.svelte';

test('the options stay for whoever reads them, and fold once something was chosen and the pane is left alone', () => {
  vi.useFakeTimers();
  document.body.innerHTML = '<div id="plugin-detail"><table></table></div>';
  const pane = document.body.firstElementChild!;
  const table = pane.firstElementChild!;
  const box = mount(DetailBoxMobile, {
    target: pane,
    context: new Map([[detailContext, new DetailState()]]),
  });
  onTestFinished(async () => {
    await unmount(box);
    pane.remove();
    vi.useRealTimers();
  });
  flushSync();
  const button = document.querySelector<HTMLElement>('.mobile-bottom-icon')!;
  const isOpenLater = () => {
    vi.advanceTimersByTime(60_000);
    flushSync();
    return button.ariaExpanded === 'true';
  };
  const touch = (target: Element, type: string) => target.dispatchEvent(new Event(type, { bubbles: true }));
  const tap = (target: HTMLElement) => {
    touch(target, 'touchstart');
    touch(target, 'touchend');
    target.click();
    flushSync();
  };
  const choose = () => {
    if (button.ariaExpanded === 'false') tap(button);
    const choice = document.querySelector<HTMLElement>('.panel [role="radio"]:enabled')!;
    tap(choice);
    return choice;
  };

  tap(button);
  expect(isOpenLater()).toBe(true);
  choose();
  expect(isOpenLater()).toBe(false);
  tap(button);
  expect(isOpenLater()).toBe(true);

  // Who scrolls the models goes on choosing.
  touch(choose(), 'touchstart');
  touch(document.querySelector('.panel')!, 'touchcancel');
  expect(isOpenLater()).toBe(true);

  choose().focus();
  expect(isOpenLater()).toBe(true);
  (document.activeElement as HTMLElement).blur();
  expect(isOpenLater()).toBe(false);

  choose();
  touch(table, 'touchstart');
  expect(isOpenLater()).toBe(true);
  touch(table, 'touchend');
  expect(isOpenLater()).toBe(false);

  // The list of stations beside the pane moves with it.
  plugins['nearest-stations'].isOpen = true;
  choose();
  expect(isOpenLater()).toBe(true);
  plugins['nearest-stations'].isOpen = false;
  expect(isOpenLater()).toBe(false);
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
