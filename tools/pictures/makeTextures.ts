/*
 * Draws small textures and writes them as PNG files whose four channels hold four independent
 * patterns. Each pattern is drawn alone on a canvas, read back as one byte per pixel and
 * interleaved with the others, so alpha is data here and not transparency. Two sets of signs come
 * in two sizes, and a set of dots and stripes comes in two versions. The dither and the star at
 * the end are computed byte by byte without a canvas.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { encodePng } from '../../sandbox/world/data-tiles/encodePng.ts';

const folder = resolve(import.meta.dirname, '../../img/textures');
mkdirSync(folder, { recursive: true });

/** Draws one channel in white on black; the drawing is 64 units wide whatever the texture's size. */
type DrawChannel = (context: SKRSContext2D) => void;

function readCoverage(size: number, draw: DrawChannel): Uint8Array {
  const canvas = createCanvas(size, size);
  const context = canvas.getContext('2d');
  // A new context fills with black, so the ground has to be laid before the fill style turns
  // white.
  context.fillRect(0, 0, size, size);
  context.scale(size / 64, size / 64);
  context.fillStyle = context.strokeStyle = '#fff';
  context.lineCap = context.lineJoin = 'round';
  draw(context);
  // The drawing is grey throughout, so the red byte of each pixel is its coverage, soft edges
  // included.
  return context.getImageData(0, 0, size, size).data.filter((_, i) => i % 4 === 0) as unknown as Uint8Array;
}

/** Signs stand in two staggered places, so that they form no columns. */
const staggered =
  (draw: (context: SKRSContext2D) => void): DrawChannel =>
  (context) => {
    for (const centre of [16, 48]) {
      // The drawings may leave the context scaled or rotated; restoring it keeps the second sign
      // unaffected by the first.
      context.save();
      context.translate(centre, centre);
      draw(context);
      context.restore();
    }
  };

/**
 * Arms start at the centre, the first pointing up. A barb adds a V that opens outwards: with
 * radius 12 and barb 3.6 it runs from 10.56 units out at its ends to 6.6 at its point.
 */
function drawArms(context: SKRSContext2D, radius: number, arms: number, barb = 0) {
  for (let arm = 0; arm < arms; arm++) {
    context.save();
    context.rotate((arm * 2 * Math.PI) / arms);
    context.beginPath();
    context.moveTo(0, 0);
    context.lineTo(0, -radius);
    if (barb) {
      context.moveTo(-barb, -radius + barb * 0.4);
      context.lineTo(0, -radius + barb * 1.5);
      context.lineTo(barb, -radius + barb * 0.4);
    }
    context.stroke();
    context.restore();
  }
}

const snowflake = (context: SKRSContext2D) => {
  context.lineWidth = 2.6;
  drawArms(context, 11, 6);
};

const diamondFlake = (context: SKRSContext2D) => {
  context.lineWidth = 2.3;
  drawArms(context, 12, 4, 3.6);
  // The turn stays on the context, so the caller has to restore it.
  context.rotate(Math.PI / 4);
  drawArms(context, 6, 4);
};

const flakeWithDrop = (context: SKRSContext2D) => {
  context.save();
  context.translate(-4, -3);
  context.lineWidth = 2.4;
  drawArms(context, 8.5, 6);
  context.restore();
  context.beginPath();
  context.moveTo(8, -1);
  context.bezierCurveTo(15, 8, 12, 13, 8, 13);
  context.bezierCurveTo(4, 13, 1, 8, 8, -1);
  context.fill();
};

const ball = (context: SKRSContext2D) => {
  context.beginPath();
  context.arc(0, 0, 5.5, 0, 2 * Math.PI);
  context.fill();
};

const bolt = (scale: number) => (context: SKRSContext2D) => {
  context.scale(scale, scale);
  context.beginPath();
  // On an empty path the first lineTo only sets the starting point.
  for (const [x, y] of [
    [2, -13],
    [-7, 2],
    [-1, 2],
    [-3, 13],
    [7, -3],
    [1, -3],
    [6, -13],
  ])
    context.lineTo(x!, y!);
  context.closePath();
  context.fill();
};

const exclamation = (context: SKRSContext2D) => {
  context.beginPath();
  context.moveTo(-3, -12);
  context.lineTo(3, -12);
  context.lineTo(1.6, 3);
  context.lineTo(-1.6, 3);
  context.closePath();
  context.fill();
  context.lineWidth = 1;
  context.stroke();
  context.beginPath();
  context.arc(0, 9.5, 2.9, 0, 2 * Math.PI);
  context.fill();
};

