import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import type { Plugin, Rolldown } from 'vite';

const root = resolve(import.meta.dirname, '..');
/** Beside the page. */
const fileName = 'LICENCES.txt';
/** Their pictures and data are in the build. */
const ownFolders = ['img', 'sandbox/maps'];
/** Helpers of compilers, whose licence asks for none. */
const withoutNotice = ['tslib'];

/** The folder of the package that a module comes from; the bundlers' own modules begin with their name. */
function findPackage(moduleId: string): string | undefined {
  const bundler = /^\0(vite|rolldown)\//.exec(moduleId)?.[1];
  return bundler
    ? resolve(root, 'node_modules', bundler)
    : /^.*\/node_modules\/(?:@[^/]+\/)?[^/]+/.exec(moduleId)?.[0];
}

interface PackageFile {
  name: string;
  version: string;
  dependencies?: Record<string, string>;
}

const readPackageFile = (folder: string) =>
  JSON.parse(readFileSync(resolve(folder, 'package.json'), 'utf8')) as PackageFile;

function findInstalled(name: string, folder: string): string {
  const found = resolve(folder, 'node_modules', name);
  if (existsSync(found)) return found;
  if (folder === dirname(folder))
    throw new Error(`The build holds code of "${name}", which is not installed`);
  return findInstalled(name, dirname(folder));
}

/** What the package needs, and what that needs; packages of types leave nothing in the code. */
function findDependencies(folder: string): string[] {
  return Object.keys(readPackageFile(folder).dependencies ?? {})
    .filter((name) => !name.startsWith('@types/'))
    .map((name) => findInstalled(name, folder))
    .flatMap((dependency) => [dependency, ...findDependencies(dependency)]);
}

/** The packages whose code is in the published file with this source map, and those in their published files. */
function findMapped(map: string, folder: string): string[] {
  const { sources } = JSON.parse(readFileSync(map, 'utf8')) as { sources: string[] };
  const found = sources.flatMap((source) => {
    const [, name, file] = /.*node_modules\/((?:@[^/]+\/)?[^/]+)\/(.+)/.exec(source) ?? [];
    if (!name || withoutNotice.includes(name)) return [];
    const inner = findInstalled(name, folder);
    const innerMap = resolve(inner, `${file}.map`);
    return existsSync(innerMap) ? [inner, ...findMapped(innerMap, inner)] : [inner];
  });
  return [...new Set(found)];
}

/** The folders of all packages with code in these modules. */
export function findPackages(
  moduleIds: readonly string[],
  getImports: (moduleId: string) => readonly string[],
): string[] {
  const folders = new Set(moduleIds.map(findPackage).filter((folder) => folder !== undefined));
  return [...folders].flatMap((folder) => {
    const own = moduleIds.filter((id) => id.startsWith(`${folder}/`));
    const maps = own.map((id) => `${id.replace(/\?.*/, '')}.map`).filter((map) => existsSync(map));
    if (maps.length) return [folder, ...maps.flatMap((map) => findMapped(map, folder))];
    // A package that takes nothing from others has been published with their code in it.
    const isWhole =
      own.length && own.flatMap(getImports).every((id) => [folder, undefined].includes(findPackage(id)));
    return isWhole ? [folder, ...findDependencies(folder)] : [folder];
  });
}

/** The terms of a package, from a file of their own or the end of its description. */
export function readLicence(folder: string): string {
  const read = (name: RegExp) => {
    const file = readdirSync(folder).find((file) => name.test(file));
    return file ? readFileSync(resolve(folder, file), 'utf8') : '';
  };
  // Bundlers add the licences of what they themselves are made of.
  const [own] = read(/^(licen[cs]e|copying)/i).split(/^# .*bundled dependencies/im);
  const text = own || /^#+ *licen[cs]e.*\n([^]*copyright[^]*)/im.exec(read(/^readme/i))?.[1];
  if (!text)
    throw new Error(`The build holds code of ${folder}, which comes without the text of its licence`);
  return text.trim();
}

function writeNotices(packages: string[]): string {
  const ofFiles = ownFolders.flatMap((folder) =>
    readdirSync(resolve(root, folder), { recursive: true, encoding: 'utf8' })
      .filter((path) => /licen[cs]e|gpl/i.test(path))
      .map((path) => [`${folder}/${path}`, readFileSync(resolve(root, folder, path), 'utf8').trim()]),
  );
  const ofPackages = packages.map((folder) => {
    const { name, version } = readPackageFile(folder);
    return [`${name} ${version}`, readLicence(folder)];
  });
  const line = '='.repeat(80);
  const sections = [...ofFiles.sort(), ...ofPackages.sort()].map(
    ([title, text]) => `${line}\n${title}\n${line}\n\n${text}\n`,
  );
  return ['Kovra holds pictures, data and code of others, under these licences.\n', ...sections].join('\n');
}

/**
 * Puts the licences of all that the build has from others beside its page. The workers' code is bundled by itself, and
 * before the page's.
 */
export function notices(): { page: Plugin; workers: Plugin } {
  const packages = new Set<string>();
  const collect = (context: Rolldown.PluginContext, bundle: Rolldown.OutputBundle) => {
    const moduleIds = Object.values(bundle).flatMap((file) => (file.type === 'chunk' ? file.moduleIds : []));
    const getImports = (id: string) => context.getModuleInfo(id)?.importedIds ?? [];
    for (const folder of findPackages(moduleIds, getImports)) packages.add(folder);
  };
  return {
    workers: {
      name: 'kovra-notices-of-workers',
      generateBundle(_options, bundle) {
        collect(this, bundle);
      },
    },
    page: {
      name: 'kovra-notices',
      apply: 'build',
      transformIndexHtml: () => [
        { tag: 'link', attrs: { rel: 'license', href: `/${fileName}` }, injectTo: 'head' },
      ],
      generateBundle(_options, bundle) {
        collect(this, bundle);
        this.emitFile({ type: 'asset', fileName, source: writeNotices([...packages]) });
      },
    },
  };
}
