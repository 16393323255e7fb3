/*
 * Builds the logo, app icon, avatar and map markers from drawings written as SVG text. The
 * function svg wraps a drawing into a document, which is either saved as it is or turned into
 * pixels by render and stored as PNG, JPEG or ICO. The shadow of the marker is the exception and
 * is painted straight onto a canvas.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { createCanvas, loadImage, type Canvas } from '@napi-rs/canvas';

const folder = resolve(import.meta.dirname, '../../img');
// Creates img along with img/maps, so the writes below find both folders.
mkdirSync(resolve(folder, 'maps'), { recursive: true });

const amber = '#ffb224';
const night = '#161c27';

/** The mark: a K whose arms are gusts of wind, 32 units square. */
const mark = (stem: string, arms: string) => `
  <g fill="none" stroke-width="4" stroke-linecap="round" stroke-linejoin="round">
    <path d="M8.5 17.5h6.2c5.6 0 9.3-3 9.3-7a3.4 3.4 0 0 0-6.8 0" stroke="${arms}"/>
    <path d="M14.7 17.5c5.4 0 8.9 3.2 9.8 8.5" stroke="${arms}"/>
    <path d="M8.5 6v20" stroke="${stem}"/>
  </g>`;

/** The rest of the name in strokes, so that it needs no font. */
const letters = `
  <g fill="none" stroke="#fff" stroke-width="3" stroke-linecap="round" stroke-linejoin="round">
    <circle cx="37" cy="19.7" r="6.3"/>
    <path d="m47 13.5 5.6 12.3 5.6-12.3M64 26V13.5m0 5.8c0-3.7 2.4-5.9 5.9-5.8"/>
    <circle cx="80" cy="19.7" r="6.3"/>
    <path d="M86.3 13.5V26"/>
  </g>`;

/**
 * Line breaks and the spaces around them vanish without a replacement, so a drawing may be broken
 * between elements but not between two attributes.
 */
