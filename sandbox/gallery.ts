import { readdir, readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { build } from 'esbuild';
import { RequestError } from './routes';

const examples = resolve(import.meta.dirname, '../examples');

export interface GalleryEntry {
  status: 'published' | 'unpublished';
  version: string;
}

/** The plugins from outside that the sample gallery offers: the project's examples, bundled on demand. */
export interface Gallery {
  list: () => Promise<({ name: string } & GalleryEntry)[]>;
  /** Publishes another version, or withdraws the plugin. */
  change: (name: string, entry: Partial<GalleryEntry>) => void;
  /** The module as one file. */
  bundle: (name: string) => Promise<string>;
  /** What a plugin shows of itself before it is installed. */
  readFile: (name: string, file: 'plugin.json' | 'screenshot.svg') => Promise<string>;
}

async function findFile(name: string, file: string): Promise<string> {
  if (!(await readdir(examples)).includes(name)) throw new RequestError(404, `There is no plugin "${name}"`);
  if (!(await readdir(resolve(examples, name))).includes(file))
    throw new RequestError(404, `"${name}" has no ${file}`);
  return resolve(examples, name, file);
}

export function createGallery(): Gallery {
  const entries = new Map<string, GalleryEntry>();
  const entryOf = (name: string) => entries.get(name) ?? { status: 'published', version: '1.0.0' };

  return {
    async list() {
      return (await readdir(examples)).map((name) => ({ name, ...entryOf(name) }));
    },
    change(name, entry) {
      entries.set(name, { ...entryOf(name), ...entry });
    },
    readFile: async (name, file) => readFile(await findFile(name, file), 'utf8'),
    async bundle(name) {
      const { outputFiles } = await build({
        entryPoints: [await findFile(name, 'plugin.js')],
        bundle: true,
        minify: true,
        format: 'esm',
        external: ['@kovraCore', '@tessera'],
        write: false,
      });
      // The example keeps its first version in its source; the gallery may have published a later one.
      return outputFiles[0]!.text.replace('"1.0.0"', () => JSON.stringify(entryOf(name).version));
    },
  };
}
