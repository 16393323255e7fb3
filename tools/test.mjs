import { spawn } from 'node:child_process';
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { resolve } from 'node:path';
import { requireChromium } from './chromium.mjs';
import { installPackages, root } from './install.mjs';

let chromium;
try {
  installPackages();
  chromium = requireChromium();
} catch (error) {
  console.error(error.message);
  process.exit(1);
}

const results = resolve(root, '.cache/test-results');
rmSync(results, { recursive: true, force: true });
mkdirSync(results, { recursive: true });

const counts = { passed: 0, failed: 0 };

/** Runs a command, prints its output when it ends, and yields whether it succeeded. */
function run(name, command, env = {}) {
  const startedAt = Date.now();
  return new Promise((done) => {
    const child = spawn('npx', command, {
      cwd: root,
      env: { ...process.env, CHROMIUM: chromium, NO_COLOR: '1', FORCE_COLOR: undefined, ...env },
    });
    let output = '';
    child.stdout.on('data', (text) => (output += text));
    child.stderr.on('data', (text) => (output += text));
    child.on('exit', (code) => {
      const seconds = ((Date.now() - startedAt) / 1000).toFixed(0);
      console.log(`\n── ${name}: ${code === 0 ? 'passed' : 'FAILED'} (${seconds} s)`);
      if (output.trim()) console.log(output.trimEnd());
      done(code === 0);
    });
  });
}

async function check(name, command) {
  counts[(await run(name, command)) ? 'passed' : 'failed'] += 1;
}

async function suite(project, env) {
  const file = resolve(results, `${project}.json`);
  const succeeded = await run(
    `${project} tests`,
    ['vitest', 'run', '--project', project, '--reporter=dot', '--reporter=json', `--outputFile.json=${file}`],
    env,
  );
  let failed = 0;
  try {
    const result = JSON.parse(readFileSync(file, 'utf8'));
    counts.passed += result.numPassedTests;
    failed = result.numFailedTests;
  } catch {
    // No result file: the run itself broke, which counts as one failure below.
  }
  counts.failed += succeeded ? 0 : Math.max(failed, 1);
}

const built = run('build', ['vite', 'build', '--logLevel', 'warn']);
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
  built.then((succeeded) => (counts[succeeded ? 'passed' : 'failed'] += 1)),
]);
await suite('browser');
if (await built) await suite('app', { KOVRA_BUILT: '1' });

console.log(`\n${counts.passed} passed, ${counts.failed} failed`);
process.exit(counts.failed === 0 ? 0 : 1);
