import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { findBuildId } from './findBuildId';
// @ts-expect-error plain JavaScript, so that the start scripts run before anything is installed
import { listSources } from './sources.mjs';

/** The project's folders, nearly empty. */
function copyProject(): string {
  const copy = mkdtempSync(join(tmpdir(), 'project-'));
  onTestFinished(() => rmSync(copy, { recursive: true }));
  for (const path of listSources(resolve(import.meta.dirname, '..')) as string[]) {
    mkdirSync(join(copy, dirname(path)), { recursive: true });
    if (dirname(path) === '.') writeFileSync(join(copy, path), path);
  }
  return copy;
}

test('a build has an id of its own once its settings or its code differ, wherever it is made', () => {
  const settings = { KOVRA_TILES: 'https://tiles.example', KOVRA_X_ACCOUNT: 'map' };
  const [first, second] = [copyProject(), copyProject()];
  const id = findBuildId(settings, first);
  const { KOVRA_TILES, KOVRA_X_ACCOUNT } = settings;
  expect(findBuildId({ KOVRA_X_ACCOUNT, HOME: '/home', KOVRA_TILES, KOVRA_BUILT: '1' }, second)).toBe(id);
  writeFileSync(join(second, 'lang/de.ts'), 'export default {}');
  const others = [findBuildId(settings, second), findBuildId({ KOVRA_TILES }, first)];
  expect(new Set([id, ...others, '3fc4']).size).toBe(4);
  expect(findBuildId({ HOME: '/home', KOVRA_BUILT: '1' }, second)).toBe('3fc4');
});
