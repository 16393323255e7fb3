import { broadcast, idbInstances, type PluginName } from '@kovraCore';
import { readable } from 'svelte/store';

export interface InstalledPlugin {
  name: PluginName;
  title: string;
  /** An emoji. */
  icon?: string;
}

async function readInstalledPlugins(): Promise<InstalledPlugin[]> {
  return (await idbInstances.installedPluginsIdb.getAll()) as unknown as InstalledPlugin[];
}

/** The plugins from outside that the user has installed. */
export const installedPlugins = readable<InstalledPlugin[]>([], (set) => {
  const update = () => void readInstalledPlugins().then(set, () => {});
  update();
  const listener = broadcast.on('externalPluginChanged', update);
  return () => broadcast.off(listener);
});