/** Stripes that meet themselves where the texture repeats. */
const stripes =
  (count: number, width: number, slope: 1 | -1 | 0): DrawChannel =>
  (context) => {
    context.lineWidth = width;
    context.lineCap = 'butt';
    // The extra stripes on both sides fill the corners that slanted ones would leave empty. A
    // slope of 1 shifts a stripe by 64 units across the tile, which is exactly `count` spacings,
    // so the edges match.
    for (let i = -count; i <= 2 * count; i++) {
      const at = ((i + 0.5) * 64) / count;
      context.beginPath();
      context.moveTo(-64, at - slope * 64);
      context.lineTo(128, at + slope * 128);
      context.stroke();
    }
  };

const dots =
  (count: number, radius: number): DrawChannel =>
  (context) => {
    for (let row = 0; row <= count * 2; row++) {
      for (let column = -1; column <= count; column++) {
        context.beginPath();
        // Odd rows are shifted by half a spacing: with a count of 4, dots stand at 4, 20, 36 and
        // so on, then at 12, 28, 44.
        const x = ((column + (row % 2 ? 0.75 : 0.25)) * 64) / count;
        context.arc(x, ((row + 0.5) * 32) / count, radius, 0, 2 * Math.PI);
        context.fill();
      }
    }
  };

async function writeTexture(
  name: string,
  size: number,
  channels: (DrawChannel | number)[],
  adapt: (value: number, channel: number) => number = (value) => value,
) {
  // Channels are interleaved in the order given; one that is left out stays 0. A number in place
  // of a drawing gives the whole channel that value, which also passes through `adapt`.
  const pixels = new Uint8Array(size * size * 4);
  channels.forEach((channel, i) => {
    const coverage = typeof channel === 'number' ? undefined : readCoverage(size, channel);
    for (let pixel = 0; pixel < size * size; pixel++) {
      pixels[pixel * 4 + i] = adapt(coverage ? coverage[pixel]! : (channel as number), i);
    }
  });
  writeFileSync(resolve(folder, name), await encodePng(pixels, size, size, 4));
}

const frozen = [snowflake, diamondFlake, flakeWithDrop, ball].map(staggered);
const thunder = [
  (context: SKRSContext2D) => {
    // This channel has a single bolt per tile, half as many as the next one.
    context.translate(16, 16);
    bolt(0.85)(context);
  },
  staggered(bolt(0.85)),
  staggered(bolt(1.12)),
  staggered(exclamation),
];
for (const [version, size] of [
  ['v4', 64],
  ['v2', 32],
] as const) {
  await writeTexture(`ptype1_${version}.png`, size, frozen);
  await writeTexture(`ptype2_${version}.png`, size, thunder);
  // With 90, a coverage of 0 gives 90, 128 gives 173 and 255 gives 255.
  const rest = version === 'v4' ? 90 : 102;
  await writeTexture(
    `ccl32_${version}.png`,
    32,
    [dots(4, 3.2), stripes(4, 4, 1), stripes(4, 5, 0), stripes(4, 5, -1)],
    // Blue darkens only above its rest value.
    (value, channel) => (channel === 2 ? rest + Math.round((value / 255) * (255 - rest)) : value),
  );
}

/** Thresholds of an ordered dither, spread evenly over 0 to 255. */
function findThreshold(x: number, y: number): number {
  // The lowest bits of x and y become the highest digit in base 4, so neighbours lie far apart:
  // (0,0) gives 0, (1,1) 64, (1,0) 128 and (0,1) 192. Within 16 by 16 pixels each value occurs
  // once; higher bits are ignored.
  let value = 0;
  for (let bit = 0; bit < 4; bit++) {
    const pair = (((x >> bit) ^ (y >> bit)) & 1) * 2 + ((y >> bit) & 1);
    value = value * 4 + pair;
  }
  return value;
}
/**
 * A row has 64 bytes, hence the shift by 6. Red holds the threshold, green and blue are 0, alpha
 * is full.
 */
const dither = new Uint8Array(16 * 16 * 4).map((_, i) =>
  i % 4 === 3 ? 255 : i % 4 ? 0 : findThreshold((i >> 2) % 16, i >> 6),
);
writeFileSync(resolve(folder, 'crain_v2.png'), await encodePng(dither, 16, 16, 4));

/**
 * The centre lies between the four middle pixels, at 3.5. Red glows further out than green; a
 * middle pixel, 0.71 away, gets a red of 193.
 */
const star = new Uint8Array(8 * 8 * 4).map((_, i) => {
  const distance = Math.hypot(((i >> 2) % 8) - 3.5, (i >> 5) - 3.5);
  const glow = (reach: number) => Math.round(255 * Math.max(0, 1 - distance / reach) ** 1.5);
  return [glow(4.2), glow(2.2), 0, 255][i % 4]!;
});
writeFileSync(resolve(folder, 'star8.png'), await encodePng(star, 8, 8, 4));
