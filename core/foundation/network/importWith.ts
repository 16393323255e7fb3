import { HttpError } from './errors';
import { failWhenStalled, readBody } from './stalling';

/** What has come, or is on its way, by its address. */
let files: Map<string, Promise<unknown>> | undefined;

/** Leaves the file in the browser's cache, from which the import takes it. */
async function keepScript(address: string): Promise<void> {
  const answer = await failWhenStalled(fetch(address));
  // A network answers everything with its own page until the user has signed in there.
  const isPage = answer.headers.get('content-type')?.includes('text/html');
  if (!answer.ok || isPage) {
    throw new HttpError(answer.status, `${address} answers ${isPage ? 'with a page' : answer.status}`);
  }
  await readBody(answer);
}

const addStyles = (address: string): Promise<unknown> =>
  new Promise((resolve, reject) => {
    const link = document.createElement('link');
    Object.assign(link, { rel: 'stylesheet', crossOrigin: '', href: address, onload: resolve });
    link.onerror = () => {
      link.remove();
      reject(new Error(`${address} did not come`));
    };
    document.head.append(link);
  });

/** Those of the page itself. */
function listPageFiles(): [string, Promise<unknown>][] {
  const elements = document.querySelectorAll<HTMLLinkElement & HTMLScriptElement>(
    'script[src], link[rel="modulepreload"], link[rel="stylesheet"]',
  );
  return [...elements].map(({ src, href }) => [src || href, Promise.resolve()]);
}

function load(path: string): Promise<unknown> {
  files ??= new Map(listPageFiles());
  const address = new URL(import.meta.env.BASE_URL + path, document.baseURI).href;
  const known = files.get(address);
  if (known) return known;
  const file = path.endsWith('.css') ? addStyles(address) : keepScript(address);
  files.set(address, file);
  file.catch(() => files!.delete(address));
  return file;
}

/**
 * Stands around each `import()` of the build, with the files that the module needs. Browsers remember an import that has
 * failed for as long as the page lives, so it begins once all of them are there. Who calls it again asks for what is missing.
 */
export async function importWith<Module>(
  importModule: () => Promise<Module>,
  paths: readonly string[] = [],
): Promise<Module> {
  await Promise.all(paths.map(load));
  return importModule();
}
