import { broadcast, idbInstances, type InstalledPlugin } from '@kovraCore';
import { readable } from 'svelte/store';

/** The plugins from outside that the user has installed. */
export const installedPlugins = readable<InstalledPlugin[]>([], (set) => {
  const update = () => void idbInstances.installedPluginsIdb.getAll().then(set, () => {});
  update();
  const listener = broadcast.on('externalPluginChanged', update);
  return () => broadcast.off(listener);
});
