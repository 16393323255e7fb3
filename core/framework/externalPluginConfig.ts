import { servers } from '../foundation/network/servers';
import type { PluginName } from './plugins';

export type PluginSource = 'gallery' | 'url' | 'dev';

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

/** Code runs with the page's rights: it comes over a safe line, and the gallery's from the gallery alone. */
export function isAllowedAddress(address: string, source: PluginSource): boolean {
  let url: URL;
  try {
    url = new URL(address, globalThis.location?.href);
  } catch {
    return false;
  }
  if (source === 'dev') return isLoopback(url) && /^https?:$/.test(url.protocol);
  const gallery = new URL(servers.gallery, globalThis.location?.href);
  if (source === 'gallery') return url.origin === gallery.origin && url.pathname.startsWith(gallery.pathname);
  return url.protocol === 'https:';
}

const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

export const isNewerVersion = (offered: string, installed = ''): boolean =>
  collator.compare(offered, installed) > 0;
