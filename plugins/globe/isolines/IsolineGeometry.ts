/*
 * Turns isoline data into geometry: ribbons for the lines, in full and thinned form, and sprites
 * for labels, highs and lows. Highs and lows note their points in a shared list; each line then
 * becomes a curve, is sampled for the ribbons, and gets labels only where that list leaves room.
 * Texts are put together from character sprites.
 */
import type { IsolineData } from '@kovraCore';
import { vec3 } from 'gl-matrix';
import type { Geometry } from '../engine/GlobeMesh';
import { placeToDir } from '../engine/GlobeUtils';
import { type Rect, type Sprite, SpriteBuilder } from '../engine/sprites';
import { centreSprites, getCharSprite, plateSprites } from '../markers/PoiIconAtlas';
import { createCurve, sampleCurve, selectLabelPoints, thinSamples } from './IsolineCurve';
import { RibbonBuilder, type Ribbons } from './RibbonBuilder';

type Anchor = Pick<Sprite, 'point' | 'direction' | 'color'>;

const black = [0, 0, 0, 255];
const plateAlpha = 192;
/** In radii of the globe: from a label to the next one of its line, and to any other. Near the poles points lie dense. */
const labelGaps = { sameLine: 0.15, any: 0.04 };

const scaleBox = (box: Rect, scale: number) => box.map((length) => length * scale) as unknown as Rect;

/** Centred on the point, with its lower edge at `y`. */
function addString(builder: SpriteBuilder, anchor: Anchor, text: string, y: number, scale: number): void {
  const characters = [...text].map(getCharSprite);
  // Pen and `y` are in unscaled units, since `scaleBox` scales the finished box. Advances of 10,
  // 12 and 10 put the characters at -16, -6 and 6.
  let pen = -characters.reduce((sum, { advance }) => sum + advance, 0) / 2;
  for (const { source, advance } of characters) {
    // A character without a picture still moves the pen.
    if (source)
      builder.addSprite({ ...anchor, source, box: scaleBox([pen, y, source[2], source[3]], scale) });
    pen += advance;
  }
}

function addLabel(builder: SpriteBuilder, anchor: Anchor, text: string): void {
  // Half the middle piece. For four characters it is 30: the middle runs from -30 to 30, and the
  // 16 wide ends take the plate to ±46 before scaling.
  const reach = 8 * text.length - 2;
  const color = [...anchor.color.slice(0, 3), plateAlpha];
  for (const [source, x, width] of [
    [plateSprites.left, -reach - 16, 16],
    [plateSprites.middle, -reach, 2 * reach],
    [plateSprites.right, reach, 16],
  ] as const) {
    builder.addSprite({ ...anchor, color, source, box: scaleBox([x, -16, width, 32], 0.9) });
  }
  addString(builder, { ...anchor, color: black }, text, -13, 0.8);
}

const isClear = (point: vec3, others: vec3[], gap: number) =>
  others.every((other) => vec3.squaredDistance(point, other) > gap * gap);

/** Adds their points to `taken`. */
function createCentres(data: IsolineData, taken: vec3[]): Geometry {
  const builder = new SpriteBuilder();
  for (const kind of ['low', 'high'] as const) {
    // The server's answer may lack either.
    const { value: values = [], points = [] } = data[kind] ?? {};
    const source = centreSprites[kind];
    for (const [index, value] of values.entries()) {
      const place = { lat: points[2 * index]!, lon: points[2 * index + 1]! };
      // Also passes over a value whose coordinates are missing, as `undefined` is not finite.
      if (![value, place.lat, place.lon].every(Number.isFinite)) continue;
      const anchor = { point: placeToDir(place), color: data.colorFn(value) };
      taken.push(anchor.point);
      builder.addSprite({ ...anchor, source, box: scaleBox([-source[2] / 2, 0, source[2], source[3]], 1.3) });
      addString(builder, anchor, data.formatFn(value), -28, 1);
    }
  }
  return builder.finish();
}

interface IsolineGeometry extends Record<'labels' | 'centres', Geometry> {
  lines: Ribbons;
  /** The same lines for globes of up to `smallGlobe` pixels, on which most of their samples can't be told apart. */
  plainLines: Ribbons;
}

export const smallGlobe = 1200;
/** A quarter of a pixel there. */
const plainTolerance = 0.5 / smallGlobe;

/** A broken line is left out. */
export function createGeometry(data: IsolineData): IsolineGeometry {
  const [lines, plainLines] = [new RibbonBuilder(), new RibbonBuilder()];
  const labels = new SpriteBuilder();
  const taken: vec3[] = [];
  // Must run before the loop: otherwise `taken` would lack these points, and labels could cover a
  // high or low.
  const centres = createCentres(data, taken);
  for (const line of data.isoline) {
    // The finite check guards `line.points`: an empty entry has no value and stops there.
    const curve = Number.isFinite(line?.value) && createCurve(line.points);
    if (!curve) continue;
    const color = data.colorFn(line.value);
    const text = data.formatFn(line.value);
    const samples = sampleCurve(curve);
    lines.addLine(samples, color);
    plainLines.addLine(thinSamples(samples, plainTolerance), color);
    const ofLine: vec3[] = [];
    for (const index of selectLabelPoints(curve)) {
      const point = curve.basePoints[index]!;
      // On a globe 2000 pixels across, seen face on, the gaps are 150 pixels to labels of the same
      // line and 40 to anything else. Points come flattest first, so the flattest with room wins.
      if (!isClear(point, ofLine, labelGaps.sameLine) || !isClear(point, taken, labelGaps.any)) continue;
      ofLine.push(point);
      taken.push(point);
      addLabel(labels, { point, direction: curve.tangents[index], color }, text);
    }
  }
  return { lines: lines.finish(), plainLines: plainLines.finish(), labels: labels.finish(), centres };
}
