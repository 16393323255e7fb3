/*
 * Mounts the pane and its resize handle in a real page to check the heading and the shared
 * `--rhpane-width` on the root element.
 */
import { flushSync, mount, unmount } from 'svelte';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { RhPanePlugin, RhPaneResizeHandle } from './index';

test.each([undefined, null] as const)(
  'the title is the heading by which screen readers find the pane, with the parent %s',
  async (parent) => {
    const pane = mount(RhPanePlugin, { target: document.body, props: { pluginTitle: 'Settings', parent } });
    await expect.element(page.getByRole('heading', { name: 'Settings', level: 1 })).toBeVisible();
    // Only null takes the button away; an undefined parent still gets one.
    expect(page.getByRole('button', { name: 'Settings' }).elements()).toHaveLength(parent === null ? 0 : 1);
    await unmount(pane);
  },
);

test('a pane keeps its width when the one that it replaces goes', async () => {
  const show = (pluginIdent: string, initialWidth: number) => {
    const resizable = { pluginIdent, initialWidth, min: 300, max: 600 };
    return mount(RhPaneResizeHandle, { target: document.body, props: { resizable } });
  };
  const readWidth = () => document.documentElement.style.getPropertyValue('--rhpane-width');
  const former = show('former', 300);
  // Effects run now, so the first width is set before the second pane comes.
  flushSync();
  const next = show('next', 320);
  flushSync();
  // The former pane goes after its successor has come, so its cleanup must leave the 320px alone.
  await unmount(former);
  expect(readWidth()).toBe('320px');
  await unmount(next);
  expect(readWidth()).toBe('');
});
