import { mount, unmount } from 'svelte';
import { expect, onTestFinished, test } from 'vitest';
import MenuFooter from './MenuFooter.svelte';

test('letters of twice the size leave the links and the credit of the map within a narrow menu', async () => {
  const root = document.documentElement;
  root.style.fontSize = '200%';
  const target = document.body.appendChild(document.createElement('div'));
  target.style.cssText = 'width: 270px; overflow: hidden';
  const footer = mount(MenuFooter, { target });
  onTestFinished(async () => {
    await unmount(footer);
    target.remove();
    root.style.fontSize = '';
  });
  const edge = target.getBoundingClientRect().right;
  const isCut = (link: Element) => link.getBoundingClientRect().right > edge;
  const cut = [...target.querySelectorAll('a')].filter(isCut).map(({ textContent }) => textContent);
  expect(cut).toEqual([]);
});
