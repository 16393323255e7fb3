import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';

const root = resolve(import.meta.dirname, '../..');

/** The glyphs of the icon font: `picture` is `mdi/x`, `tabler-filled/x`, or `own/x` for one drawn for this font. */
export const glyphs: { name: string; char: string; picture: string }[] = JSON.parse(
  readFileSync(resolve(import.meta.dirname, 'glyphs.json'), 'utf8'),
);

export function findPictureFile(picture: string): string {
  const [source, name] = picture.split('/');
  if (source === 'mdi') return resolve(root, `node_modules/@mdi/svg/svg/${name}.svg`);
  if (source === 'tabler-filled') return resolve(root, `node_modules/@tabler/icons/icons/filled/${name}.svg`);
  if (source === 'own') return resolve(import.meta.dirname, `glyphs/${name}.svg`);
  throw new Error(`findPictureFile: "${picture}" names no known source (mdi, tabler-filled or own)`);
}
