import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';

export type Table = Record<string, string>;

/** A language's tables by group; the core's group is `main`. */
export type Tables = Record<string, Table>;

const folder = import.meta.dirname;

export const groups = [
  'main',
  ...readdirSync(folder).filter((name) => existsSync(resolve(folder, name, 'en.ts'))),
];

export const getTablePath = (group: string, language: string): string =>
  resolve(folder, group === 'main' ? '' : group, `${language}.ts`);

/** For tests and tools, to which importing every table would cost a minute. A missing one is empty. */
export function readTables(language: string): Tables {
  const read = (path: string): Table => {
    if (!existsSync(path)) return {};
    const source = readFileSync(path, 'utf8').replace(/^import type .*| satisfies .*(?=;)/gm, '');
    return new Function(source.replace('export default', 'return').trim())() as Table;
  };
  return Object.fromEntries(groups.map((group) => [group, read(getTablePath(group, language))]));
}
