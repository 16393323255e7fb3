/*
 * Draws a PNG for each weather code in each size, once for the day and once for each phase of the
 * moon. The loops at the end set up a fresh canvas scaled to 56 units and hand it to drawWeather,
 * which composes sun or moon, clouds, fog, precipitation and lightning. Painting goes from back to
 * front, because clouds and bolts first erase a rim around themselves from what is already there.
 * The helpers pass on the context's current path and styles, so their order of calls matters.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';

const folder = resolve(import.meta.dirname, '../../img/icons7');

/** Folders and their pixels; the drawings themselves are 56 units wide. */
const sizes = {
  png_25px: 25,
  'png_25@2x': 50,
  png_27px: 27,
  'png_27@2x': 54,
  png_56px: 56,
  'png_56@2x': 112,
};

type Fall = 'rain' | 'snow' | 'sleet' | 'showers';

/**
 * Fog takes precedence: with it, neither fall nor thunder is drawn. Thunder may stand without a
 * fall and then shows the bolt alone.
 */
interface Weather {
  sky: 'clear' | 'few' | 'half' | 'full';
  fall?: Fall;
  thunder?: boolean;
  fog?: boolean;
}

/** The pictures by weather code. */
const weathers: Record<number, Weather> = {
  1: { sky: 'clear' },
  2: { sky: 'few' },
  3: { sky: 'half' },
  4: { sky: 'full' },
  5: { sky: 'few', fall: 'rain' },
  6: { sky: 'half', fall: 'rain' },
  7: { sky: 'full', fall: 'rain' },
  8: { sky: 'few', fall: 'snow' },
  9: { sky: 'half', fall: 'snow' },
  10: { sky: 'full', fall: 'snow' },
  11: { sky: 'few', fall: 'sleet' },
  12: { sky: 'half', fall: 'sleet' },
  13: { sky: 'full', fall: 'sleet' },
  14: { sky: 'full', fall: 'rain', thunder: true },
  15: { sky: 'full', fall: 'snow', thunder: true },
  16: { sky: 'full', fall: 'sleet', thunder: true },
  17: { sky: 'full', fog: true },
  18: { sky: 'few', fall: 'showers' },
  19: { sky: 'half', fall: 'showers' },
  20: { sky: 'full', fall: 'showers' },
  21: { sky: 'half', fall: 'rain', thunder: true },
  22: { sky: 'clear', fog: true },
};

/** From new moon through full moon (5) and back, by the app's number of the phase. */
const moonPhases = [1, 2, 3, 4, 5, 6, 7, 8];

/**
 * Fills the current path, which the caller has to trace first. The colours are spread evenly from
 * top to bottom, and there must be at least two, as a single one would divide by zero.
 */
function fillGradient(context: SKRSContext2D, top: number, bottom: number, colours: string[]) {
  const gradient = context.createLinearGradient(0, top, 0, bottom);
  colours.forEach((colour, i) => gradient.addColorStop(i / (colours.length - 1), colour));
  context.fillStyle = gradient;
  context.fill();
}

/** `covered` lists the rays (clockwise from the right) that a cloud would leave half in sight. */
function drawSun(context: SKRSContext2D, x: number, y: number, radius: number, covered: number[]) {
  context.strokeStyle = '#ffb52e';
  context.lineWidth = radius * 0.3;
  context.beginPath();
  for (let ray = 0; ray < 8; ray++) {
    if (covered.includes(ray)) continue;
    // Angles grow clockwise because y points down: ray 0 points right, 1 to the lower right and 2
    // straight down, which is where the clouds lie.
    const angle = (ray * Math.PI) / 4;
    const [dx, dy] = [Math.cos(angle), Math.sin(angle)];
    context.moveTo(x + dx * radius * 1.45, y + dy * radius * 1.45);
    context.lineTo(x + dx * radius * 1.85, y + dy * radius * 1.85);
  }
  context.stroke();
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  fillGradient(context, y - radius, y + radius, ['#ffd34d', '#ffa41f']);
}

