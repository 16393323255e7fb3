import { idbInstances, store, userAlerts, utils } from '@kovraCore';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { AlertRecord } from '../alert-record/index';
import { countTriggeredAlerts } from './alertStatus';
import { lacksTimes, sortAlertsByStatus, type SortedAlerts } from './index';

test('the triggered alerts count, whatever becomes of the others, and one that can not be checked is missed', async () => {
  let isBroken = true;
  let ids: string[] = [];
  const answer = (url: string) => {
    if (url.includes('/stormy/')) return Response.json({ timestamps: [1] });
    if (isBroken) return new Response('', { status: 503 });
    if (url.includes('/timestamps')) return Response.json({ timestamps: [] });
    const describe = (id: string) => ({ id, value: { id, type: 'forecast', lat: 1, lon: 0 }, updated: 1 });
    return ids.length ? Response.json(ids.map(describe)) : new Response(null, { status: 204 });
  };
  const fetched = vi.spyOn(window, 'fetch').mockImplementation(async (url) => answer(String(url)));
  onTestFinished(() => fetched.mockRestore());
  store.set('user', { id: 4 } as never);
  const status = { status: 503 };
  await expect(countTriggeredAlerts()).rejects.toMatchObject(status);
  await expect(userAlerts.getNearAlerts({ lat: 1, lon: 0 })).rejects.toMatchObject(status);

  // The device was told once that there are none.
  isBroken = false;
  await idbInstances.userAlertsIdb.loadFromCloud();
  isBroken = true;
  expect(await countTriggeredAlerts()).toMatchObject({ sortedAlerts: [], isWhole: false });

  ids = ['stormy', 'calm'];
  isBroken = false;
  await userAlerts.getAlerts();
  isBroken = true;
  const found = await countTriggeredAlerts();
  expect(found).toMatchObject({ count: 1, isWhole: false });
  isBroken = false;
  expect(await countTriggeredAlerts(found)).toMatchObject({ count: 1, isWhole: true });
});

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
  expect([(await countTriggeredAlerts()).count, most]).toEqual([12, 4]);
});

test('an alert whose times can not be had stands between the triggered and the quiet', async () => {
  const answers: Record<string, () => Response> = {
    quiet: () => Response.json({ timestamps: [] }),
    garbled: () => Response.json({ timestamps: null }),
    suspended: () => Response.json({ timestamps: [5] }),
    refused: () => new Response('', { status: 500 }),
    triggered: () => Response.json({ timestamps: [2, 1] }),
  };
  const fetched = vi.spyOn(window, 'fetch').mockImplementation(async (url) => {
    const id = Object.keys(answers).find((name) => String(url).includes(`/${name}/timestamps`));
    return answers[id!]!();
  });
  onTestFinished(() => fetched.mockRestore());
  const alerts = Object.keys(answers).map((id): AlertRecord => {
    return { id, type: 'forecast', lat: 0, lon: 0, suspended: id === 'suspended' };
  });
  const checked = await sortAlertsByStatus(alerts);
  const describe = ({ sortedAlerts }: SortedAlerts) =>
    sortedAlerts.map(({ id, status }) => `${id} ${status}`);
  expect(describe(checked)).toEqual([
    'triggered triggered',
    'garbled unknown',
    'refused unknown',
    'quiet normal',
    'suspended suspended',
  ]);
  expect(checked.triggeredTimestamps).toEqual([1, 2]);

  // A warning outlasts a failure; that all was quiet does not, and what is new shows beside it.
  answers.quiet = answers.triggered = answers.refused!;
  answers.garbled = () => Response.json({ timestamps: [7] });
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * utils.tsMinute });
  onTestFinished(() => void vi.useRealTimers());
  const again = await sortAlertsByStatus(alerts, checked);
  expect(describe(again).slice(0, 4)).toEqual([
    'garbled triggered',
    'triggered triggered',
    'quiet unknown',
    'refused unknown',
  ]);
  expect([again.triggeredTimestamps, lacksTimes(again)]).toEqual([[1, 2, 7], true]);
});
