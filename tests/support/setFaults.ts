import type { Page } from 'playwright';
import { inject } from 'vitest';
import type { Fault } from '../../sandbox/server/faults';

/** Lets the sandbox fail for this page's device alone, in place of its former faults: other tests use it meanwhile. */
export async function setFaults(page: Page, faults: Fault[]): Promise<void> {
  const id = await page.evaluate(() => (K as unknown as typeof import('@kovraCore')).device.getDeviceID());
  const own = faults.map((fault) => ({ ...fault, path: `${fault.path ?? ''}*uid=${id}` }));
  const body = JSON.stringify({ scope: id, faults: own });
  await fetch(`${inject('appUrl')}/sandbox/control`, { method: 'POST', body });
}
