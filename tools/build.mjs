import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { root } from './install.mjs';
import { listSources } from './sources.mjs';

/** The build that is served on this machine. `npm run build` has a place of its own, `dist`, for what goes out. */
export const appFolder = resolve(root, '.cache/app');

const page = resolve(appFolder, 'index.html');
/** Outside of the folder, which is served. */
const mark = resolve(root, 'node_modules/.kovra-build');

/** What the build depends on, and the page that came of it. */
function describeBuild() {
  const hash = createHash('sha1');
  for (const path of listSources(root)) {
    const { size, mtimeMs } = statSync(resolve(root, path));
    hash.update(`${path} ${size} ${mtimeMs}\n`);
  }
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('KOVRA_'));
  hash.update(JSON.stringify(settings.sort()));
  hash.update(spawnSync('git', ['rev-parse', 'HEAD'], { cwd: root }).stdout ?? '');
  if (existsSync(page)) hash.update(`${statSync(page).mtimeMs}`);
  return hash.digest('hex');
}

/** Builds the app unless it has been built from just these files and settings. Yields the exit code. */
export function buildApp() {
  if (existsSync(page) && existsSync(mark) && readFileSync(mark, 'utf8') === describeBuild()) return 0;
  console.log('Building …');
  const build = spawnSync('npx', ['vite', 'build', '--logLevel', 'warn'], { cwd: root, stdio: 'inherit' });
  if (build.status === 0) writeFileSync(mark, describeBuild());
  return build.status ?? 1;
}
