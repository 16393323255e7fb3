import { createHash } from 'node:crypto';
import { cpSync, readFileSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { svelte } from '@sveltejs/vite-plugin-svelte';
import { defineConfig, type Plugin } from 'vite';
import type { Sandbox } from './sandbox/server/createSandbox.ts';
import { groupChunks } from './tools/chunks.ts';
import { compressFolder } from './tools/compress.ts';
import { buildTargets } from './tools/engines.ts';
import { notices } from './tools/notices.ts';
import { desktopPagePath, fillPage, toDesktopPage } from './tools/page.ts';
import { pluginFolders } from './tools/pluginFolders.ts';
// @ts-expect-error plain JavaScript, so that the start scripts run before anything is installed
import { appFolder } from './tools/build.mjs';
import { assetsFolder, buildConstants } from './tools/buildConstants.ts';
import { styleFallbacks } from './tools/styleFallbacks.ts';
import { translations } from './tools/translations.ts';
import { writePolicy } from './tools/writePolicy.ts';

const root = import.meta.dirname;
const langFolder = resolve(root, 'lang') + '/';

/** Fills the page's settings and binds the two published specifiers to the entries that the page itself uses. */
function page(): Plugin {
  let dev = true;
  let output = '';
  return {
    name: 'kovra-page',
    configResolved(config) {
      dev = config.command === 'serve';
      output = resolve(root, config.build.outDir);
    },
    transformIndexHtml: { order: 'pre', handler: (html) => fillPage(html, dev) },
    configureServer(server) {
      server.middlewares.use((request, response, next) => {
        if (!request.url?.startsWith(desktopPagePath)) return next();
        const html = toDesktopPage(readFileSync(resolve(root, 'index.html'), 'utf8'));
        server.transformIndexHtml('/index.html', html).then((text) => {
          response.setHeader('content-type', 'text/html');
          response.end(text);
        }, next);
      });
    },
    async writeBundle() {
      await compressFolder(output);
      const html = readFileSync(resolve(output, 'index.html'), 'utf8');
      writeFileSync(resolve(output, 'content-security-policy.txt'), writePolicy(html));
      for (const folder of ['img', 'tiles'])
        cpSync(resolve(root, folder), resolve(output, folder), { recursive: true });
    },
  };
}

/** Marks the page with the names of all its files, which tell what is in them: so a running app can see that it is replaced. */
const buildMark: Plugin = {
  name: 'kovra-build-mark',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(html, { bundle = {} }) {
      const mark = createHash('sha1').update(Object.keys(bundle).sort().join()).digest('hex').slice(0, 12);
      return html.replace('<html ', `<html data-build="${mark}" `);
    },
  },
};

/**
 * Serves the sample back end from the development server and to the browser tests, which may never ask for it.
 * Browsers that run tests side by side each have one of their own: faults and accounts are state.
 */
export function sandbox(): Plugin {
  return {
    name: 'kovra-sandbox',
    configureServer(server) {
      const sandboxes = new Map<string, Promise<Sandbox>>();
      const load = async () => {
        const module = await server.ssrLoadModule('/sandbox/server/createSandbox.ts');
        return (module as typeof import('./sandbox/server/createSandbox.ts')).createSandbox();
      };
      const getSandbox = (testRun: string) => {
        const loaded = sandboxes.get(testRun) ?? load();
        sandboxes.set(testRun, loaded);
        return loaded;
      };
      if (!process.env.VITEST) {
        server.httpServer?.once('listening', () => {
          getSandbox('').then((loaded) => loaded.warmUp(), console.error);
        });
      }
      server.middlewares.use((request, response, next) => {
        if (!request.url?.startsWith('/sandbox/')) return next();
        const testRun = /[?&]sessionId=([\w-]+)/.exec(request.headers.referer ?? '')?.[1] ?? '';
        getSandbox(testRun).then(({ handle }) => handle(request, response, next), next);
      });
    },
  };
}

