import { broadcast } from '../../foundation/events/broadcast';
import { installedPluginsIdb } from '../../foundation/collections/idbInstances';
import { askPatiently } from '../../foundation/network/askPatiently';
import { store } from '../../foundation/settings/store';
import * as user from '../../foundation/user/user';
import { getErrorMessage } from '../../foundation/utils';
import { ExternalComponentPlugin, type PluginKeeper } from '../plugin-classes/ExternalComponentPlugin';
import {
  findVersion,
  isAllowedAddress,
  pluginNamePattern,
  type ExternalPluginConfig,
  type InstallationFailure,
  type InstalledPlugin,
  type PluginSource,
} from '../../foundation/collections/records/installedPlugin';
import { importOutside } from '../plugin-classes/importOutside';
import { plugins, type PluginName } from '../plugins';
import { forgetScreen } from '../wayBack';

export { isLoopbackAddress } from '../../foundation/collections/records/installedPlugin';

let loading: Promise<ExternalComponentPlugin[]> | undefined;
/** Id of the user whose plugins these are. */
let loadedFor = 0;

const keeper: PluginKeeper = {
  install: installExternalPlugin,
  remove: removeExternalPlugin,
  open: (name, params) => broadcast.emit('rqstOpen', name, params as never),
};

function register(plugin: ExternalComponentPlugin): ExternalComponentPlugin {
  const name = plugin.ident as PluginName;
  plugins[name]?.close({ disableClosingAnimation: true });
  (plugins as Record<string, unknown>)[name] = plugin;
  return plugin;
}

/** One that is registered already may be open, and stays. */
function registerRecord(record: InstalledPlugin): ExternalComponentPlugin {
  const known = plugins[record.name] as ExternalComponentPlugin | undefined;
  const isSame = known?.location === record.url && known.version === record.version;
  return isSame ? known : register(new ExternalComponentPlugin(record.name, record, keeper));
}

const fail = (type: InstallationFailure['type'], msg: string): InstallationFailure => ({ type, msg });

async function importConfig(url: string): Promise<ExternalPluginConfig | undefined> {
  try {
    return (await importOutside<{ __pluginConfig?: ExternalPluginConfig }>(url)).__pluginConfig;
  } catch (error) {
    throw fail('network', getErrorMessage(error));
  }
}

/** Installs the module at an address, in place of one of its name; rejects with an `InstallationFailure`. */
export async function installExternalPlugin(url: string, source: PluginSource): Promise<InstalledPlugin> {
  if (!user.isLoggedIn()) {
    user.login({ action: 'external-plugins', params: {} });
    throw fail('installation', 'Log in to install the plugin');
  }
  if (!isAllowedAddress(url, source)) {
    const origin = source === 'dev' ? '' : 'from the gallery and ';
    throw fail('installation', `Plugins are installed ${origin}over HTTPS only`);
  }
  // The stored version must not be registered after, and over, the new one.
  await loadExternalPlugins().catch(() => {});
  const config = await importConfig(url);
  if (typeof config?.name !== 'string' || !pluginNamePattern.test(config.name)) {
    throw fail(
      'installation',
      'Plugin name MUST be prefixed with kovra-plugin- string and can contain only lowercase letters, numbers and dashes',
    );
  }
  const { name } = config;
  const record: InstalledPlugin = {
    ...config,
    // Menus list it by this.
    title: config.title || 'External plugin',
    version: findVersion(config.version, url),
    id: name,
    url,
    installedBy: source,
    installed: Date.now(),
  };
  try {
    // The former version stays until the new one is known to fit.
    const plugin = new ExternalComponentPlugin(name, record, keeper);
    if (!config.internal) await installedPluginsIdb.put(name, record);
    register(plugin);
  } catch (error) {
    throw fail('installation', getErrorMessage(error));
  }
  broadcast.emit('externalPluginChanged');
  return record;
}

/** What this device knows is there at once, and the rest as soon as the account can tell it. */
async function loadInstalled(): Promise<ExternalComponentPlugin[]> {
  const userId = user.getUserId();
  const load = async () => user.getUserId() === userId && installedPluginsIdb.loadFromCloud();
  try {
    await load();
  } catch (error) {
    console.error('Failed to load plugins from cloud', error);
    const registerLate = async () => (await askPatiently(load)) && registerInstalled();
    registerLate().catch(() => {});
  }
  return registerInstalled();
}

async function registerInstalled(): Promise<ExternalComponentPlugin[]> {
  const records = await installedPluginsIdb.getAll();
  const registered = records.flatMap((record) => {
    try {
      return [registerRecord(record)];
    } catch (error) {
      console.error(`externalPlugins: ${record.name} can't be registered`, error);
      return [];
    }
  });
  broadcast.emit('externalPluginChanged');
  return registered;
}

/** Registers what the user has installed, once; all callers share the load. Somebody signed out has nothing. */
export function loadExternalPlugins(): Promise<ExternalComponentPlugin[]> {
  if (!user.isLoggedIn()) return Promise.resolve([]);
  if (loadedFor !== user.getUserId()) loading = undefined;
  loadedFor = user.getUserId();
  const current = (loading ??= loadInstalled());
  current.catch(() => {
    if (loading === current) loading = undefined;
  });
  return current;
}

export async function removeExternalPlugin(name: PluginName): Promise<void> {
  forgetScreen(name);
  broadcast.emit('rqstClose', name);
  await installedPluginsIdb.remove(name);
  broadcast.emit('externalPluginChanged');
}

export function init(): void {
  const load = () => void loadExternalPlugins().catch(() => {});
  broadcast.once('dependenciesResolved', () => {
    load();
    // Whoever signs in later has plugins too.
    store.on('user', load);
    installedPluginsIdb.onForeignChange(() => void registerInstalled().catch(() => {}));
  });
}
