/*
 * Makes the pictures for onboarding, alerts and articles, and an animated loading ring, and writes
 * them below `img` when loaded. The two map cards start from `drawMap`, which joins landscape
 * tiles around a place; rain, a position dot or a phone are then painted on the same context, so
 * the order of the calls decides what lies on top. The ring is computed pixel by pixel as palette
 * numbers and packed by `encodeGif`.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { createCanvas, loadImage, type Canvas, type SKRSContext2D } from '@napi-rs/canvas';
import { drawLandscape, type LandscapeStyle } from '../../sandbox/maps/drawLandscape.ts';
import { projectPlace } from '../../sandbox/maps/projection.ts';

const folder = resolve(import.meta.dirname, '../../img');
for (const name of ['alerts', 'articles', 'onboarding'])
  mkdirSync(resolve(folder, name), { recursive: true });

/** A piece of a map, drawn for dense screens. */
async function drawMap(
  style: LandscapeStyle,
  place: [number, number],
  zoom: number,
  width: number,
  height: number,
) {
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  const size = 512;
  // The projected place is stretched to the pixels of the whole world at this zoom: at zoom 9 that
  // is 512 tiles of 512, or 262144 a side.
  const [x, y] = projectPlace(...place).map((value) => value * 2 ** zoom * size) as [number, number];
  // Puts the place in the middle of the picture.
  const [left, top] = [x - width / 2, y - height / 2];
  // Starts at the tile that holds the left edge and goes on until the right edge is covered. With
  // `left` 700 and a width of 1080, columns 1 to 3 are drawn, the first at -188.
  for (let column = Math.floor(left / size); column * size < left + width; column++) {
    for (let row = Math.floor(top / size); row * size < top + height; row++) {
      const tile = await loadImage(await drawLandscape(style, { z: zoom, x: column, y: row, size }));
      context.drawImage(tile, column * size - left, row * size - top);
    }
  }
  return { canvas, context };
}

function drawPosition(context: SKRSContext2D, x: number, y: number, radius: number) {
  // Largest first, since each circle covers the middle of the one before. A radius of 30 gives
  // 126, 78, 39 and 28.5.
  for (const [size, colour] of [
    [radius * 4.2, 'rgba(29,123,240,0.14)'],
    [radius * 2.6, 'rgba(29,123,240,0.2)'],
    [radius * 1.3, '#fff'],
    [radius * 0.95, '#1d7bf0'],
  ] as const) {
    context.beginPath();
    context.arc(x, y, size, 0, 2 * Math.PI);
    context.fillStyle = colour;
    context.fill();
  }
}

/** Rain as soft patches, the stronger inside the weaker. */
function drawStorm(context: SKRSContext2D, x: number, y: number, size: number) {
  for (const [share, colour] of [
    [1, 'rgba(30,120,200,0.55)'],
    [0.72, 'rgba(40,170,110,0.65)'],
    [0.46, 'rgba(240,200,40,0.8)'],
    [0.24, 'rgba(225,60,50,0.9)'],
  ] as const) {
    // The blur grows with the storm, so small and large ones look equally soft.
    context.filter = `blur(${size * 0.05}px)`;
    context.beginPath();
    context.ellipse(x, y, size * share, size * share * 0.6, -0.5, 0, 2 * Math.PI);
    context.fillStyle = colour;
    context.fill();
  }
  // Later drawing on this context, such as the position dot, would otherwise be blurred too.
  context.filter = 'none';
}

const onboarding = await drawMap('outdoor', [46.95, 7.45], 9, 1080, 840);
drawStorm(onboarding.context, 300, 250, 230);
drawPosition(onboarding.context, 560, 440, 30);
writeFileSync(
  resolve(folder, 'onboarding/location-services.webp'),
  onboarding.canvas.toBuffer('image/webp', 84),
);

const alert = await drawMap('outdoor', [45.4, 9.2], 7, 720, 280);
drawStorm(alert.context, 200, 120, 130);
alert.context.fillStyle = '#161c27';
alert.context.beginPath();
// The phone is 340 high and starts at 34, so the card's height of 280 cuts off its lower end.
alert.context.roundRect(430, 34, 190, 340, 30);
alert.context.fill();
alert.context.fillStyle = '#242d3c';
alert.context.beginPath();
alert.context.roundRect(442, 48, 166, 320, 20);
alert.context.fill();
alert.context.fillStyle = '#fff';
alert.context.beginPath();
alert.context.roundRect(452, 78, 146, 62, 12);
alert.context.fill();
alert.context.fillStyle = '#ffb224';
alert.context.beginPath();
// After `beginPath` the first `lineTo` only sets the starting point, and `fill` closes the bolt.
for (const [x, y] of [
  [476, 88],
  [464, 112],
  [474, 112],
  [470, 130],
  [488, 104],
  [478, 104],
  [484, 88],
])
  alert.context.lineTo(x!, y!);
alert.context.fill();
alert.context.fillStyle = '#b9c3d1';
for (const [y, width] of [
  [92, 84],
  [108, 70],
  [122, 50],
])
  alert.context.fillRect(498, y!, width!, 7);
writeFileSync(resolve(folder, 'alerts/live-alerts-card.png'), alert.canvas.toBuffer('image/png'));

