import { flushSync, mount, unmount } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import DropMenu from './DropMenu.svelte';

test.each(['top', 'bottom'])('at the %s of the screen the menu opens where it is seen', async (edge) => {
  const target = document.body.appendChild(document.createElement('div'));
  target.style.cssText = `position: fixed; ${edge}: 0; left: 240px`;
  const actions = [1, 2, 3].map((id) => ({ id: `${id}`, icon: 'x', label: `Do ${id}`, onSelect: () => {} }));
  const menu = mount(DropMenu, { target, props: { actions } });
  onTestFinished(async () => {
    await unmount(menu);
    target.remove();
  });
  target.querySelector('button')!.click();
  await expect.poll(() => target.querySelectorAll('.menu-row').length).toBe(3);
  // While it moves in, it is a little off its place.
  const readBox = () => target.querySelector('.popover')!.getBoundingClientRect();
  await expect.poll(() => readBox().top).toBeGreaterThanOrEqual(0);
  await expect.poll(() => readBox().bottom).toBeLessThanOrEqual(innerHeight);
});

test.each([true, false])(
  'a menu with a time of its own closes by itself for a mouse (%s)',
  async (canHover) => {
    vi.useFakeTimers();
    vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: canHover } as MediaQueryList);
    const menu = mount(DropMenu, { target: document.body, props: { actions: [], closesAfterMs: 4000 } });
    onTestFinished(async () => {
      await unmount(menu);
      vi.restoreAllMocks();
      vi.useRealTimers();
    });
    const trigger = document.querySelector<HTMLElement>('.trigger')!;
    trigger.click();
    flushSync();
    expect(trigger.ariaExpanded).toBe('true');
    vi.advanceTimersByTime(60_000);
    flushSync();
    expect(trigger.ariaExpanded).toBe(String(!canHover));
  },
);

test('a click beside the open menu closes it, and does nothing else', async () => {
  const target = document.body.appendChild(document.createElement('div'));
  target.innerHTML = '<input><button>Forecast</button>';
  const [field, forecast] = [target.querySelector('input')!, target.querySelector('button')!];
  const open = vi.fn();
  forecast.addEventListener('click', open);
  const menu = mount(DropMenu, { target, props: { actions: [] } });
  onTestFinished(async () => {
    await unmount(menu);
    target.remove();
  });
  const trigger = target.querySelector<HTMLElement>('.trigger')!;
  for (const beside of [field, forecast]) {
    await userEvent.click(trigger);
    expect(trigger.ariaExpanded).toBe('true');
    await userEvent.click(beside);
    expect(trigger.ariaExpanded).toBe('false');
  }
  expect(document.activeElement).not.toBe(field);
  expect(open).not.toHaveBeenCalled();
  await userEvent.click(forecast);
  expect(open).toHaveBeenCalledOnce();
});
