/*
 * Draws the app's icon variants, the signs of avalanche problems and the storm symbols, and writes
 * them below `img` as soon as the module is loaded. Glyph outlines come from SVG files, are scaled
 * from their 24 unit square and filled on a fresh canvas for each picture. The keys of the tables
 * serve as file names, so renaming a key renames its picture. Folders are made before the first
 * write into them.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { createCanvas, Path2D, type SKRSContext2D } from '@napi-rs/canvas';
import { encodePng } from '../../sandbox/world/data-tiles/encodePng.ts';
import { findPictureFile, glyphs } from './glyphPictures.ts';

const root = resolve(import.meta.dirname, '../..');
const folder = resolve(root, 'img');

/** The outline of a picture of the icon set, 24 units square; `name` is one of the app's glyphs or of the set. */
function findOutline(name: string): Path2D {
  // The app's own glyph table goes first; a name it lacks is looked up in the mdi set, and the
  // read throws if there is no such file.
  const picture = glyphs.find((glyph) => glyph.name === name)?.picture ?? `mdi/${name}`;
  // The space before `d` keeps attributes such as `id` from matching. Only path data is collected,
  // so a circle or rect element in an SVG would not appear.
  const lines = [...readFileSync(findPictureFile(picture), 'utf8').matchAll(/ d="([^"]+)"/g)].map(
    ([, line]) => line,
  );
  // All paths become one, so a single fill paints the whole glyph.
  return new Path2D(lines.join(' '));
}

/**
 * `x` and `y` name the centre of the glyph: with size 48 the origin moves 24 up and left, and the
 * scale is 2.
 */
function drawGlyph(context: SKRSContext2D, name: string, x: number, y: number, size: number, colour: string) {
  context.save();
  context.translate(x - size / 2, y - size / 2);
  context.scale(size / 24, size / 24);
  context.fillStyle = colour;
  context.fill(findOutline(name));
  // Without this the shift and scale would carry over into whatever the caller draws next.
  context.restore();
}

function drawGround(context: SKRSContext2D, size: number, top: string, bottom: string) {
  const ground = context.createLinearGradient(0, 0, 0, size);
  ground.addColorStop(0, top);
  ground.addColorStop(1, bottom);
  context.fillStyle = ground;
  context.fillRect(0, 0, size, size);
}

/** The mark of the app, 32 units square. */
function drawMark(context: SKRSContext2D, size: number, arms: string) {
  context.save();
  context.scale(size / 32, size / 32);
  context.lineWidth = 4;
  context.lineCap = context.lineJoin = 'round';
  context.strokeStyle = arms;
  context.stroke(
    new Path2D('M8.5 17.5h6.2c5.6 0 9.3-3 9.3-7a3.4 3.4 0 0 0-6.8 0M14.7 17.5c5.4 0 8.9 3.2 9.8 8.5'),
  );
  // The white upright is stroked second so that it covers the start of the coloured arms.
  context.strokeStyle = '#fff';
  context.stroke(new Path2D('M8.5 6v20'));
  context.restore();
}

// The app's icon in its variants, each with the sign of its activity.
mkdirSync(resolve(folder, 'app-icons'), { recursive: true });
/**
 * A variant without a third entry shows the mark alone on its ground.
 */
const variants: Record<string, [top: string, bottom: string, glyph?: string]> = {
  default: ['#1d2534', '#10151f'],
  premium: ['#4a3a12', '#1b1509'],
  aviation: ['#2c5f9e', '#16345c', 'airplane'],
  boating: ['#1d7a9c', '#0d3f58', 'boat'],
  cycling: ['#3b8a4d', '#1b4a2a', 'bike'],
  hiking: ['#7a6a3a', '#40361b', 'hiking'],
  outdoor: ['#4f7f3f', '#27441f', 'mountains'],
  paragliding: ['#5b74c9', '#2b3a74', 'paraglider'],
  running: ['#b5532f', '#5f2614', 'run'],
  scientist: ['#5a5f8f', '#2a2d4a', 'flask'],
  swimming: ['#2496b8', '#0f5470', 'swim'],
  'water-sports': ['#1f8fa8', '#0c4656', 'kayaking'],
  wind: ['#4b8f8a', '#1f4a48', 'wind'],
  windsurfing: ['#2f77c4', '#153a68', 'kitesurf'],
  'winter-sports': ['#7fa6c4', '#3b5a75', 'ski'],
};
for (const [name, [top, bottom, glyph]] of Object.entries(variants)) {
  const size = 156;
  const canvas = createCanvas(size, size);
  const context = canvas.getContext('2d');
  drawGround(context, size, top, bottom);
  // The faint glyph goes under the mark, and before the shift below, which would otherwise move it
  // too.
  if (glyph) {
    drawGlyph(context, glyph, size * 0.52, size * 0.54, size * 0.98, 'rgba(255,255,255,0.13)');
  }
  // A margin of 0.11 on both sides and a mark of 0.78 add up to the full size. The shift needs no
  // undoing because the next variant gets its own canvas.
  context.translate(size * 0.11, size * 0.11);
  drawMark(context, size * 0.78, name === 'premium' ? '#ffd873' : '#ffb224');
  writeFileSync(resolve(folder, `app-icons/${name}.jpg`), canvas.toBuffer('image/jpeg', 90));
}

// Signs of avalanche problems: a slope with what makes it slide.
mkdirSync(resolve(folder, 'avalanche-icons'), { recursive: true });
/**
 * Each entry paints only its symbol; the loop below lays the sky and the slope first.
 */