function drawMoon(context: SKRSContext2D, x: number, y: number, radius: number, phase: number) {
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.fillStyle = 'rgba(112,124,150,0.55)';
  context.fill();
  // The lit share of the disc: 0 in phase 1, about 0.15 in phase 2, 0.5 in phase 3 and 1 in phase
  // 5.
  const light = (1 - Math.cos(((phase - 1) / 8) * 2 * Math.PI)) / 2;
  // At new moon the dark disc drawn above is the whole picture.
  if (light < 0.01) return;
  const isWaxing = phase <= 5;
  context.save();
  // Moving the origin to the moon's middle first lets the mirroring below turn phases 6 to 8 round
  // in place, with their light on the left.
  context.translate(x, y);
  if (!isWaxing) context.scale(-1, 1);
  context.beginPath();
  context.arc(0, 0, radius, -Math.PI / 2, Math.PI / 2);
  // The edge of the shadow is half an ellipse: bent into the lit half before the quarter, out of it after.
  const bend = radius * (1 - 2 * light);
  // The outline returns from bottom to top, through the right half for a crescent and through the
  // left for a fuller moon. A radius may not be negative, so the sign of the bend only picks the
  // direction.
  context.ellipse(0, 0, Math.abs(bend), radius, 0, Math.PI / 2, -Math.PI / 2, bend > 0);
  fillGradient(context, -radius, radius, ['#fff3c4', '#f2cf6b']);
  context.restore();
}

/** A cloud that stands on `base`, `width` wide. */
function traceCloud(context: SKRSContext2D, left: number, base: number, width: number) {
  // The shape is laid out 40 units wide, with y counted upwards from the base. Its circles reach
  // from 0.5 to 40, and the rectangle closes the gaps between them at the bottom.
  const unit = width / 40;
  const at = (x: number, y: number, radius: number) => {
    // Starting each circle at its own rightmost point avoids a line from the previous one.
    context.moveTo(left + (x + radius) * unit, base - y * unit);
    context.arc(left + x * unit, base - y * unit, radius * unit, 0, 2 * Math.PI);
  };
  context.beginPath();
  at(9, 8.5, 8.5);
  at(19, 15, 11);
  at(30.5, 9.5, 9.5);
  context.rect(left + 9 * unit, base - 12 * unit, 21.5 * unit, 12 * unit);
}

function drawCloud(context: SKRSContext2D, left: number, base: number, width: number, colours: string[]) {
  // The gap round a cloud keeps it apart from what lies behind it on any ground.
  context.save();
  // In this mode painting erases. Half of the stroke lies outside the outline, so the gap is 1.5
  // units wide.
  context.globalCompositeOperation = 'destination-out';
  traceCloud(context, left, base, width);
  context.lineWidth = 3;
  context.stroke();
  context.fill();
  context.restore();
  traceCloud(context, left, base, width);
  // The highest circle tops out at 26 of 40 units, or 0.65 of the width, so the gradient spans
  // just the cloud.
  fillGradient(context, base - width * 0.65, base, colours);
}

const whiteCloud = ['#e9eef4', '#b9c5d3'];
const greyCloud = ['#c3ccd8', '#8b99ab'];
const backCloud = ['#9aa7b7', '#7d8b9e'];

function drawDrop(context: SKRSContext2D, x: number, y: number, length: number) {
  context.beginPath();
  context.moveTo(x, y);
  // The drop leans to the left: a length of 7.5 shifts its foot by 2.7.
  context.lineTo(x - length * 0.36, y + length);
  context.lineWidth = 3.3;
  context.strokeStyle = '#2f8ff0';
  context.stroke();
}

function drawFlake(context: SKRSContext2D, x: number, y: number) {
  context.beginPath();
  // Three strokes through the centre make six arms, the first stroke being upright.
  for (let arm = 0; arm < 3; arm++) {
    const angle = (arm * Math.PI) / 3 + Math.PI / 2;
    const [dx, dy] = [Math.cos(angle) * 4.1, Math.sin(angle) * 4.1];
    context.moveTo(x - dx, y - dy);
    context.lineTo(x + dx, y + dy);
  }
  context.lineWidth = 2;
  context.strokeStyle = '#63b9f2';
  context.stroke();
}

function drawBolt(context: SKRSContext2D, x: number, y: number) {
  context.beginPath();
  const points = [2, 0, -5, 9, -0.5, 9, -3, 17, 6, 6, 1.5, 6, 5, 0];
  for (let i = 0; i < points.length; i += 2) context.lineTo(x + points[i]!, y + points[i + 1]!);
  context.closePath();
  context.save();
  context.globalCompositeOperation = 'destination-out';
  context.lineWidth = 2.4;
  context.stroke();
  // The path is not part of the saved state, so the bolt just erased along its edge can be filled
  // without tracing it again.
  context.restore();
  fillGradient(context, y, y + 17, ['#ffd034', '#ff9d0a']);
}

