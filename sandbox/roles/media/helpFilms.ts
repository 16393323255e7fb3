import { readFile } from 'node:fs/promises';
import { RequestError, type Role, type Route } from '../../routes';

const names = ['FAVS-mobile1.gif', 'FAVS-Desktop-short.gif', 'add-alert-mobile.mp4', 'add-alert-desktop.mp4'];

const serve =
  (name: string): Route =>
  async ({ headers }) => {
    const file = await readFile(new URL(`./helpFilms/${name}`, import.meta.url));
    const whole = { type: name.endsWith('.gif') ? 'image/gif' : 'video/mp4', maxAgeSeconds: 86_400 };
    // Some browsers play only what they can ask for in parts.
    const range = /^bytes=(\d+)-(\d*)$/.exec(headers.range ?? '');
    if (!range) return { ...whole, body: file };
    const [start, end] = [Number(range[1]), Math.min(Number(range[2] || Infinity), file.length - 1)];
    if (start > end) throw new RequestError(416, `The file has ${file.length} bytes`);
    const part = { 'Content-Range': `bytes ${start}-${end}/${file.length}` };
    return { ...whole, status: 206, body: file.subarray(start, end + 1), headers: part };
  };

/** How to add a favourite and an alert; `tools/recordHelp.ts` films them. */
export const helpFilms: Role = () =>
  Object.fromEntries(names.map((name) => [`GET /albums/a/${name}`, serve(name)]));
