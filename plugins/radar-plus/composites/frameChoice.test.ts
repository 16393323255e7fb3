/*
 * Checks which frames the picture of a time is made from, on times ten apart of which some are
 * marked empty.
 */
import { expect, test } from 'vitest';
import { findSources } from './frameChoice';

const times = [0, 10, 20, 30, 40, 50];

test.each([
  ['its neighbours', 12, [], [10, 20]],
  ['a frame alone at its time', 20, [], [20]],
  ['the last frame beyond it', 60, [], [50]],
  ['the frames around an empty one', 20, [20], [10, 30]],
  ['the frame beyond an empty neighbour', 12, [20], [10, 30]],
  ['the one before an empty last frame', 50, [50], [40]],
  ['only the nearer side of a longer gap', 20, [20, 30], [10]],
  ['nothing amid a longer gap', 25, [20, 30], []],
  ['nothing behind a longer gap', 50, [40, 50], []],
])('a picture is made of %s', (_, ts, empty: number[], sources) => {
  // With 20 and 30 empty, the frame at 10 may stand for times up to 20, so it serves 20 but not
  // 25.
  expect(findSources(times, ts, (frameTs) => empty.includes(frameTs))).toEqual(sources);
});
