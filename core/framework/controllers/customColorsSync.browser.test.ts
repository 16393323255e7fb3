/*
 * Checks that a colour scale saved in the cloud takes the place of the local one, and that a
 * change of user drops the former user's scales but keeps one made while signed out.
 */
import { expect, test, vi } from 'vitest';
import { registerUser, setFaults } from '../../../tests/support/sandboxUser';
import { colors } from '../../catalogue/colors';
import type { NumericGradient } from '../../catalogue/Color';
import * as authParams from '../../foundation/network/authParams';
import { broadcast } from '../../foundation/events/broadcast';
import * as http from '../../foundation/network/http';
import { store } from '../../foundation/settings/store';
import * as customColorsSync from './customColorsSync';

test('a colour scale made on another device shows at once, until somebody else signs in', async () => {
  authParams.init();
  await registerUser();
  const gradient: NumericGradient = [
    [200, [0, 0, 0, 255]],
    [320, [255, 0, 0, 255]],
  ];
  // Goes straight to the server, past the local collection, as a save on another device would.
  await http.put('/users/v1/data/colors/temp', { data: { id: 'temp', gradient } });
  await colors.temp.reloadCustomColor();
  // Read before `init`, this is the colour that must differ once the cloud's scale is in, and come
  // back when another user signs in.
  const before = colors.temp.color(320);

  const redraw = vi.fn(() => colors.temp.color(320));
  broadcast.on('redrawLayers', redraw);
  customColorsSync.init();
  await expect.poll(() => redraw).toHaveBeenCalledOnce();
  expect(redraw.mock.results[0]!.value).not.toBe(before);
  expect(colors.temp.getColorGradient()).toEqual(gradient);

  // Whoever signs in to save a scale finds it as they have made it; the next user does not.
  await colors.waves.setCustomColor(gradient, false);
  store.remove('user');
  await colors.wind.setCustomColor(gradient, false);
  // The fetch for the new user fails, so `isChanged` in `load` keeps its initial true and the
  // former scales still go from the screen.
  await setFaults({ fault: 500, path: '/data/colors' });
  await registerUser();
  await expect.poll(() => colors.temp.color(320)).toBe(before);
  await expect.poll(() => colors.waves.hasCustomColor()).toBe(false);
  expect(colors.wind.getColorGradient()).toEqual(gradient);
  await setFaults();
});
