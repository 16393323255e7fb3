import { failWhenStalled, readBody } from '../../foundation/network/stalling';
import { $ } from '../../foundation/utils';

/** Modules that have come, or are on their way, by their address. */
const modules = new Map<string, Promise<unknown>>();

/** A server that stalls is given up, and what it might still send never runs. */
async function fetchSource(url: string): Promise<string> {
  const request = new AbortController();
  try {
    const answer = await failWhenStalled(fetch(url, { signal: request.signal }));
    if (!answer.ok) throw new Error(`${url} answers ${answer.status}`);
    return new TextDecoder().decode(await readBody(answer));
  } catch (error) {
    request.abort();
    throw error;
  }
}

/** For engines without import maps, which don't know a plugin's names for the core and the map: it gets their addresses. */
function writeAddresses(source: string): string {
  const map = JSON.parse($('script[type="importmap"]')!.textContent!) as { imports: Record<string, string> };
  return source.replace(
    /(\b(?:from|import)[\s(]*)(["'])(@\w+)\2/g,
    (whole, before: string, quote: string, name: string) =>
      name in map.imports
        ? before + quote + new URL(map.imports[name]!, document.baseURI).href + quote
        : whole,
  );
}

async function load(url: string): Promise<unknown> {
  const source = await fetchSource(url);
  const code = HTMLScriptElement.supports('importmap') ? source : writeAddresses(source);
  // Told to its author by the console. It is one line, whatever the address holds.
  const name = `\n//# sourceURL=${new URL(url, document.baseURI).href}`;
  // An import of the address itself would ask the server again, and a browser gives up none that stalls.
  const copy = URL.createObjectURL(new Blob([code, name], { type: 'text/javascript' }));
  try {
    return await import(/* @vite-ignore */ copy);
  } finally {
    URL.revokeObjectURL(copy);
  }
}

/** Imports a plugin that somebody else wrote, which is one file. After a failure the next call asks for it again. */
export function importOutside<Module>(url: string): Promise<Module> {
  const known = modules.get(url);
  if (known) return known as Promise<Module>;
  const module = load(url);
  modules.set(url, module);
  module.catch(() => modules.delete(url));
  return module as Promise<Module>;
}
