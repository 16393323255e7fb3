import { expect, test } from 'vitest';
import { simplifyWaypoints } from './simplifyWaypoints';

const createTrack = (length: number, place: (i: number) => [number, number]) =>
  Array.from({ length }, (_, i) => ({ lat: place(i)[0], lon: place(i)[1] }));

test('a long winding track keeps its ends and its bends in at most 100 points', async () => {
  const track = createTrack(5000, (i) => [46 + Math.sin(i / 80) / 10, 7 + i / 2000]);
  const kept = await simplifyWaypoints(track);
  expect(kept.length).toBeLessThanOrEqual(100);
  expect([kept[0], kept.at(-1)]).toEqual([track[0], track.at(-1)]);
  expect(kept.filter(({ lat }) => lat > 46.09).length).toBeGreaterThanOrEqual(10);
});

test.each([
  ['a straight line', createTrack(20, (i) => [i, i]), 2],
  ['a straight line across the 180th meridian', createTrack(20, (i) => [i, ((350 + i) % 360) - 180]), 2],
  ['a standstill', createTrack(5, () => [1, 2]), 2],
  ['one point', createTrack(1, () => [1, 2]), 1],
])('%s needs only its ends', async (_, track, count) => {
  expect(await simplifyWaypoints(track)).toEqual([track[0], track.at(-1)].slice(0, count));
});
