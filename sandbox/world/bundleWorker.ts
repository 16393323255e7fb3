import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { build, type Plugin } from 'esbuild';

const source = fileURLToPath(new URL('./worldWorker.ts', import.meta.url));
/** Inside the project, where its packages are found. */
const folder = fileURLToPath(new URL('../../.cache/', import.meta.url));

/** Modules read the files beside them, wherever the bundle lies. */
const keepPlaces: Plugin = {
  name: 'keep-places',
  setup({ onLoad }) {
    onLoad({ filter: /\.ts$/ }, async ({ path }) => {
      const text = await readFile(path, 'utf8');
      const place = JSON.stringify(pathToFileURL(path).href);
      return { contents: text.replaceAll('import.meta.url', place), loader: 'ts' };
    });
  },
};

/** Puts the workers' code into one file of plain JavaScript: each would take seconds to read it module by module. */
export async function bundleWorker(): Promise<string> {
  const { outputFiles } = await build({
    entryPoints: [source],
    bundle: true,
    format: 'esm',
    packages: 'external',
    platform: 'node',
    plugins: [keepPlaces],
    target: 'node20',
    write: false,
  });
  await mkdir(folder, { recursive: true });
  // Several servers may start at once; none may see the file half written.
  const draft = `${folder}worldWorker.${process.pid}.mjs`;
  await writeFile(draft, outputFiles[0]!.contents);
  await rename(draft, `${folder}worldWorker.mjs`);
  return `${folder}worldWorker.mjs`;
}
