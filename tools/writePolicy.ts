import { createHash } from 'node:crypto';
import { postFrameScript } from '../plugins/articles/reader/postFrameScript.ts';
import { articleSettings, serverSettings, signInSettings } from '../settings.ts';

const writeHash = (script: string) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`;

const isRemote = (address: string) => /^https?:/.test(address);

/**
 * The Content-Security-Policy of a built page. Scripts come only from where the page takes them; pictures and answers, among
 * these the plugins from outside, may come from anywhere over a safe line, and from `unsafeServers`.
 */
export function writePolicy(html: string, unsafeServers: string[] = []): string {
  const inlineScripts = [...html.matchAll(/<script(?![^>]*\ssrc=)[^>]*>([^]*?)<\/script>/g)].map(
    ([, code]) => code!,
  );
  const scriptHashes = [...inlineScripts, postFrameScript].map(writeHash);
  // Scripts of other makers load more from beside themselves.
  const scriptFolders = [articleSettings.postScript, signInSettings.botCheck.script]
    .filter(isRemote)
    .map((address) => new URL('.', address).href);
  const ownUnsafeServers = Object.values(serverSettings)
    .filter((address) => address.startsWith('http:'))
    .map((address) => new URL(address).origin);
  const directives = {
    'default-src': [
      "'self'",
      'blob:',
      'data:',
      'https:',
      ...new Set([...ownUnsafeServers, ...unsafeServers]),
    ],
    'script-src': ["'self'", 'blob:', ...scriptFolders, ...scriptHashes],
    'worker-src': ["'self'", 'blob:'],
    'style-src': ["'self'", "'unsafe-inline'"],
    'object-src': ["'none'"],
    'base-uri': ["'none'"],
  };
  return Object.entries(directives)
    .map(([name, sources]) => [name, ...sources].join(' '))
    .join('; ');
}
