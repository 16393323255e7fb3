/*
 * Runs the build, static checks and unit tests side by side, then the browser and app suites in
 * turn, and exits with the summed result.
 */
import { rmSync } from 'node:fs';
import { requireChromium } from './chromium.mjs';
import { installPackages } from './install.mjs';
import { check, end, results, suite } from './testRun.mjs';

try {
  installPackages();
  // Set before any command starts, because `run` copies this environment into each child.
  process.env.CHROMIUM = requireChromium();
} catch (error) {
  console.error(error.message);
  process.exit(1);
}

rmSync(results, { recursive: true, force: true });
const built = check('build', ['vite', 'build', '--logLevel', 'warn']);
await Promise.all([
  check('types', [
    'svelte-check',
    '--tsconfig',
    './tsconfig.json',
    '--fail-on-warnings',
    '--output',
    'machine',
  ]),
  check('lint', ['eslint', '.', '--max-warnings', '0']),
  check('import layers', [
    'depcruise',
    '--config',
    '.dependency-cruiser.cjs',
    'core',
    'tessera',
    'plugins',
    'sandbox',
    'tests',
  ]),
  suite('unit'),
  built,
]);
await suite('browser');
// Awaits the same promise again; a failed build is already counted, so the app suite is skipped.
if (await built) await suite('app', { KOVRA_BUILT: '1' });
end();
