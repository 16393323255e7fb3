import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import type { Plugin } from 'vite';
import { supportedLanguages } from '../lang/supportedLanguages.ts';
import { assetsFolder } from './buildConstants.ts';

const folder = resolve(import.meta.dirname, '../lang');
const address = `${assetsFolder}/lang/`;
const ageTextsPath = `${assetsFolder}/ageTexts.json`;

const listGroups = () => readdirSync(folder).filter((name) => existsSync(resolve(folder, name, 'en.ts')));

const listLanguages = () => supportedLanguages.filter((language) => language !== 'en');

/** The tables' names, such as `fr` and `menu/fr`. */
const listTables = () =>
  ['', ...listGroups().map((group) => `${group}/`)].flatMap((path) =>
    listLanguages().map((code) => path + code),
  );

/** A translated table is plain JavaScript as it stands. Groups without any text have only their English one. */
function readTable(name: string): string {
  const own = resolve(folder, `${name}.ts`);
  const file = existsSync(own) ? own : resolve(own, '../en.ts');
  return readFileSync(file, 'utf8').replace(/^import type .*| satisfies .*(?=;)|\n */gm, '');
}

/** What the page tells the users of engines that can't run the core, which has the tables. */
async function writeAgeTexts(): Promise<string> {
  const read = async (language: string) => {
    const table = `data:text/javascript,${encodeURIComponent(readTable(language))}`;
    const { default: texts } = (await import(/* @vite-ignore */ table)) as typeof import('../lang/en.ts');
    const { BROWSER_SUPPORT_ERROR, GLOBE_FAILED_UPDATE, GLOBE_FAILED_WEBVIEW } = texts;
    const own = {
      lack: BROWSER_SUPPORT_ERROR,
      update: GLOBE_FAILED_UPDATE,
      updateWebView: GLOBE_FAILED_WEBVIEW,
    };
    return [language, own];
  };
  return JSON.stringify(Object.fromEntries(await Promise.all(supportedLanguages.map(read))));
}

/**
 * Puts the translated tables where `trans.getUrlOfLangFile` says. They pass by the bundler, which would list all
 * fourteen hundred of them in the core.
 */
export function translations(): Plugin {
  return {
    name: 'kovra-translations',
    configureServer(server) {
      server.middlewares.use(`/${ageTextsPath}`, (_request, response, next) => {
        writeAgeTexts().then((texts) => response.end(texts), next);
      });
      server.middlewares.use((request, response, next) => {
        const name = request.url?.split(`/${address}`)[1]?.replace(/\.js(\?.*)?$/, '');
        if (!name || !listTables().includes(name)) return next();
        response.writeHead(200, { 'content-type': 'text/javascript; charset=utf-8' }).end(readTable(name));
      });
    },
    async generateBundle() {
      this.emitFile({ type: 'asset', fileName: ageTextsPath, source: await writeAgeTexts() });
      for (const name of listTables()) {
        this.emitFile({ type: 'asset', fileName: `${address}${name}.js`, source: readTable(name) });
      }
    },
  };
}
