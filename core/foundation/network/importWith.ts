import { HttpError } from './errors';
import { failWhenStalled, longestSilenceMs, StallError } from './stalling';

/** What has come, or is on its way, by its address. */
type Files = Map<string, Promise<unknown>>;

/** Files that the browser's cache holds. */
let kept: Files | undefined;
/** Style sheets that are in the page. */
let styles: Files | undefined;
/** Addresses whose last answer was no file of the build: the browser may have kept it. */
const broken = new Set<string>();
/** When any file has brought something: on a slow line they hold each other up. */
let heardAt = 0;

/** Yields what ends the watch. */
function abortWhenSilent(request: AbortController): () => void {
  const startedAt = performance.now();
  const look = () => {
    const leftMs = Math.max(startedAt, heardAt) + longestSilenceMs - performance.now();
    if (leftMs > 0) timer = setTimeout(look, leftMs);
    else request.abort(new StallError());
  };
  let timer = setTimeout(look, longestSilenceMs);
  return () => clearTimeout(timer);
}

/** Leaves the file in the browser's cache, from which the page takes it. */
async function keep(address: string): Promise<void> {
  const request = new AbortController();
  const stopWatching = abortWhenSilent(request);
  const cache = broken.delete(address) ? 'reload' : 'default';
  try {
    const answer = await fetch(address, { cache, signal: request.signal });
    // A network answers everything with its own page until the user has signed in there.
    const isPage = answer.headers.get('content-type')?.includes('text/html');
    if (!answer.ok || isPage) {
      broken.add(address);
      throw new HttpError(answer.status, `${address} answers ${isPage ? 'with a page' : answer.status}`);
    }
    const reader = answer.body!.getReader();
    do heardAt = performance.now();
    while (!(await reader.read()).done);
  } finally {
    stopWatching();
  }
}

const addStyles = (address: string): Promise<unknown> => {
  const link = document.createElement('link');
  const loading = new Promise((resolve, reject) => {
    link.onerror = () => reject(new Error(`${address} did not come`));
    Object.assign(link, { rel: 'stylesheet', crossOrigin: '', href: address, onload: resolve });
    document.head.append(link);
  });
  return failWhenStalled(loading).catch((error: unknown) => {
    link.remove();
    throw error;
  });
};

/** Those of the page itself. */
function listPageFiles(): [string, Promise<unknown>][] {
  const elements = document.querySelectorAll<HTMLLinkElement & HTMLScriptElement>(
    'script[src], link[rel="modulepreload"], link[rel="stylesheet"]',
  );
  return [...elements].map(({ src, href }) => [src || href, Promise.resolve()]);
}

function loadOnce(files: Files, address: string, load: (address: string) => Promise<unknown>) {
  const known = files.get(address);
  if (known) return known;
  const file = load(address);
  files.set(address, file);
  file.catch(() => files.delete(address));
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
  const files = (kept ??= new Map(listPageFiles()));
  const sheets = (styles ??= new Map(files));
  const addresses = paths.map((path) => new URL(import.meta.env.BASE_URL + path, document.baseURI).href);
  await Promise.all(addresses.map((address) => loadOnce(files, address, keep)));
  const ownSheets = addresses.filter((address) => address.endsWith('.css'));
  const [module] = await Promise.all([
    importModule(),
    ...ownSheets.map((address) => loadOnce(sheets, address, addStyles)),
  ]);
  return module;
}
