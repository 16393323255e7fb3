/*
 * Lets an image's first load fail with a 503, then checks that `onResume` makes the same address
 * load.
 */
import { expect, onTestFinished, test } from 'vitest';
import { setFaults } from '../../../tests/support/sandboxUser';
import { broadcast } from '../../foundation/events/broadcast';
import { getDeviceID } from '../../foundation/host/device';
import * as brokenPictures from './brokenPictures';

test('a picture whose server was busy comes when the user returns', async () => {
  brokenPictures.init();
  const image = new Image();
  document.body.append(image);
  onTestFinished(() => image.remove());
  // `times: 1` spends the fault on the first request, so the one that the return causes can
  // succeed.
  await setFaults({ fault: 503, path: 'favicon', times: 1 });
  image.src = `/sandbox/web-site/img/favicon.ico?uid=${getDeviceID()}`;
  await expect.poll(() => image.complete).toBe(true);
  expect(image.naturalWidth).toBe(0);
  broadcast.emit('onResume');
  await expect.poll(() => image.naturalWidth).toBeGreaterThan(0);
});
