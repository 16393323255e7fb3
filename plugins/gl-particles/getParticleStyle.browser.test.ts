/*
 * Checks how many particles a screen gets and how their style follows the device's share and the
 * user's look. The expected numbers come from the real settings, so a change of those settings
 * shows up here. The last test writes to the shared store and has to put it back.
 */
import { store } from '@kovraCore';
import { expect, test } from 'vitest';
import { getParticleStyle } from './getParticleStyle';
import { particleSettings } from './ParticleSettings';

const phone = {
  width: 400,
  height: 800,
  zoom: 5,
  pixelRatio: 2,
  isHighZoom: false,
  isWaves: false,
  share: 1,
};

// The amounts stand in the order wind, currents, waves, for a page of 400 by 800.
test.each([
  [0, [15_000, 14_400, 10_816]],
  [2, [6400, 6400, 6400]],
  [5, [1562, 1896, 2913]],
  [10, [149, 250, 785]],
])('at zoom %d a phone gets its number of particles of each kind', (zoom, amounts) => {
  const { wind, currents, waves } = particleSettings;
  expect([wind, currents, waves].map((settings) => settings.getAmount(400, 800, zoom))).toEqual(amounts);
});

// Columns are rounded down after adding one. Seven columns mean a raw value from 6 up to 7; half
// of that is from 3 up to 3.5, which gives 4.
test('a slow device draws fewer particles and computes fewer of them', () => {
  const { countPerBlock, columns } = getParticleStyle(particleSettings.wind, phone);
  const slow = getParticleStyle(particleSettings.wind, { ...phone, share: 0.5 });
  expect([countPerBlock, columns, slow.countPerBlock, slow.columns]).toEqual([98, 7, 49, 4]);
});

test('only the wind follows the look that the user has set', () => {
  const look = { multiplier: 0.5, velocity: 2, width: 0.5, blending: 1.5, opacity: 1.6 };
  const before = getParticleStyle(particleSettings.wind, phone);
  const waves = getParticleStyle(particleSettings.waves, { ...phone, isWaves: true });
  store.set('particles', look);
  const after = getParticleStyle(particleSettings.wind, phone);
  expect(particleSettings.wind.getAmount(400, 800, 5)).toBe(12_500);
  expect(after.speed).toBe(2 * before.speed);
  expect(after.trailTicks).toBeGreaterThan(before.trailTicks);
  // More than full opacity brightens the colour and thins the cover.
  expect(after.color[0]).toBeGreaterThan(before.color[0]);
  // With opacity 1.6 the grey is 0.4 * (1.12 + 0.4) = 0.608, while the cover is 0.4 * (0.4 + 0.1)
  // = 0.2.
  expect(after.color[3]).toBeLessThan(before.color[3]);
  expect(getParticleStyle(particleSettings.waves, { ...phone, isWaves: true })).toEqual(waves);
  // The store outlives the test, so the look would reach later ones.
  store.set('particles', null as never);
});
