import { servers } from '../../foundation/network/servers';

declare const __KOVRA_PATCH_KEY__: string;

const algorithm = { name: 'ECDSA', namedCurve: 'P-256' };

const fromBase64 = (text: string) =>
  Uint8Array.from(atob(text.trim()), (character) => character.charCodeAt(0));

async function isSigned(script: ArrayBuffer, signature: string, publicKey: string): Promise<boolean> {
  const key = await crypto.subtle.importKey('spki', fromBase64(publicKey), algorithm, false, ['verify']);
  return crypto.subtle.verify({ ...algorithm, hash: 'SHA-256' }, key, fromBase64(signature), script);
}

async function download(address: string): Promise<Response> {
  const response = await fetch(address, { redirect: 'error' });
  if (!response.ok) throw new Error(`${address}: status ${response.status}`);
  return response;
}

/**
 * Runs the maker's script for this start. Only a build with a public key asks for one, and only a script with a
 * fitting signature runs.
 */
export async function loadPatch(publicKey = __KOVRA_PATCH_KEY__): Promise<void> {
  if (!publicKey) return;
  try {
    const refTime = new Date().toISOString().slice(0, 16);
    const address = `${servers.webSite}/patch/v9/patch.js`;
    const [script, signature] = await Promise.all([
      download(`${address}?refTime=${refTime}`).then((response) => response.arrayBuffer()),
      download(`${address}.sig?refTime=${refTime}`).then((response) => response.text()),
    ]);
    if (!(await isSigned(script, signature, publicKey))) throw new Error('The signature does not fit');
    const url = URL.createObjectURL(new Blob([script], { type: 'text/javascript' }));
    try {
      await import(/* @vite-ignore */ url);
    } finally {
      URL.revokeObjectURL(url);
    }
  } catch (error) {
    console.error('Failed to load/run patch', error);
  }
}
