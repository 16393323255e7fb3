import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
// @ts-expect-error plain JavaScript, so that the start scripts run before anything is installed
import { listSources } from './sources.mjs';

/** `KOVRA_BUILT` is none: it only tells the tests that the build is fresh. */
const isSetting = ([name]: [string, unknown]) => name.startsWith('KOVRA_') && name !== 'KOVRA_BUILT';

/** What tells this build from every other one that browsers may have kept: it follows from the settings and all sources. */
export function findBuildId(
  environment: Record<string, string | undefined> = process.env,
  root = resolve(import.meta.dirname, '..'),
): string {
  const settings = Object.entries(environment).filter(isSetting).sort();
  const hash = createHash('sha1').update(JSON.stringify(settings));
  for (const path of listSources(root) as string[]) {
    const content = readFileSync(resolve(root, path));
    hash.update(`\n${path} ${content.length}\n`).update(content);
  }
  return hash.digest('hex').slice(0, 10);
}
