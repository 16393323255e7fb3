import { readdirSync } from 'node:fs';
import { relative, resolve } from 'node:path';

const folders = ['core', 'img', 'lang', 'plugins', 'sandbox/maps', 'tessera', 'tiles', 'tools'];
const singleFiles = [
  'index.html',
  'package-lock.json',
  'package.json',
  'settings.ts',
  'svelte.config.js',
  'tsconfig.json',
  'vite.config.ts',
];

/** All files that the build is made of, as paths below the project's folder and always in the same order. */
export function listSources(root) {
  const found = folders.flatMap((folder) =>
    readdirSync(resolve(root, folder), { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile())
      .map((entry) => relative(root, resolve(entry.parentPath, entry.name))),
  );
  return [...singleFiles, ...found].sort();
}
