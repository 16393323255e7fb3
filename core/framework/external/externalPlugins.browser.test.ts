import { expect, onTestFinished, test, vi } from 'vitest';
import { registerUser } from '../../../tests/support/sandboxUser';
import { installedPluginsIdb } from '../../foundation/collections/idbInstances';
import * as authParams from '../../foundation/network/authParams';
import { servers } from '../../foundation/network/servers';
import { ExternalComponentPlugin } from '../plugin-classes/ExternalComponentPlugin';
import type { InstalledPlugin } from './externalPluginConfig';
import { loadExternalPlugins } from './externalPlugins';

test('each user has their own plugins', async () => {
  authParams.init();
  const name = 'kovra-plugin-daylight';
  const url = `${servers.gallery}/${name}/plugin.min.js`;
  const record = { id: name, name, url, installedBy: 'gallery', mobileUI: 'small', desktopUI: 'embedded' };
  const readNames = async () => (await loadExternalPlugins()).map(({ ident }) => ident);

  await registerUser();
  await installedPluginsIdb.put(name, record);
  expect(await readNames()).toEqual([name]);
  await registerUser();
  expect(await readNames()).toEqual([]);
});

test('an installed plugin does not wait long for a gallery that stalls', async () => {
  document.body.innerHTML = '<div data-plugin="plugins"></div>';
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  vi.useFakeTimers();
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
  const record: InstalledPlugin = {
    id: 'kovra-plugin-test',
    name: 'kovra-plugin-test',
    url: 'data:text/javascript,export default class { $destroy() {} }',
    mobileUI: 'fullscreen',
    desktopUI: 'rhpane',
    installedBy: 'gallery',
    installed: 0,
  };
  const plugin = new ExternalComponentPlugin(record.name, record, {} as never);
  const opening = plugin.open();
  // A request is given three times as long.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await opening).toBe(true);
  plugin.close({ disableClosingAnimation: true });
});
