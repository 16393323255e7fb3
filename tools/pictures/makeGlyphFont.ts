import { once } from 'node:events';
import { copyFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { Readable } from 'node:stream';
// @ts-expect-error the package has no types
import svg2ttf from 'svg2ttf';
import { SVGIcons2SVGFontStream } from 'svgicons2svgfont';
// @ts-expect-error the package has no types
import { compress } from 'wawoff2';
import { findPictureFile, glyphs } from './glyphPictures.ts';

const root = resolve(import.meta.dirname, '../..');
const fontFolder = resolve(root, 'img/fonts');

const font = new SVGIcons2SVGFontStream({
  fontName: 'kovra-icons',
  fontHeight: 1008,
  normalize: true,
  descent: 126,
});
let svgFont = '';
font.on('data', (text) => (svgFont += text));
const ended = once(font, 'end');
for (const { name, char, picture } of glyphs) {
  const source = Object.assign(Readable.from([readFileSync(findPictureFile(picture))]), {
    metadata: { name, unicode: [char] },
  });
  font.write(source);
}
font.end();
await ended;

mkdirSync(fontFolder, { recursive: true });

/** Yields the file's size in bytes. */
async function writeFont(name: string, svg: string): Promise<number> {
  // A fixed time stamp keeps the file the same from run to run.
  const trueType = Buffer.from(svg2ttf(svg, { ts: 0 }).buffer);
  const woff2 = Buffer.from(await compress(trueType));
  writeFileSync(resolve(fontFolder, name), woff2);
  return woff2.length;
}

const bytes = await writeFont('kovra-icons.woff2', svgFont);
// Stands in while the other can't be had, with a blank for each sign. In order, it is so small that the
// styles contain it. Without any outline, engines would take it for broken.
const codes = glyphs.map(({ char }) => char.codePointAt(0)!).sort((a, b) => a - b);
const blanks = codes.map((code) => `<glyph unicode="&#${code};" d="" />`);
await writeFont(
  'blank-icons.woff2',
  `<svg><defs><font horiz-adv-x="1008"><font-face font-family="kovra-icons" units-per-em="1008" ascent="882" descent="-126" /><missing-glyph d="M0 0h1v1z" />${blanks.join('')}</font></defs></svg>`,
);
copyFileSync(resolve(root, 'node_modules/@mdi/svg/LICENSE'), resolve(fontFolder, 'LICENSE-mdi.txt'));
copyFileSync(resolve(root, 'node_modules/@tabler/icons/LICENSE'), resolve(fontFolder, 'LICENSE-tabler.txt'));
console.log(`kovra-icons.woff2: ${glyphs.length} glyphs, ${bytes} bytes`);
