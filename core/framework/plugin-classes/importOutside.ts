import { failWhenStalled, readBody } from '../../foundation/network/stalling';
import { $ } from '../../foundation/utils';

/** Modules that have come, or are on their way, by their address. */
const modules = new Map<string, Promise<unknown>>();

/** Leaves the file in the browser's cache. A server that stalls is given up, and what it might still send never runs. */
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
async function importRewritten(source: string): Promise<unknown> {
  const map = JSON.parse($('script[type="importmap"]')!.textContent!) as { imports: Record<string, string> };
  const rewritten = source.replace(
    /(\b(?:from|import)[\s(]*)(["'])(@\w+)\2/g,
    (whole, before: string, quote: string, name: string) =>
      name in map.imports
        ? before + quote + new URL(map.imports[name]!, document.baseURI).href + quote
        : whole,
  );
  const copy = URL.createObjectURL(new Blob([rewritten], { type: 'text/javascript' }));
  try {
    return await import(/* @vite-ignore */ copy);
  } finally {
    URL.revokeObjectURL(copy);
  }
}

async function load(url: string): Promise<unknown> {
  // A browser gives up no import, and whoever asks for the same address gets the one that waits: it begins with the file there.
  const source = await fetchSource(url);
  return HTMLScriptElement.supports('importmap') ? import(/* @vite-ignore */ url) : importRewritten(source);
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
