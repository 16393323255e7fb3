/*
 * Offers the project's example plugins as a gallery whose entries can change while the sandbox
 * runs. The fixed catalogue holds what is told about each plugin, while a map inside every gallery
 * holds the status and version set since it was created. Files are looked up in the examples
 * folder at each request, and modules are bundled anew each time, so edits to an example show
 * without a restart. A plugin can be in the catalogue and have no folder: it is then listed, but
 * reading or bundling it ends in a 404.
 */
import { readdir, readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { build } from 'esbuild';
import { RequestError } from './server/routes';

const examples = resolve(import.meta.dirname, '../examples');

export interface GalleryEntry {
  status: 'published' | 'unpublished';
  version: string;
}

interface Description {
  title: string;
  /** Markup. */
  description: string;
  author: string;
  status?: GalleryEntry['status'];
  isObsolete?: boolean;
}

const catalogue: Record<string, Description> = {
  'kovra-plugin-daylight': {
    title: 'Daylight',
    description: 'How long is the day? <b>Move the map</b> and read the hours between sunrise and sunset.',
    author: 'sunniva',
  },
  'kovra-plugin-beaufort': {
    title: 'Beaufort scale',
    description: 'The thirteen forces of the wind, in <b>your unit</b> and in the colours of the map.',
    author: 'skipper',
  },
  'kovra-plugin-locator': {
    title: 'Grid locator',
    description: 'For radio amateurs: the <b>Maidenhead locator</b> of the middle of the map.',
    author: 'shortwave',
  },
  'kovra-plugin-sailing': {
    title: 'Sailing hours',
    description:
      'Tap the sea, and read <b>when the next days have wind for a sail</b>, and not too much of it.',
    author: 'skipper',
  },
  // Of these two only the record is left.
  'kovra-plugin-moon-gardening': {
    title: 'Moon gardening',
    description: 'Withdrawn by its author.',
    author: 'sunniva',
    status: 'unpublished',
  },
  'kovra-plugin-old-barometer': {
    title: 'Old barometer',
    description: 'Written for an earlier version of the app.',
    author: 'skipper',
    isObsolete: true,
  },
};

/** The plugins from outside that the sample gallery offers: the project's examples, bundled on demand. */
export interface Gallery {
  list: () => ({ name: string } & Description & GalleryEntry)[];
  /** Publishes another version, or withdraws the plugin. */
  change: (name: string, entry: Partial<GalleryEntry>) => void;
  /** The module as one file. */
  bundle: (name: string) => Promise<string>;
  /** What a plugin shows of itself before it is installed. */
  readFile: (name: string, file: 'plugin.json' | 'screenshot.svg') => Promise<string>;
}

/**
 * Both names must appear in a folder listing before they become part of a path. A name like `..`
 * or one with a slash is never listed, so it gets the same 404 as an unknown plugin.
 */
async function findFile(name: string, file: string): Promise<string> {
  if (!(await readdir(examples)).includes(name)) throw new RequestError(404, `There is no plugin "${name}"`);
  if (!(await readdir(resolve(examples, name))).includes(file))
    throw new RequestError(404, `"${name}" has no ${file}`);
  return resolve(examples, name, file);
}

export function createGallery(): Gallery {
  const entries = new Map<string, GalleryEntry>();
  // Until a plugin is changed, its status comes from the catalogue, or is `published` if that
  // names none, and its version is 1.0.0. A name outside the catalogue gets these defaults too.
  const entryOf = (name: string): GalleryEntry =>
    entries.get(name) ?? { status: catalogue[name]?.status ?? 'published', version: '1.0.0' };

  return {
    // The entry is spread after the description so that a changed status wins over the
    // catalogue's.
    list: () => Object.entries(catalogue).map(([name, about]) => ({ name, ...about, ...entryOf(name) })),
    change(name, entry) {
      // Merges into the present entry, so withdrawing a plugin keeps its version and a new version
      // keeps its status.
      entries.set(name, { ...entryOf(name), ...entry });
    },
    readFile: async (name, file) => readFile(await findFile(name, file), 'utf8'),
    async bundle(name) {
      // With `write: false` the result stays in memory. The two external modules remain imports in
      // the bundle, so whatever loads the plugin has to provide them.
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
