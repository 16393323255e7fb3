import { spawn } from 'node:child_process';
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { resolve } from 'node:path';
import { root } from './install.mjs';

/** What failed tests leave to look at, too. */
export const results = resolve(root, '.cache/test-results');

const counts = { passed: 0, failed: 0 };

/** Runs a command, prints its output when it ends, and yields whether it succeeded. */
function run(name, command, env = {}) {
  const startedAt = Date.now();
  return new Promise((done) => {
    const child = spawn('npx', command, {
      cwd: root,
      env: { ...process.env, NO_COLOR: '1', FORCE_COLOR: undefined, ...env },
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

/** Counts as one test. */
export async function check(name, command) {
  const succeeded = await run(name, command);
  counts[succeeded ? 'passed' : 'failed'] += 1;
  return succeeded;
}

/** The tests of one of Vitest's projects. */
export async function suite(project, env) {
  mkdirSync(results, { recursive: true });
  const file = resolve(results, `${project}.json`);
  rmSync(file, { force: true });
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

/** Prints how many passed and failed, as the last line, and ends the process. */
export function end() {
  console.log(`\n${counts.passed} passed, ${counts.failed} failed`);
  process.exit(counts.failed === 0 ? 0 : 1);
}
