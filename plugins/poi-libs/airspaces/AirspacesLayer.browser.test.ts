/*
 * Draws a made-up tile at two zooms and records each outline's colour, width and dashes instead of
 * painting it.
 */
import { expect, test } from 'vitest';
import { showReadyMap } from '../../../tessera/testMap';
import { AirspacesLayer } from './AirspacesLayer';

const square: [number, number][] = [[0, 0], [100, 0], [100, 100]]; // prettier-ignore

/** A control zone from the ground, then an airspace of class E above it. */
const tile = {
  polygons: [[square], [square]],
  tileSize: 100,
  airspaceType: [4, 7],
  lowerLimit: [0, 1000],
  icaoClass: [3, 4],
};

// Below zoom 8 outlines are fainter and undashed. From there on class E, index 4, is dashed, while
// the zone from the ground keeps a solid line of double width.
test.each([
  [7, ['rgba(0, 0, 0, 0.5) 2', 'rgba(0, 0, 0, 0.2) 1']],
  [9, ['#000000 2', 'rgba(0, 0, 0, 0.5) 1 10,3']],
])('at tile zoom %d zones from the ground stand out', async (zoom, expected) => {
  const layer = new AirspacesLayer().addTo(await showReadyMap());
  const context = document.createElement('canvas').getContext('2d')!;
  const strokes: string[] = [];
  // Must be replaced before drawing, since the style is read at each stroke.
  context.stroke = () => {
    const { strokeStyle, lineWidth } = context;
    strokes.push([strokeStyle, lineWidth, context.getLineDash()].join(' ').trim());
  };
  layer._drawTile(context, tile, zoom, zoom, 0, 0, 256, 256, new AbortController().signal);
  expect(strokes).toEqual(expected);
});