const problems: Record<string, (context: SKRSContext2D) => void> = {
  new_snow: (context) => drawGlyph(context, 'snowflake', 62, 38, 50, '#2f6fb5'),
  wind_slab: (context) => drawGlyph(context, 'wind', 62, 40, 54, '#2f6fb5'),
  persistent_weak_layers: (context) => drawGlyph(context, 'layers-triple', 62, 40, 50, '#2f6fb5'),
  wet_snow: (context) => drawGlyph(context, 'drops', 62, 40, 50, '#2f6fb5'),
  gliding_snow: (context) => drawGlyph(context, 'arrow-bottom-right-thick', 74, 34, 48, '#2f6fb5'),
  cornices: (context) => drawGlyph(context, 'weather-windy-variant', 62, 36, 48, '#2f6fb5'),
  no_distinct_avalanche_problem: (context) => drawGlyph(context, 'help', 66, 40, 50, '#6b7788'),
};
for (const [name, paint] of Object.entries(problems)) {
  const size = 120;
  const canvas = createCanvas(size, size);
  const context = canvas.getContext('2d');
  drawGround(context, size, '#eef4fa', '#dbe6f0');
  context.fillStyle = '#9fb3c6';
  context.fill(new Path2D('M0 58 120 112V120H0z'));
  context.fillStyle = '#fff';
  // The snow is drawn over the top edge of the grey slope, 10 thick on the left and 6 on the
  // right, so no sky shows between the two.
  context.fill(new Path2D('M0 52 120 106V112L0 62z'));
  paint(context);
  writeFileSync(resolve(folder, `avalanche-icons/${name}.jpg`), canvas.toBuffer('image/jpeg', 90));
}

// Points on the tracks of tropical cyclones.
const storms = resolve(folder, 'hurricanes/icons');
/**
 * The keys name both files and folders, and `white` is also compared below to choose the digit's
 * colour.
 */
const stormColours = { white: '#ffffff', gray: '#9aa4b1', red: '#f0453a' };
/**
 * Read once and shared by every storm symbol, the globe's included.
 */
const stormOutline = findOutline('cyclone');
function drawStorm(context: SKRSContext2D, isMirrored: boolean, colour: string) {
  context.save();
  context.translate(32, 32);
  // At 2.3 the 24 units become about 55 of the 64 pixels. A negative x scale mirrors the spiral.
  context.scale(isMirrored ? -2.3 : 2.3, 2.3);
  // Moves the middle of the outline to the origin. It must come last, so that mirroring and
  // scaling happen around that middle.
  context.translate(-12, -12);
  context.fillStyle = colour;
  context.fill(stormOutline);
  context.restore();
}
// Each colour gives one plain disc and two sets of five numbered symbols, eleven files in all.
for (const [colour, fill] of Object.entries(stormColours)) {
  const disc = createCanvas(64, 64);
  const discContext = disc.getContext('2d');
  discContext.fillStyle = fill;
  discContext.arc(32, 32, 22, 0, 2 * Math.PI);
  discContext.fill();
  mkdirSync(resolve(storms, 'v2.0/no-cat'), { recursive: true });
  writeFileSync(resolve(storms, `v2.0/no-cat/${colour}.png`), disc.toBuffer('image/png'));
  for (const hemisphere of ['nh', 'sh']) {
    const target = resolve(storms, `v2.0/${hemisphere}/labeled/${colour}`);
    mkdirSync(target, { recursive: true });
    for (let category = 1; category <= 5; category++) {
      const canvas = createCanvas(64, 64);
      const context = canvas.getContext('2d');
      // Southern storms are the mirrored ones.
      drawStorm(context, hemisphere === 'sh', fill);
      context.fillStyle = fill;
      context.beginPath();
      // This disc has the colour of the spiral and gives the digit an even ground.
      context.arc(32, 32, 13, 0, 2 * Math.PI);
      context.fill();
      // A white digit would vanish on the white symbol.
      context.fillStyle = colour === 'white' ? '#1a212e' : '#ffffff';
      context.font = '700 21px "Noto Sans", "DejaVu Sans", sans-serif';
      context.textAlign = 'center';
      context.textBaseline = 'middle';
      context.fillText(String(category), 32, 33);
      writeFileSync(resolve(target, `cat${category}.png`), canvas.toBuffer('image/png'));
    }
  }
}

/** The symbol on the globe: red holds the whole of it, green its inner drawing. */
const globe = createCanvas(64, 64);
const globeContext = globe.getContext('2d');
globeContext.fillStyle = '#000';
globeContext.fillRect(0, 0, 64, 64);
// Adds the channels instead of replacing them: where the green disc lies over the red spiral, a
// pixel becomes 255, 255, 0 and keeps its red. The black ground beforehand makes every pixel
// opaque.
globeContext.globalCompositeOperation = 'lighter';
drawStorm(globeContext, false, '#f00');
globeContext.fillStyle = '#0f0';
globeContext.beginPath();
globeContext.arc(32, 32, 8, 0, 2 * Math.PI);
globeContext.fill();
mkdirSync(resolve(storms, 'icons-v1/64x64'), { recursive: true });
/**
 * The canvas hands out clamped bytes, which are copied into a plain Uint8Array for the encoder.
 */
const globePixels = new Uint8Array(globeContext.getImageData(0, 0, 64, 64).data);
writeFileSync(resolve(storms, 'icons-v1/64x64/main-64x64-v1.png'), await encodePng(globePixels, 64, 64, 4));
