import type { PluginName } from '../../events/pluginNames';
import { servers } from '../../network/servers';
import { store } from '../../settings/store';
import { isTextOrNothing } from '../../utils';
import type { Unchecked } from '../DeviceStore';

export type PluginSource = 'gallery' | 'dashboard' | 'url' | 'dev';

/** What a plugin from outside says of itself. */
export interface ExternalPluginConfig {
  name: PluginName;
  /** For this run only. */
  internal?: boolean;
  title?: string;
  /** An emoji. */
  icon?: string;
  mobileUI: 'fullscreen' | 'small';
  desktopUI: 'rhpane' | 'embedded';
  /** In px. */
  desktopWidth?: number;
  routerPath?: string;
  listenToSingleclick?: boolean;
  addToContextmenu?: boolean;
  version?: string;
}

export interface InstalledPlugin extends ExternalPluginConfig {
  id: string;
  title: string;
  url: string;
  installedBy: PluginSource;
  /** In ms. */
  installed: number;
}

export interface InstallationFailure {
  type: 'installation' | 'network';
  msg: string;
}

export const pluginNamePattern = /^kovra-plugin-([a-z0-9-]+)$/;

function parseAddress(address: string): URL | undefined {
  try {
    return new URL(address, globalThis.location?.href);
  } catch {
    return undefined;
  }
}

/** Whether an address leads to the device itself. */
export const isLoopbackAddress = (address: string): boolean =>
  /^(localhost|127(\.\d+){3}|\[::1\])$/.test(parseAddress(address)?.hostname ?? '');

/** Code runs with the page's rights: it comes over a safe line, and from the gallery unless its developer asks. */
export function isAllowedAddress(address: string, source: PluginSource): boolean {
  const url = parseAddress(address);
  if (!url) return false;
  const isNear = isLoopbackAddress(address) || url.origin === globalThis.location?.origin;
  if (url.protocol !== 'https:' && !(url.protocol === 'http:' && isNear)) return false;
  if (source === 'dev') return true;
  // A server may read an escaped slash as a step out of the gallery's folder.
  return url.href.startsWith(`${servers.gallery}/`) && !/%2f|%5c/i.test(url.pathname);
}

/**
 * Whether a plugin may run on this device: it has the name of a plugin from outside, never that of a screen, and its code
 * comes from where this device lets it. A developer's own server counts only on devices in developer mode.
 */
export function isInstalledPlugin(plugin: Unchecked<InstalledPlugin>): plugin is InstalledPlugin {
  const { id, name, url, installedBy = 'gallery', ...texts } = plugin;
  return (
    typeof name === 'string' &&
    pluginNamePattern.test(name) &&
    id === name &&
    typeof url === 'string' &&
    isAllowedAddress(url, installedBy as PluginSource) &&
    (installedBy !== 'dev' || Boolean(store.get('pluginsDev')?.consent)) &&
    [texts.title, texts.icon, texts.version, texts.routerPath].every(isTextOrNothing)
  );
}

export const isNewerVersion = (offered: string, installed = ''): boolean =>
  offered.localeCompare(installed, undefined, { numeric: true, sensitivity: 'base' }) > 0;

/**
 * The gallery's number, which an update has in its address, counts where the module tells an older one or none: it would
 * be offered again at every open.
 */
export function findVersion(told: string | undefined, address: string): string | undefined {
  const offered = parseAddress(address)?.searchParams.get('version');
  return offered && isNewerVersion(offered, told) ? offered : told;
}
