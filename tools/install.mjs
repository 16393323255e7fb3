import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';

export const root = resolve(import.meta.dirname, '..');

/** Installs the packages when there are none or when the lock file has changed since. */
export function installPackages() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    throw new Error(`Kovra needs Node 20.19 or newer; this is ${process.versions.node}.`);
  }
  const lock = readFileSync(resolve(root, 'package-lock.json'), 'utf8');
  const mark = resolve(root, 'node_modules/.kovra-lock');
  if (existsSync(mark) && readFileSync(mark, 'utf8') === lock) return;
  console.log('Installing packages …');
  // Also where production is set, which would leave out the tools.
  execFileSync('npm', ['ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
  });
  writeFileSync(mark, lock);
}
