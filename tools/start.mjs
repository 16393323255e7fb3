import { spawn } from 'node:child_process';
import { buildApp } from './build.mjs';
import { installPackages, root } from './install.mjs';

try {
  installPackages();
} catch (error) {
  console.error(error.message);
  process.exit(1);
}

const buildStatus = buildApp();
if (buildStatus !== 0) process.exit(buildStatus);

// Left to themselves, the heap and each drawing thread's allocator keep what the machine can spare.
const server = spawn(process.execPath, ['--max-old-space-size=768', '--import', 'tsx', 'sandbox/main.ts'], {
  cwd: root,
  env: { MALLOC_ARENA_MAX: '2', ...process.env },
  stdio: 'inherit',
});
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => server.kill(signal));
server.on('exit', (code) => process.exit(code ?? 0));
