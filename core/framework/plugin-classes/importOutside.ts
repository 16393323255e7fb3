import { $ } from '../../foundation/utils';

/**
 * Imports a plugin that somebody else wrote, which is one file. Engines without import maps don't know its names for the
 * core and the map, so there it gets their addresses.
 */
export async function importOutside<Module>(url: string): Promise<Module> {
  if (HTMLScriptElement.supports('importmap')) return import(/* @vite-ignore */ url) as Promise<Module>;
  const answer = await fetch(url);
  if (!answer.ok) throw new Error(`${url} answers ${answer.status}`);
  const map = JSON.parse($('script[type="importmap"]')!.textContent!) as { imports: Record<string, string> };
  const source = (await answer.text()).replace(
    /(\b(?:from|import)[\s(]*)(["'])(@\w+)\2/g,
    (whole, before: string, quote: string, name: string) =>
      name in map.imports
        ? before + quote + new URL(map.imports[name]!, document.baseURI).href + quote
        : whole,
  );
  const copy = URL.createObjectURL(new Blob([source], { type: 'text/javascript' }));
  try {
    return (await import(/* @vite-ignore */ copy)) as Module;
  } finally {
    URL.revokeObjectURL(copy);
  }
}
