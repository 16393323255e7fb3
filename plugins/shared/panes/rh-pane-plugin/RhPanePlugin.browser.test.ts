import { mount, unmount } from 'svelte';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { RhPanePlugin } from './index';

test.each([undefined, null] as const)(
  'the title is the heading by which screen readers find the pane, with the parent %s',
  async (parent) => {
    const pane = mount(RhPanePlugin, { target: document.body, props: { pluginTitle: 'Settings', parent } });
    await expect.element(page.getByRole('heading', { name: 'Settings', level: 1 })).toBeVisible();
    expect(page.getByRole('button', { name: 'Settings' }).elements()).toHaveLength(parent === null ? 0 : 1);
    await unmount(pane);
  },
);