function drawFall(context: SKRSContext2D, fall: Fall, count: number, middle: number, top: number) {
  const gap = 9;
  for (let i = 0; i < count; i++) {
    // Places are centred on `middle`: three around 26 stand at 17, 26 and 35, and a single one
    // stands at 26 itself.
    const x = middle + (i - (count - 1) / 2) * gap;
    // Sleet alternates, starting with a drop, so three places hold drop, flake, drop.
    const isFlake = fall === 'snow' || (fall === 'sleet' && i % 2 === 1);
    const drop = i % 2 ? 2 : 0;
    if (isFlake) drawFlake(context, x, top + 5 + drop);
    else if (fall === 'showers') {
      drawDrop(context, x + 2.5, top, 5);
      drawDrop(context, x - 0.8, top + 8.5, 3.5);
    } else drawDrop(context, x + 1.5, top + drop, 7.5);
  }
}

function drawFog(context: SKRSContext2D, top: number, colour: string) {
  context.beginPath();
  for (const [i, [from, to]] of [
    [9, 43],
    [14, 49],
    [7, 38],
  ].entries()) {
    context.moveTo(from!, top + i * 7);
    context.lineTo(to!, top + i * 7);
  }
  context.lineWidth = 3.4;
  context.strokeStyle = colour;
  context.stroke();
}

function drawWeather(context: SKRSContext2D, { sky, fall, thunder, fog }: Weather, moonPhase?: number) {
  // Without a phase it is day. The moon is drawn a quarter larger than the sun and has no rays, so
  // `covered` does not matter to it.
  const drawLight = (x: number, y: number, radius: number, covered: number[] = []) =>
    moonPhase === undefined
      ? drawSun(context, x, y, radius, covered)
      : drawMoon(context, x, y, radius * 1.25, moonPhase);
  const hasFall = fall || thunder;

  if (fog) {
    if (sky === 'clear') drawLight(28, 19, 8.5);
    else drawCloud(context, 9, 27, 38, greyCloud);
    drawFog(context, 35, sky === 'clear' ? '#a9b5c4' : '#94a2b4');
    return;
  }
  // Clouds move up by 6 units to make room for what falls below them.
  const lift = hasFall ? -6 : 0;
  if (sky === 'clear') drawLight(28, 28, 12.5);
  if (sky === 'few') {
    drawLight(24, hasFall ? 20 : 24, hasFall ? 9.6 : 10.5, [1, 2]);
    drawCloud(context, 25, 44 + lift, 25, whiteCloud);
  }
  if (sky === 'half') {
    drawLight(20, hasFall ? 18 : 21, 8.8, [0, 1, 2]);
    drawCloud(context, 13, 44 + lift, 37, whiteCloud);
  }
  // No light is drawn for a full sky, so its night pictures equal the day's.
  if (sky === 'full') {
    drawCloud(context, 25, 33 + lift, 26, backCloud);
    drawCloud(context, 6, 44 + lift, 38, greyCloud);
  }
  if (!hasFall) return;
  const middle = sky === 'few' ? 37 : sky === 'half' ? 31 : 26;
  const count = sky === 'few' ? 2 : 3;
  if (thunder) {
    // A single place of sleet would come out as a drop on both sides, so the drop and the flake
    // are set by hand.
    if (fall === 'sleet') {
      drawDrop(context, middle - 10, 42, 7.5);
      drawFlake(context, middle + 11, 46);
    } else if (fall) drawFall(context, fall, 1, middle - 11, 42);
    if (fall && fall !== 'sleet') drawFall(context, fall, 1, middle + 11, 42);
    // The bolt comes last and starts at 36, two units inside the cloud whose base is raised to 38.
    drawBolt(context, middle, 36);
  } else if (fall) drawFall(context, fall, count, middle, 42);
}

for (const [name, pixels] of Object.entries(sizes)) {
  mkdirSync(resolve(folder, name), { recursive: true });
  for (const [code, weather] of Object.entries(weathers)) {
    // The undefined phase gives the day's picture, such as 5.png; phase 3 gives 5_night_3.png.
    for (const phase of [undefined, ...moonPhases]) {
      const canvas = createCanvas(pixels, pixels);
      const context = canvas.getContext('2d');
      context.scale(pixels / 56, pixels / 56);
      context.lineCap = 'round';
      context.lineJoin = 'round';
      drawWeather(context, weather, phase);
      const file = `${code}${phase === undefined ? '' : `_night_${phase}`}.png`;
      writeFileSync(resolve(folder, name, file), canvas.toBuffer('image/png'));
    }
  }
}
