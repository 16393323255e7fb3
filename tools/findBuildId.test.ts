/*
 * Holds `findBuildId` to its promise on two throwaway copies of the project: equal settings and
 * sources give equal ids in any folder, and a change in either gives another. The test runs in
 * order, as it first compares equal copies and then alters one.
 */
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
    // Only files at the top are written, with their path as content; of the others just the
    // folders exist, among them `lang` for the test.
    if (dirname(path) === '.') writeFileSync(join(copy, path), path);
  }
  return copy;
}

test('builds have the same id only while neither settings nor code differ, wherever they are made', () => {
  const settings = { KOVRA_TILES: 'https://tiles.example', KOVRA_X_ACCOUNT: 'map' };
  const [first, second] = [copyProject(), copyProject()];
  const id = findBuildId(settings, first);
  const { KOVRA_TILES, KOVRA_X_ACCOUNT } = settings;
  // Neither the order of settings nor `HOME` or `KOVRA_BUILT` may count.
  expect(findBuildId({ KOVRA_X_ACCOUNT, HOME: '/home', KOVRA_TILES, KOVRA_BUILT: '1' }, second)).toBe(id);
  writeFileSync(join(second, 'lang/de.ts'), 'export default {}');
  const others = [{}, { KOVRA_TILES }, settings].flatMap((settings) => [
    findBuildId(settings, first),
    findBuildId(settings, second),
  ]);
  // Three sets of settings times two differing copies.
  expect(new Set(others).size).toBe(6);
});
