import { expect, test } from 'vitest';
import { registerUser } from '../../../tests/support/sandboxUser';
import { installedPluginsIdb } from '../../foundation/collections/idbInstances';
import * as authParams from '../../foundation/network/authParams';
import { servers } from '../../foundation/network/servers';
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
