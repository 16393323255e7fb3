import { servers } from '../foundation/network/servers';
import type { PluginName } from './plugins';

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

const isLoopback = ({ hostname }: URL) => /^(localhost|127(\.\d+){3}|\[::1\])$/.test(hostname);

/** Code runs with the page's rights: it comes over a safe line, and the gallery's and a dashboard's from the gallery alone. */
export function isAllowedAddress(address: string, source: PluginSource): boolean {
  let url: URL;
  try {
    url = new URL(address, globalThis.location?.href);
  } catch {
    return false;
  }
  if (source === 'dev') return isLoopback(url) && /^https?:$/.test(url.protocol);
  if (source !== 'gallery' && source !== 'dashboard') return url.protocol === 'https:';
  // A server may read an escaped slash as a step out of the gallery's folder.
  return url.href.startsWith(`${servers.gallery}/`) && !/%2f|%5c/i.test(url.pathname);
}

const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

export const isNewerVersion = (offered: string, installed = ''): boolean =>
  collator.compare(offered, installed) > 0;
