/*
 * Paints one map tile of an airfield as a JPEG. drawAirport finds which stretch of ground the tile
 * covers and sets the canvas to metres, with the airfield's place at the origin and y growing
 * southward, so the helpers never deal in pixels. onStrip then turns that frame onto a single
 * strip for the helper it calls. Layers go from back to front: fields, grass, buildings and
 * taxiways, then runways or helipads, so the order of the calls decides what covers what.
 */
import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { projectPlace } from '../maps/projection';
import { hashNumber } from '../world/noise';
import type { Strip } from './layOutRunways';

const size = 256;
/**
 * Metres round the equator; divided by the number of tiles in a row, it gives the width of one
 * tile there.
 */
const equatorM = 40_075_017;
const fieldM = 340;
const fieldColours = ['#4a5b3c', '#526243', '#5b6647', '#45573d', '#65694b', '#3c5038'];
const surfaceColours = { Asphalt: '#33373d', Concrete: '#4b4f55', Grass: '#7c9659' };
const paint = '#f1f3f5';

/**
 * The first strip must exist and is the main one, beside which the buildings stand. The second
 * counts as parallel when its low designator ends in R.
 */
export interface Airfield {
  lat: number;
  lon: number;
  seed: number;
  strips: Strip[];
}

/** Draws in the strip's own frame: metres from its middle, the high end up. */
function onStrip(context: SKRSContext2D, strip: Strip, draw: (half: number, halfWidth: number) => void) {
  context.save();
  // Canvas y grows southward, hence the minus. A heading of 90 turns the strip's up to the right,
  // which is east.
  context.translate(strip.east, -strip.north);
  context.rotate((strip.heading * Math.PI) / 180);
  draw(strip.lengthM / 2, strip.widthM / 2);
  context.restore();
}

function fillBox(
  context: SKRSContext2D,
  colour: string,
  x: number,
  y: number,
  width: number,
  height: number,
) {
  context.fillStyle = colour;
  context.fillRect(x, y, width, height);
}

function drawFields(context: SKRSContext2D, seed: number, west: number, top: number, spanM: number) {
  // Columns and rows are counted from the airfield, not from the tile, so neighbouring tiles agree
  // on the fields they share. Rounding down takes in a field cut by the edge: a west of -500
  // starts at column -2, which is 680 m west.
  for (let column = Math.floor(west / fieldM); column * fieldM < west + spanM; column++) {
    const shift = hashNumber(seed, column) * fieldM;
    for (let row = Math.floor((top - shift) / fieldM); row * fieldM + shift < top + spanM; row++) {
      const colour = fieldColours[Math.floor(hashNumber(seed, column, row) * fieldColours.length)]!;
      // Three metres left free on each side let the dark ground show as a 6 m line between fields.
      fillBox(context, colour, column * fieldM + 3, row * fieldM + shift + 3, fieldM - 6, fieldM - 6);
    }
  }
}

/**
 * A negative side puts the taxiway on the left of the strip. With a half of 1500, the two links
 * leave the middle line at 600 m and meet the taxiway at 810 m, so they run aslant.
 */
function drawTaxiways(context: SKRSContext2D, half: number, side: number) {
  context.strokeStyle = '#7d8288';
  context.lineWidth = 23;
  context.lineJoin = 'round';
  context.beginPath();
  context.moveTo(0, 14 - half);
  context.lineTo(side, 14 - half);
  context.lineTo(side, half - 14);
  context.lineTo(0, half - 14);
  for (const share of [-0.4, 0.4]) {
    context.moveTo(0, half * share);
    context.lineTo(side, half * share * 1.35);
  }
  context.stroke();
  // The path outlives the first stroke, so the same lines get a thin yellow middle on top of the
  // broad grey.
  context.strokeStyle = '#e3bd3d';
  context.lineWidth = 0.9;
  context.stroke();
}

function drawTerminal(context: SKRSContext2D, half: number, widthM: number) {
  const length = half * 0.5;
  fillBox(context, '#8b9096', 150, -length / 2, widthM, length);
  // A width of 220 puts the building 240 to 290 m from the runway's middle line; a width of 740
  // puts it at 500 to 550 m. Its three piers reach back towards the runway.
  const x = 150 + Math.min(widthM - 60, widthM / 2 + 30) - 50;
  // The shadow goes first, 5 m aside, and the building covers most of it.
  for (const [colour, shift] of [
    ['#00000044', 5],
    ['#dde1e6', 0],
  ] as const) {
    fillBox(context, colour, x + shift, -length * 0.4 + shift, 50, length * 0.8);
    for (const share of [-0.36, -0.02, 0.32]) {
      fillBox(context, colour, x - widthM * 0.25 + shift, length * share + shift, widthM * 0.25, 20);
    }
  }
}

