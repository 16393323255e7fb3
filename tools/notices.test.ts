/*
 * Checks against really installed packages which folders findPackages reports for a bundled file,
 * and that readLicence finds their terms or throws. The packages must therefore be in node_modules
 * for the tests to pass.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { findPackages, readLicence } from './notices';

const packages = resolve(import.meta.dirname, '../node_modules');

test.each([
  // The last is in a file of another package.
  [
    'a file with a source map',
    'maplibre-gl/dist/maplibre-gl-csp.js',
    ['maplibre-gl', 'earcut', 'quickselect'],
  ],
  ['a file on its own', 'polygon-clipping/dist/polygon-clipping.esm.js', ['polygon-clipping', 'splaytree']],
  ['a file that is only copied', 'maplibre-gl/dist/maplibre-gl-csp-worker.js?url', ['tinyqueue']],
])('%s counts with the packages in it, and each has its licence', (_, file, expected) => {
  const found = findPackages([`${packages}/${file}`], () => []);
  // Compares the last part of the folder names, and lets further packages be found beside the
  // expected ones.
  expect(found.map((folder) => basename(folder))).toEqual(expect.arrayContaining(expected));
  for (const folder of found) expect(readLicence(folder)).toMatch(/copyright|unlicense/i);
});

test('a package whose imports are bundled by themselves counts alone', () => {
  const file = `${packages}/d3-zoom/src/index.js`;
  // The import leads to another package's folder, so d3-zoom does not count as published whole and
  // its dependencies are left out.
  expect(findPackages([file], () => [`${packages}/d3-drag/src/index.js`])).toEqual([`${packages}/d3-zoom`]);
});

test('a package without the text of its licence ends the build', () => {
  const folder = mkdtempSync(resolve(tmpdir(), 'package-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(resolve(folder, 'README.md'), '# Package\n\n## License\n\nMIT\n');
  expect(() => readLicence(folder)).toThrow('without the text of its licence');
});
