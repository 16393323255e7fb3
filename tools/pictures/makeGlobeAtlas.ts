/*
 * Paints icons, letters and digits into one 256 by 128 picture and writes it as a PNG. All drawing
 * goes through one shared context: drawIcon fills shapes from an icon package, drawStrokes builds
 * signs from lines, and both leave their transform and colours set for whatever is drawn next. The
 * top row has cells 32 px wide, the signs of text below stand closer.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { createCanvas, Path2D } from '@napi-rs/canvas';
import { encodePng } from '../../sandbox/world/data-tiles/encodePng.ts';

// Red is what a sign covers, green its shape or brightness; the globe tints both.
const [width, height] = [256, 128];
const [outline, shape] = ['#d00', '#ff0'];
const root = resolve(import.meta.dirname, '../..');
const context = createCanvas(width, height).getContext('2d');
// Opaque black, the default fill, so red and green are both 0 where no sign is drawn.
context.fillRect(0, 0, width, height);
context.lineJoin = context.lineCap = 'round';

/** Draws an icon of 24 units in the middle of a cell, with a dark outline. */
function drawIcon(name: string, left: number) {
  const svg = readFileSync(resolve(root, `node_modules/@mdi/svg/svg/${name}.svg`), 'utf8');
  const path = new Path2D(/ d="([^"]+)"/.exec(svg)![1]);
  // 24 units times 1.15 are 27.6 px, and 2.2 px on both sides make up the cell of 32. The outer
  // half of the outline, about 2 px, just fits into that margin.
  context.setTransform(1.15, 0, 0, 1.15, left + 2.2, 2.2);
  context.lineWidth = 3.4;
  context.strokeStyle = outline;
  context.stroke(path);
  context.fillStyle = shape;
  context.fill(path);
}

/** A sign of strokes, so that the picture depends on no font. */
function drawStrokes(strokes: string, left: number, top: number, weight: number) {
  const path = new Path2D(strokes);
  context.setTransform(1, 0, 0, 1, left, top);
  // The wider stroke must come first: a weight of 5 over 8 leaves a rim of 1.5 px.
  context.lineWidth = weight + 3;
  context.strokeStyle = outline;
  context.stroke(path);
  context.lineWidth = weight;
  context.strokeStyle = shape;
  context.stroke(path);
}

['bell', 'windsock', 'star', 'airplane', 'webcam'].forEach((name, index) => drawIcon(name, 32 * index));

// Otherwise the scale and offset of the last icon would still apply to the rounded square.
context.resetTransform();
context.fillStyle = shape;
context.beginPath();
context.roundRect(161, 1, 30, 30, 12);
context.fill();
drawStrokes('M6 5V27H18', 192, 0, 5);
drawStrokes('M6 5V27M21 5V27M6 16H21', 224, 0, 5);

const digits = [
  'M10.5 4C2.5 4 2.5 22 10.5 22C18.5 22 18.5 4 10.5 4',
  'M4 8L10 4V22',
  'M5 8C6 2 16 2.5 16 9C16 13 8 17 5 22H16.5',
  'M5 6.5C8 2 15.5 3.5 15.5 8C15.5 11 13 12.5 10 12.5C13 12.5 16 14 16 17.5C16 23 7 23.5 4.5 19',
  'M14 22V4L4 17H17.5',
  'M15.5 4H6.5L5.5 12C10 9 16 11 16 16C16 23 7 23.5 4.5 19',
  'M15 5C9 2 4.5 6 4.5 15C4.5 24.5 16.5 24 16.5 16C16.5 9.5 7 9 4.7 15',
  'M4.5 4H16.5L8.5 22',
  'M10.5 12.5C3.5 11 4.5 4 10.5 4C16.5 4 17.5 11 10.5 12.5C2.5 14 3 22 10.5 22C18 22 18.5 14 10.5 12.5',
  'M6 21C12 24 16.5 20 16.5 11C16.5 1.5 4.5 2 4.5 10C4.5 16.5 14 17 16.3 11',
];
const textWeight = 3.4;
// The index is the digit itself, so 7 starts at 22 * 7 = 154.
digits.forEach((digit, index) => drawStrokes(digit, 22 * index, 33, textWeight));
drawStrokes('M4 14H12', 220, 33, textWeight);
drawStrokes('M4.5 21.5V22', 243, 33, textWeight);
drawStrokes('M5 21.5L4 25', 1, 61, textWeight);
// The ends lie 0.1 apart because an arc between equal points draws nothing.
drawStrokes('M7.5 4A3.5 3.5 0 1 0 7.6 4', 22, 61, 2.2);

const pixels = new Uint8Array(context.getImageData(0, 0, width, height).data);
writeFileSync(resolve(root, 'img/textures/pois-icons-v1.png'), await encodePng(pixels, width, height, 4));
