/**
 * Measures the app beside a yardstick and prints ratios, since machines differ: `npm run bench [-- SUBJECT ...]`.
 * Each subject is a file in `bench/subjects`. Times are medians. The browser's cache is off; only the start on a poor
 * line begins with an empty one, and is measured once more with what is in it by then.
 */
import { readdirSync } from 'node:fs';
import { buildApp } from './build.mjs';

const known = readdirSync(new URL('bench/subjects', import.meta.url)).map((file) =>
  file.replace(/\.mjs$/, ''),
);
const wanted = process.argv.slice(2);
const unknown = wanted.find((name) => !known.includes(name));
if (unknown) {
  console.error(`There is no benchmark "${unknown}". Choose from: ${known.join(', ')}.`);
  process.exit(1);
}

if (!process.env.KOVRA_BUILT && buildApp() !== 0) process.exit(1);
const { runSubject } = await import('./bench/harness.mjs');

let hasFailed = false;
for (const name of wanted.length ? wanted : known) {
  console.log(`\n── ${name}`);
  try {
    await runSubject(await import(`./bench/subjects/${name}.mjs`));
  } catch (error) {
    hasFailed = true;
    console.log(`${name} could not be measured: ${error.message}`);
  }
}
process.exit(hasFailed ? 1 : 0);