writeFileSync(
  resolve(folder, 'articles/youtube-play-icon.svg'),
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 68 48" width="68" height="48"><rect width="68" height="48" rx="12" fill="#161c27" fill-opacity=".85"/><path d="m27 13 20 11-20 11z" fill="#fff"/></svg>\n',
);

function drawMessage(): Canvas {
  const canvas = createCanvas(600, 380);
  const context = canvas.getContext('2d');
  context.fillStyle = '#f2f4f7';
  context.fillRect(0, 0, 600, 380);
  // Set after the ground is filled, so only the contents of the message are blurred.
  context.filter = 'blur(5px)';
  context.fillStyle = '#b4bfcd';
  context.beginPath();
  context.arc(68, 66, 28, 0, 2 * Math.PI);
  context.fill();
  // Bars narrower than 200 start at 112, to the right of the round portrait; the wider ones start
  // at the margin of 40.
  for (const [y, width] of [
    [50, 150],
    [74, 100],
    [122, 520],
    [148, 480],
    [174, 300],
  ])
    context.fillRect(width! < 200 ? 112 : 40, y!, width!, 14);
  context.fillStyle = '#cbd4df';
  context.fillRect(40, 212, 520, 130);
  return canvas;
}
writeFileSync(resolve(folder, 'articles/tweet-placeholder.jpg'), drawMessage().toBuffer('image/jpeg', 80));

/** An animated GIF of pictures that hold the numbers of the palette's colours; number 0 is see-through. */
function encodeGif(frames: Uint8Array[], size: number, palette: number[], delay: number): Buffer {
  // Four bits mean a palette of 16 colours, so `palette` must hold 48 numbers. `size` and `delay`
  // are written as single bytes and must stay below 256; the delay counts hundredths of a second.
  const codeSize = 4;
  const clear = 1 << codeSize;
  const parts = [
    Buffer.from('GIF89a'),
    Buffer.from([size, 0, size, 0, 0xf0 | (codeSize - 1), 0, 0, ...palette]),
    Buffer.from([0x21, 0xff, 11, ...Buffer.from('NETSCAPE2.0'), 3, 1, 0, 0, 0]),
  ];
  // The flags 0b1001 make colour 0 transparent and clear each frame before the next; without
  // clearing, the old ring would show through the new one.
  for (const frame of frames) {
    parts.push(
      Buffer.from([0x21, 0xf9, 4, 0b1001, delay, 0, 0, 0, 0x2c, 0, 0, 0, 0, size, 0, size, 0, 0, codeSize]),
    );
    // Codes never grow if the reader is told to start anew in time, so every pixel is written as it is.
    const bytes: number[] = [];
    let [bits, count] = [0, 0];
    const write = (code: number) => {
      // Codes are packed from the lowest bit up, five bits each: 16 followed by 3 gives 16 + 96 =
      // 112 as the first byte, with two bits left waiting.
      bits |= code << count;
      count += codeSize + 1;
      while (count >= 8) {
        bytes.push(bits & 255);
        bits >>= 8;
        count -= 8;
      }
    };
    frame.forEach((colour, i) => {
      // A reset comes every 14 pixels. The first code after it adds no table entry and the other
      // 13 fill 18 to 30, short of the 32 at which codes would take six bits.
      if (i % (clear - 2) === 0) write(clear);
      write(colour);
    });
    write(clear + 1);
    // Writes the bits that did not fill a whole byte, after the end code.
    if (count) bytes.push(bits & 255);
    // The length of a block is a single byte, hence 255 at most; an empty block closes the frame.
    for (let i = 0; i < bytes.length; i += 255) {
      const block = bytes.slice(i, i + 255);
      parts.push(Buffer.from([block.length, ...block]));
    }
    parts.push(Buffer.from([0]));
  }
  return Buffer.concat([...parts, Buffer.from([0x3b])]);
}

const ringSize = 48;
const steps = 12;
/**
 * Runs from 90 to 255. The first grey is never seen, as number 0 is transparent.
 */
const greys = Array.from({ length: 16 }, (_, i) => 90 + i * 11);
const ring = Array.from({ length: steps }, (_, step) =>
  Uint8Array.from({ length: ringSize ** 2 }, (_, i) => {
    // 23.5 is the middle between pixels 0 and 47.
    const [x, y] = [(i % ringSize) - 23.5, Math.floor(i / ringSize) - 23.5];
    if (Math.abs(Math.hypot(x, y) - 17) > 2.6) return 0;
    // Adding 2 keeps the value positive, because `%` keeps the sign in JavaScript. Angle 0 at step
    // 3 gives 1.75, so 0.75.
    const turn = (Math.atan2(y, x) / 2 / Math.PI - step / steps + 2) % 1;
    // Shades run from 1 to 15: 0.75 gives 12, and the factor just below 15 keeps the result from
    // reaching 16.
    return 1 + Math.floor(turn * 14.99);
  }),
);
writeFileSync(
  resolve(folder, 'ajax-loader.gif'),
  encodeGif(
    ring,
    ringSize,
    greys.flatMap((grey) => [grey, grey, grey]),
    8,
  ),
);
