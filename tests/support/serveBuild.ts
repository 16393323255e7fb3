import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import type { TestProject } from 'vitest/node';
import { build } from 'vite';
import { built, serveApp } from '../../sandbox/server/serveApp';

declare module 'vitest' {
  interface ProvidedContext {
    appUrl: string;
  }
}

/** Serves the built app for the whole run; `KOVRA_BUILT` says that the build is fresh. */
export default async function serveBuild(project: TestProject) {
  const root = resolve(import.meta.dirname, '../..');
  if (!process.env.KOVRA_BUILT || !existsSync(resolve(built, 'index.html'))) {
    await build({ root, logLevel: 'warn' });
  }
  const { server, url } = await serveApp(0);
  project.provide('appUrl', url);
  return () => {
    server.closeAllConnections();
    server.close();
  };
}
