/*
 * Serves album files from disk, whole or as the single byte range a request names. A path of the
 * wrong form and a file that cannot be read give the same 404.
 */
import { readFile } from 'node:fs/promises';
import { RequestError, type Role } from '../../server/routes';

const types: Record<string, string> = {
  gif: 'image/gif',
  mp4: 'video/mp4',
  png: 'image/png',
  webp: 'image/webp',
};

/** The pictures and films in `sandbox/albums`, which scripts in `tools` make. */
export const albums: Role = () => ({
  'GET /albums/*': async ({ params, headers }) => {
    const missing = new RequestError(404, `The albums have no "${params.rest}"`);
    // One folder and one file name, neither with a dot, so `..` does not match.
    const [path, suffix] = /^\w+\/[\w-]+\.(gif|mp4|png|webp)$/.exec(params.rest!) ?? [];
    if (!path) throw missing;
    const file = await readFile(new URL(`../../albums/${path}`, import.meta.url)).catch(() =>
      Promise.reject(missing),
    );
    const whole = { type: types[suffix!], maxAgeSeconds: 86_400 };
    // Some browsers play only what they can ask for in parts.
    const range = /^bytes=(\d+)-(\d*)$/.exec(headers.range ?? '');
    if (!range) return { ...whole, body: file };
    // Both ends are inclusive and the end is capped. Of a file of 1000 bytes, `bytes=900-2000`
    // gives 900 to 999, and `bytes=900-` the same.
    const [start, end] = [Number(range[1]), Math.min(Number(range[2] || Infinity), file.length - 1)];
    if (start > end) throw new RequestError(416, `The file has ${file.length} bytes`);
    const part = { 'Content-Range': `bytes ${start}-${end}/${file.length}` };
    return { ...whole, status: 206, body: file.subarray(start, end + 1), headers: part };
  },
});
