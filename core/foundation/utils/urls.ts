/** A path that starts with a language; the second group is the rest. */
export const seoLangRegex = /^\/(zh-TW|[a-z]{2})(|\/.*)$/;

export const startupPath = '/';

export function joinPath(a: string, b: string): string {
  return `${a.replace(/\/$/, '')}${b.startsWith('/') ? '' : '/'}${b}`;
}

export function addQs(url: string, query: string): string {
  return `${url}${url.includes('?') ? '&' : '?'}${query}`;
}

/** Sorted pairs without the missing values; encodes nothing. */
export function qs(values: Readonly<Record<string, unknown>>): string {
  return Object.entries(values)
    .filter(([, value]) => value != null)
    .map(([name, value]) => `${name}=${String(value)}`)
    .sort()
    .join('&');
}

/** No address of the app has as many. */
const mostParts = 100;

/** Undefined for a text without any `name=value`; parts that can't be decoded are left out. */
export function parseQueryString(text: string | null | undefined): Record<string, string> | undefined {
  if (!text || !/\S=\S/.test(text)) return undefined;
  const values: Record<string, string> = {};
  for (const part of text.replace(/^\?/, '').split('&', mostParts)) {
    const [name = '', value = ''] = part.split('=');
    try {
      Object.defineProperty(values, decodeURIComponent(name), {
        value: decodeURIComponent(value),
        configurable: true,
        enumerable: true,
        writable: true,
      });
    } catch {
      // A part that is not URL-encoded says nothing.
    }
  }
  return values;
}

export interface SeoUrl {
  /** The path without its language and its title for search engines. */
  purl: string;
  overlay: string | null;
}

export function parseSeoUrl(path: string): SeoUrl {
  const language = seoLangRegex.exec(path);
  const rest = language ? language[2] || '/' : path;
  const overlay = /^\/-[^/\d][^/]*-(\w+)[^/]*$/.exec(rest)?.[1];
  if (overlay) return { purl: '/', overlay };
  const inner = /^\/-(?:[^/\d][^/]*)?(\/.*)$/.exec(rest)?.[1];
  return { purl: inner ?? rest, overlay: null };
}

/** Where the parts `{x}`, `{y}` and `{z}` stand in a URL template split at "/"; -1 for one that it lacks. */
export function extractTileCoordsUrlPositionsFromParametricUrl(url: string): {
  x: number;
  y: number;
  z: number;
} {
  const parts = url.split('/');
  return { x: parts.indexOf('{x}'), y: parts.indexOf('{y}'), z: parts.indexOf('{z}') };
}

/** An address from outside that is safe to link or load: absolute, and http or https. Else undefined. */
export function toWebAddress(text: unknown): string | undefined {
  if (typeof text !== 'string') return undefined;
  try {
    const { protocol, href } = new URL(text);
    return protocol === 'http:' || protocol === 'https:' ? href : undefined;
  } catch {
    return undefined;
  }
}
