/*
 * Reads the screens' names from the registry's source text and stops a build if one of them lacks
 * an index.ts in its plugin folder.
 */
import { existsSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import type { Plugin } from 'vite';

const root = resolve(import.meta.dirname, '..');

export function readPluginIdents(): string[] {
  // The type's members are matched as text: each needs a line of its own, with a bar and single
  // quotes.
  const names = readFileSync(resolve(root, 'core/foundation/events/pluginNames.ts'), 'utf8');
  return [...names.matchAll(/\| '(.+)'/g)].map(([, ident]) => ident!);
}

/** Fails the build when a screen of the registry has no folder. */
export const pluginFolders = (): Plugin => ({
  name: 'kovra-plugin-folders',
  apply: 'build',
  buildStart() {
    const missing = readPluginIdents()
      .map((ident) => `plugins/${ident}/index.ts`)
      .filter((file) => !existsSync(resolve(root, file)));
    if (missing.length > 0) this.error(`The registry has screens without code. Add ${missing.join(', ')}.`);
  },
});
