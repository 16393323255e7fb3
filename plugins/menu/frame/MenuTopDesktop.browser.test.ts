import {
  authParams,
  broadcast,
  idbInstances,
  servers,
  type InstalledPlugin,
  type PluginName,
} from '@kovraCore';
import { mount, unmount } from 'svelte';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { registerUser, setFaults } from '../../../tests/support/sandboxUser';
import MenuTopDesktop from './MenuTopDesktop.svelte';

const columns = () =>
  Array.from(document.querySelectorAll('nav > div'), (column) =>
    Array.from(column.querySelectorAll('button:not([title])'), (button) => button.textContent),
  );

const describe = (name: PluginName, title: string): InstalledPlugin => ({
  id: name,
  name,
  title,
  icon: '🐟',
  url: `${servers.gallery}/${name}/plugin.min.js`,
  installedBy: 'gallery',
  installed: 0,
  mobileUI: 'small',
  desktopUI: 'embedded',
});

test('plugins from outside fill both columns and are removed without being opened', async () => {
  const { installedPluginsIdb } = idbInstances;
  for (const [name, title] of [
    ['kovra-plugin-a', 'First'],
    ['kovra-plugin-b', 'Second'],
  ] as const) {
    await installedPluginsIdb.put(name, describe(name, title), true);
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

test('a plugin that the account keeps stays in the menu, which says so', async () => {
  authParams.init();
  await registerUser();
  document.body.innerHTML = '<div data-plugin="plugins"></div>';
  const plugin = describe('kovra-plugin-c', 'Third');
  await idbInstances.installedPluginsIdb.put(plugin.name, plugin, true);
  const top = mount(MenuTopDesktop, { target: document.body });
  await setFaults({ fault: 500 });
  await page.getByTitle('Uninstall plugin').last().click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('could not be saved');
  expect(columns().flat()).toContain('Third');
  await setFaults();
  void unmount(top);
});