/** Lets the app bring the files of its screens in place of the bundler's own helper. */
const codeLoader: Plugin = {
  name: 'kovra-code-loader',
  apply: 'build',
  enforce: 'pre',
  load: {
    order: 'pre',
    filter: { id: /vite\/preload-helper\.js$/ },
    handler: () =>
      `export { importWith as __vitePreload } from '${resolve(root, 'core/foundation/network/importWith.ts')}';`,
  },
};

/**
 * Every start calls hundreds of functions of these files, and engines read each one when it is called. Those that know
 * this mark in a file's first line read them all beforehand, beside the page's own work.
 */
const readAhead: Plugin = {
  name: 'kovra-read-ahead',
  apply: 'build',
  generateBundle: {
    order: 'post',
    handler(_options, bundle) {
      for (const name of ['core', 'start']) {
        const file = Object.values(bundle).find((file) => file.type === 'chunk' && file.name === name);
        if (file?.type !== 'chunk')
          return this.error(`There is no file "${name}" whose functions could be read ahead`);
        file.code = `//# allFunctionsCalledOnLoad\n${file.code}`;
      }
    },
  },
};

const { page: pageNotices, workers: workerNotices } = notices();

export default defineConfig({
  plugins: [
    codeLoader,
    svelte(),
    page(),
    buildMark,
    readAhead,
    pluginFolders(),
    translations(),
    pageNotices,
    sandbox(),
  ],
  publicDir: false,
  css: { postcss: { plugins: [styleFallbacks] } },
  cacheDir: '.cache/vite',
  resolve: {
    alias: [
      { find: '@kovraCore', replacement: resolve(root, 'core/index.ts') },
      { find: '@kovraPageFree', replacement: resolve(root, 'core/pageFree.ts') },
      { find: '@tessera', replacement: resolve(root, 'tessera/index.ts') },
      // Without the code of its workers, which `tessera/map/engineWorker.ts` loads once they get work.
      { find: /^maplibre-gl$/, replacement: 'maplibre-gl/dist/maplibre-gl-csp.js' },
    ],
  },
  define: Object.fromEntries(
    Object.entries(buildConstants).map(([name, value]) => [name, JSON.stringify(value)]),
  ),
  server: {
    port: Number(process.env.PORT ?? 8080),
    strictPort: true,
    watch: { ignored: ['dist', 'img', 'tiles'].map((folder) => resolve(root, folder, '**')) },
  },
  worker: {
    format: 'es',
    plugins: () => [workerNotices],
    rollupOptions: { output: { entryFileNames: `${assetsFolder}/[name].js` } },
  },
  build: {
    outDir: appFolder as string,
    target: buildTargets,
    assetsInlineLimit: 2048,
    chunkSizeWarningLimit: 1500,
    rollupOptions: {
      checks: { bundlerTimings: false },
      preserveEntrySignatures: 'allow-extension',
      input: {
        page: resolve(root, 'index.html'),
        core: resolve(root, 'core/index.ts'),
        tessera: resolve(root, 'tessera/index.ts'),
      },
      output: {
        entryFileNames: `${assetsFolder}/[name].js`,
        codeSplitting: groupChunks(),
        chunkFileNames: ({ facadeModuleId, name: group }) => {
          // The texts stand where `trans.getUrlOfLangFile` says.
          const table = facadeModuleId?.startsWith(langFolder) && facadeModuleId.slice(langFolder.length, -3);
          const plugin = facadeModuleId && /\/plugins\/([^/]+)\/index\.ts$/.exec(facadeModuleId)?.[1];
          // The bundler names a chunk of several screens after all of them.
          const chunk = plugin ? `plugins/${plugin}` : `chunks/${group.replace(/~.*/, '')}`;
          return `${assetsFolder}/${table ? `lang/${table}` : `${chunk}-[hash]`}.js`;
        },
        assetFileNames: `${assetsFolder}/assets/[name]-[hash][extname]`,
      },
    },
  },
});
