/*
 * Tests the reader against the real catalogue file, and the sky's rotation against known sidereal
 * times.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { getStarsRotation, readStars } from './stars';

const degrees = 180 / Math.PI;

test('the catalogue has Sirius as its largest star and Betelgeuse as a red one', () => {
  // The copy has a buffer of its own that starts at the file's first byte; a Node buffer may lie
  // inside a larger one.
  const file = new Uint8Array(readFileSync(new URL('../../../img/textures/stars6_5.dat', import.meta.url)));
  const stars = readStars(file.buffer).sort((a, b) => b.size - a.size);
  const find = (ascension: number, declination: number) =>
    stars.find(
      (star) =>
        Math.hypot(star.ascension * degrees - ascension, star.declination * degrees - declination) < 0.05,
    )!;
  expect(find(101.287, -16.716)).toBe(stars[0]);
  expect(stars[1]!.size).toBeLessThan(stars[0]!.size);
  expect(find(88.793, 7.407).color).toEqual([255, 64, 0]);
  // Twelve bytes hold two records of five; the rest is dropped.
  expect(readStars(file.buffer.slice(0, 12))).toHaveLength(2);
});

test.each([
  ['2000-01-01T12:00Z', 280.46],
  ['2026-07-01T00:00Z', 279.06],
])('at %s the sky stands as the sidereal time of Greenwich, %d°, has it', (time, sidereal) => {
  const angle = 180 - getStarsRotation(Date.parse(time)) * degrees;
  // Comparing cosines makes a full turn count as nothing. The first case gives about 282.85°,
  // which is 2.4° off and within the 3° allowed.
  expect(Math.cos((angle - sidereal) / degrees)).toBeGreaterThan(Math.cos(3 / degrees));
});
