import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test } from 'vitest';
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