const svg = (width: number, height: number, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${content}</svg>`.replace(
    /\s*\n\s*/g,
    '',
  );

/**
 * Just the first pair of width and height is replaced, which is that of the root element, as svg
 * writes it first. The viewBox stays, so the pin of 25 by 41 is drawn sharply at 50 by 82. Without
 * a ground the canvas stays transparent.
 */
async function render(source: string, width: number, height: number, ground?: string): Promise<Canvas> {
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  if (ground) {
    context.fillStyle = ground;
    context.fillRect(0, 0, width, height);
  }
  // The picture is drawn at its final size, as a vector graphic has no size of its own.
  const sized = source.replace(/width="[\d.]+" height="[\d.]+"/, `width="${width}" height="${height}"`);
  context.drawImage(await loadImage(Buffer.from(sized)), 0, 0, width, height);
  return canvas;
}

const savePng = async (name: string, source: string, width: number, height: number) =>
  writeFileSync(resolve(folder, name), (await render(source, width, height)).toBuffer('image/png'));

const appIcon = svg(32, 32, `<rect width="32" height="32" rx="7" fill="${night}"/>${mark('#fff', amber)}`);
writeFileSync(
  resolve(folder, 'logo.svg'),
  svg(98, 32, `<g transform="translate(8 0)">${mark('#fff', '#fff') + letters}</g>`),
);
writeFileSync(resolve(folder, 'mark.svg'), appIcon);

async function makeIcon(sizes: number[]): Promise<Buffer> {
  const pictures = await Promise.all(
    sizes.map(async (size) => (await render(appIcon, size, size)).toBuffer('image/png')),
  );
  // An ICO file starts with 6 bytes, followed by 16 for each picture and then the pictures
  // themselves. With three sizes the first PNG begins at byte 54.
  const head = Buffer.alloc(6 + sizes.length * 16);
  // Type 1 stands for an icon. The two bytes before it must be 0, as alloc leaves them.
  head.writeUInt16LE(1, 2);
  head.writeUInt16LE(sizes.length, 4);
  let offset = head.length;
  sizes.forEach((size, i) => {
    const entry = 6 + i * 16;
    // Width and height have one byte each, so sizes must stay below 256, except 256 itself, which
    // the format writes as 0.
    head[entry] = head[entry + 1] = size;
    // One colour plane and 32 bits per pixel.
    head.writeUInt16LE(1, entry + 4);
    head.writeUInt16LE(32, entry + 6);
    head.writeUInt32LE(pictures[i]!.length, entry + 8);
    head.writeUInt32LE(offset, entry + 12);
    // The next picture follows directly, so the buffers must be joined in the order of the
    // entries.
    offset += pictures[i]!.length;
  });
  return Buffer.concat([head, ...pictures]);
}
writeFileSync(resolve(folder, 'favicon.ico'), await makeIcon([16, 32, 48]));

const avatar = svg(
  100,
  100,
  `<linearGradient id="a" x2="0" y2="1"><stop stop-color="#8fa1b8"/><stop offset="1" stop-color="#66788f"/></linearGradient>
  <rect width="100" height="100" fill="url(#a)"/>
  <g fill="#eef2f7"><circle cx="50" cy="39" r="17"/><path d="M14 100c0-24 15-37 36-37s36 13 36 37z"/></g>`,
);
writeFileSync(resolve(folder, 'avatar.jpg'), (await render(avatar, 200, 200)).toBuffer('image/jpeg', 88));

const pin = svg(
  25,
  41,
  `<linearGradient id="p" x2="0" y2="1"><stop stop-color="#ffc04a"/><stop offset="1" stop-color="#f08c00"/></linearGradient>
  <path d="M12.5 40.2C11.4 35 1.2 23.8 1.2 12.7a11.3 11.3 0 0 1 22.6 0c0 11.1-10.2 22.3-11.3 27.5z" fill="url(#p)" stroke="#5c3300" stroke-opacity=".55" stroke-width="1"/>
  <circle cx="12.5" cy="12.7" r="4.6" fill="#fff"/>`,
);
await savePng('maps/marker-icon.png', pin, 25, 41);
await savePng('maps/marker-icon-2x.png', pin, 50, 82);

const shadow = createCanvas(41, 41);
const shade = shadow.getContext('2d');
shade.translate(12, 41);
// Squeezes the shadow to half its height and leans it to the right, with the foot of the pin as
// the fixed point at (12, 41). The centre of the gradient at (0, -24) lands at (24, 29).
shade.transform(1, 0, -0.5, 0.5, 0, 0);
const soft = shade.createRadialGradient(0, -24, 1, 0, -24, 15);
soft.addColorStop(0, 'rgba(0,0,0,0.42)');
soft.addColorStop(1, 'rgba(0,0,0,0)');
shade.fillStyle = soft;
// Covers the whole circle of the gradient, which reaches from -15 to 15 across and from -39 to -9
// in height.
shade.fillRect(-20, -46, 40, 46);
writeFileSync(resolve(folder, 'maps/marker-shadow.png'), shadow.toBuffer('image/png'));

/**
 * The height varies so that the dot can sit at the centre of both pictures: at 8 of 16, and at 18
 * of 36 where the beam needs room above it.
 */
const positionDot = (y: number) =>
  `<circle cx="8" cy="${y}" r="7.5" fill="#fff"/><circle cx="8" cy="${y}" r="5.4" fill="#1d7bf0"/>`;
await savePng('maps/actual-pos-no-heading.png', svg(16, 16, positionDot(8)), 32, 32);
await savePng(
  'maps/actual-pos.png',
  svg(
    16,
    36,
    `<linearGradient id="c" x2="0" y2="1"><stop stop-color="#1d7bf0" stop-opacity="0"/><stop offset="1" stop-color="#1d7bf0" stop-opacity=".85"/></linearGradient>
    <path d="M8 18 0 1.5Q8-1.5 16 1.5z" fill="url(#c)"/>${positionDot(18)}`,
  ),
  32,
  72,
);
await savePng(
  'maps/actual-pos-flying3.png',
  svg(
    40,
    40,
    `<path d="M20 3 34 36 20 29 6 36z" fill="#1d7bf0" stroke="#fff" stroke-width="3" stroke-linejoin="round"/>`,
  ),
  80,
  80,
);