function drawRunway(context: SKRSContext2D, strip: Strip, half: number, halfWidth: number) {
  fillBox(
    context,
    strip.isClosed ? '#666a66' : surfaceColours[strip.surface],
    -halfWidth,
    -half,
    2 * halfWidth,
    2 * half,
  );
  // fillBox has left the colour of the surface in the context, so the paint must be set after it.
  context.fillStyle = paint;
  context.textAlign = 'center';
  context.font = 'bold 20px sans-serif';
  if (strip.isClosed) {
    context.font = 'bold 48px sans-serif';
    for (let y = 60 - half; y < half; y += 250) context.fillText('×', 0, y);
    return;
  }
  // Each pass marks the end at the bottom, the low one first, and then turns the frame by half a
  // circle. Middle dashes and edge line are drawn for one half or one side a pass, so they need
  // both passes to be whole.
  for (const ident of strip.idents) {
    context.fillText(ident ?? '', 0, half - 55);
    if (strip.surface !== 'Grass') {
      // On a runway 45 m wide this gives five stripes a side, from 3 to 17.4 m off the middle; on
      // one of 30 m, three.
      for (let x = 3; x < halfWidth - 3; x += 3.6) {
        for (const side of [-1, 1]) context.fillRect(side * x - 0.9, half - 36, 1.8, 30);
      }
      for (const side of [-1, 1]) context.fillRect(side * 12 - 3, half - 400, 6, 50);
      for (let y = 10; y < half - 120; y += 50) context.fillRect(-0.8, y, 1.6, 30);
      context.fillRect(halfWidth - 1.4, -half, 1, 2 * half);
    }
    context.rotate(Math.PI);
  }
}

/**
 * Takes the pad for a square and scales all marks by its half: a pad of 28 m gets bars 2 m thick
 * and an H 12 m tall.
 */
function drawHelipad(context: SKRSContext2D, strip: Strip, half: number) {
  fillBox(context, surfaceColours[strip.surface], -half, -half, 2 * half, 2 * half);
  context.strokeStyle = '#e3bd3d';
  context.lineWidth = half / 10;
  context.beginPath();
  context.arc(0, 0, half * 0.78, 0, 2 * Math.PI);
  context.stroke();
  const bar = half / 7;
  for (const x of [-2.2, 1.2]) fillBox(context, paint, x * bar, -3 * bar, bar, 6 * bar);
  fillBox(context, paint, -2 * bar, -bar / 2, 4 * bar, bar);
}

/** A map tile that shows an airfield from above, among fields. */
export function drawAirport({ lat, lon, seed, strips }: Airfield, tile: { z: number; x: number; y: number }) {
  const canvas = createCanvas(size, size);
  const context = canvas.getContext('2d');
  const count = 2 ** tile.z;
  // The map's projection stretches the ground away from the equator, so a tile covers less of it:
  // at zoom 14 and latitude 60 about 1223 m, or 4.8 m a pixel.
  const spanM = (equatorM * Math.cos((lat * Math.PI) / 180)) / count;
  const [worldX, worldY] = projectPlace(lat, lon);
  // Where the tile's corner lies from the airfield. If the airfield is a quarter of a tile to the
  // right of that corner, west is -306 m at a span of 1223 m.
  const [west, top] = [(tile.x - worldX * count) * spanM, (tile.y - worldY * count) * spanM];
  fillBox(context, '#38482f', 0, 0, size, size);
  context.scale(size / spanM, size / spanM);
  context.translate(-west, -top);
  // From 17 km a tile on, fields would be about 5 pixels wide and number in the thousands.
  if (spanM < 50 * fieldM) drawFields(context, seed, west, top, spanM);

  const isHeliport = !strips[0]!.idents[1];
  const hasParallel = strips[1]?.idents[0].endsWith('R') ?? false;
  // All the grass comes before any pavement, or the margin of a crossing strip would cover the
  // runway it crosses.
  for (const strip of strips) {
    onStrip(context, strip, (half) => {
      const margin = isHeliport ? 90 : hasParallel ? 540 : 380;
      context.fillStyle = '#66804f';
      context.beginPath();
      context.roundRect(-margin, -half - margin / 2, 2 * margin, 2 * half + margin, margin / 2);
      context.fill();
    });
  }
  onStrip(context, strips[0]!, (half) => {
    if (isHeliport) {
      fillBox(context, '#8b9096', -20, -80, 70, 100);
      fillBox(context, '#dde1e6', 26, -60, 20, 56);
    } else {
      // Parallel runways lie 1040 m apart, so an apron from 150 to 890 m fills the ground between
      // their two taxiways.
      drawTerminal(context, half, hasParallel ? 740 : 220);
      drawTaxiways(context, half, 150);
    }
  });
  if (hasParallel) onStrip(context, strips[1]!, (half) => drawTaxiways(context, half, -150));
  // Backwards, so that the main runway ends up on top where another crosses it.
  for (const strip of strips.toReversed()) {
    onStrip(context, strip, (half, halfWidth) =>
      isHeliport ? drawHelipad(context, strip, half) : drawRunway(context, strip, half, halfWidth),
    );
  }
  return canvas.encode('jpeg', 90);
}
