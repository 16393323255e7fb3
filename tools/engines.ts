import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';

const names: Record<string, string> = {
  chrome: 'Chrome',
  firefox: 'Firefox',
  ios_saf: 'iOS',
  safari: 'Safari',
};

const { browserslist } = JSON.parse(
  readFileSync(resolve(import.meta.dirname, '../package.json'), 'utf8'),
) as {
  browserslist: string[];
};

/** The oldest engines that run the app, by the list in `package.json`, which the linter reads too. */
const oldestEngines = browserslist.map((entry) => {
  const [, engine = '', version = ''] = /^(\w+) >= ([\d.]+)$/.exec(entry) ?? [];
  const name = names[engine];
  if (!name) throw new Error(`package.json: expected a line such as "chrome >= 102", not "${entry}"`);
  return { name, version };
});

/** As the bundler wants them. */
export const buildTargets = oldestEngines.map(({ name, version }) => name.toLowerCase() + version);

/** For people: `Chrome 102, Firefox 115`. */
export const engineList = oldestEngines
  .map(({ name, version }) => `${name} ${parseFloat(version)}`)
  .join(', ');
