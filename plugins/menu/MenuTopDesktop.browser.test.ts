import { broadcast, idbInstances, type PluginName } from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, test, vi } from 'vitest';
import MenuTopDesktop from './MenuTopDesktop.svelte';

const columns = () =>
  Array.from(document.querySelectorAll('nav > div'), (column) =>
    Array.from(column.querySelectorAll('button:not([title])'), (button) => button.textContent),
  );

test('plugins from outside fill both columns and are removed without being opened', async () => {
  const { installedPluginsIdb } = idbInstances;
  for (const [name, title] of [
    ['kovra-plugin-a', 'First'],
    ['kovra-plugin-b', 'Second'],
  ] as const) {
    await installedPluginsIdb.put(name, { name, title, icon: '🐟' }, true);
  }
  const opened: PluginName[] = [];
  const listener = broadcast.on('rqstOpen', (ident) => opened.push(ident));
  const top = mount(MenuTopDesktop, { target: document.body });
  await vi.waitUntil(() => columns()[1]!.at(-1) === 'First');
  expect(columns()[0]!.at(-1)).toBe('Second');

  document.querySelectorAll<HTMLElement>('[title="Uninstall plugin"]')[1]!.click();
  await vi.waitUntil(() => columns()[1]!.at(-1) !== 'First');
  expect(columns()[1]!.at(-1)).toBe('Second');
  expect(opened).toEqual([]);

  void unmount(top);
  broadcast.off(listener);
});
