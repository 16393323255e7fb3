import { afterEach, expect, test, vi } from 'vitest';
import { servers } from '../../foundation/network/servers';
import { loadPatch } from './startupPatch';

const algorithm = { name: 'ECDSA', namedCurve: 'P-256' };
const toBase64 = (bytes: ArrayBuffer) => btoa(String.fromCharCode(...new Uint8Array(bytes)));
const upload = (file: string, body: string) =>
  fetch(`${servers.webSite}/patch/v9/${file}`, { method: 'PUT', body });

async function publish(script: string, signedScript: string | null): Promise<string> {
  const keys = await crypto.subtle.generateKey(algorithm, true, ['sign', 'verify']);
  const signature =
    signedScript === null
      ? ''
      : toBase64(
          await crypto.subtle.sign(
            { ...algorithm, hash: 'SHA-256' },
            keys.privateKey,
            new TextEncoder().encode(signedScript),
          ),
        );
  await upload('patch.js', script);
  await upload('patch.js.sig', signature);
  return toBase64(await crypto.subtle.exportKey('spki', keys.publicKey));
}

const script = 'globalThis.patches = (globalThis.patches ?? 0) + 1';
const countPatches = () => (globalThis as { patches?: number }).patches ?? 0;

afterEach(() => {
  vi.restoreAllMocks();
  delete (globalThis as { patches?: number }).patches;
});

test.each<[string, string | null, boolean, number]>([
  ['a good signature', script, true, 1],
  ['the signature of another script', 'globalThis.patches = 0', true, 0],
  ['no signature', null, true, 0],
  ['a build without a key', script, false, 0],
])('with %s', async (_, signedScript, hasKey, runs) => {
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  const key = await publish(script, signedScript);
  await loadPatch(hasKey ? key : '');
  expect(countPatches()).toBe(runs);
  expect(complaints).toHaveBeenCalledTimes(hasKey && !runs ? 1 : 0);
});
