import { http, servers, trans, utils, type PluginName } from '@kovraCore';
import * as v from 'valibot';
import { lenient } from '../../../shared/state/answer-shapes/index';
import { LatestLoad } from '../../../shared/state/latest-load/index';

export const pinnedPluginShape = v.object({ url: v.string() });

/** `url` is the folder of a package in the gallery. */
export type PinnedPlugin = v.InferOutput<typeof pinnedPluginShape>;

const manifestShape = v.object({
  name: v.custom<PluginName>((name) => typeof name === 'string' && /^kovra-plugin-[a-z0-9-]+$/.test(name)),
  title: lenient(v.string()),
  description: lenient(v.string()),
  /** A path in the package. */
  screenshot: lenient(v.string()),
});

export type PluginManifest = v.InferOutput<typeof manifestShape>;

const packageFiles = ['plugin.json', 'plugin.js', 'plugin.min.js'];

/** The folder of the package that a text names; undefined for all that does not lie in the gallery. */
export function normalizePluginUrl(text: string): string | undefined {
  const address = utils.toWebAddress(text.trim());
  const gallery = `${servers.gallery}/`;
  if (!address?.startsWith(gallery) || /[?#]|%2f|%5c/i.test(address)) return undefined;
  const segments = address.slice(gallery.length).split('/').filter(Boolean);
  if (packageFiles.includes(segments.at(-1) ?? '')) segments.pop();
  return segments.length ? gallery + segments.join('/') : undefined;
}

// eslint-disable-next-line svelte/prefer-svelte-reactivity -- nothing is drawn from it
const manifests = new Map<string, PluginManifest>();

export async function fetchPluginManifest(base: string): Promise<PluginManifest> {
  const options = { json: true, cache: false, shape: manifestShape };
  const manifest = manifests.get(base) ?? (await http.get(utils.joinPath(base, 'plugin.json'), options)).data;
  manifests.set(base, manifest);
  return manifest;
}

export function htmlToPlainText(html: string, limit: number): string {
  const text = new DOMParser().parseFromString(html, 'text/html').body.textContent;
  return utils.sliceText(text.trim(), 0, limit);
}

export async function validatePluginUrl({ url }: PinnedPlugin): Promise<string | null> {
  const base = normalizePluginUrl(url);
  if (!base) return trans.t.DASHBOARDS_EXT_PLUGIN_URL_INVALID_ERROR;
  return fetchPluginManifest(base).then(
    () => null,
    () => trans.t.DASHBOARDS_EXT_PLUGIN_FETCH_ERROR,
  );
}

export interface PluginPackage {
  name: PluginName;
  moduleUrl: string;
  screenshotUrl?: string;
}

async function loadPackage(url: string): Promise<PluginPackage> {
  // Another member may have stored any address.
  const base = normalizePluginUrl(url);
  if (!base) throw new Error(`dashboards: expected an address in the gallery, got ${url}`);
  const { name, screenshot } = await fetchPluginManifest(base);
  const screenshotUrl = screenshot ? utils.joinPath(base, screenshot) : undefined;
  return { name, moduleUrl: utils.joinPath(base, 'plugin.min.js'), screenshotUrl };
}

/** For the component that is being created: the package at an address that may change. */
export function followPackage(readUrl: () => string): LatestLoad<PluginPackage> {
  const found = new LatestLoad<PluginPackage>();
  const url = $derived(readUrl());
  $effect(() => {
    void found.run(() => loadPackage(url));
    return found.cancel;
  });
  return found;
}
