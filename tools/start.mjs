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

const server = spawn(process.execPath, ['--import', 'tsx', 'sandbox/main.ts'], {
  cwd: root,
  stdio: 'inherit',
});
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => server.kill(signal));
server.on('exit', (code) => process.exit(code ?? 0));
