import { store, utils } from '@kovraCore';
import { expect, onTestFinished, test, vi } from 'vitest';
import { countTriggeredAlerts } from './index';

test('to count the triggered of many alerts leaves connections for all else', async () => {
  const alerts = Array.from({ length: 12 }, (_, index) => {
    const id = `alert-${index}`;
    return { id, value: { id, type: 'forecast', lat: index, lon: 0 }, updated: 1 };
  });
  let [open, most] = [0, 0];
  const fetched = vi.spyOn(window, 'fetch').mockImplementation(async (url) => {
    most = Math.max(most, ++open);
    await utils.wait(1);
    open--;
    return Response.json(String(url).includes('/timestamps') ? { timestamps: [1] } : alerts);
  });
  onTestFinished(() => fetched.mockRestore());
  store.set('user', { id: 5 } as never);
  expect([await countTriggeredAlerts(), most]).toEqual([12, 4]);
});
