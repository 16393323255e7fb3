/*
 * Checks the shifts that placeMarkers gives against one name, with its default limit of 26 pixels.
 */
import { expect, test } from 'vitest';
import { placeMarkers, type Box } from './placeMarkers';

const box = (left: number, top: number, width: number, height: number): Box => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
});
const name = box(100, 100, 60, 14);

// The name spans 100 to 114 down the screen. A marker from 105 to 125 moves 114 + 1 - 105 = 10
// down, as up would take 26.
test.each([
  ['stays where there is room', [box(0, 0, 30, 20)], [0]],
  ['goes the short way below or above a name', [box(110, 105, 30, 20), box(110, 90, 30, 20)], [10, -11]],
  ['gives way to the marker before it', [box(0, 0, 30, 20), box(10, 10, 30, 20)], [0, null]],
  [
    'takes the other side of a name when one is taken',
    [box(110, 105, 30, 20), box(112, 104, 30, 20)],
    [10, -25],
  ],
  ['does not leave its place for far', [box(110, 85, 30, 45)], [null]],
])('a marker %s', (_, markers, shifts) => expect(placeMarkers(markers, [name])).toEqual(shifts));
