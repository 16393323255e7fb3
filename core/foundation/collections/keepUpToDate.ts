import { onReturn } from '../events/onReturn';
import { bestEffort } from '../utils';
import type { IDB } from './IDB';

/**
 * Renews this device's copy of a collection whenever the user comes back to the app. `announce` is called once another
 * page of the app, or another device, has changed something.
 */
export function keepUpToDate<Value extends object>(idb: IDB<Value>, announce: () => void): void {
  let isRenewing = false;

  async function takeOthersChanges(): Promise<void> {
    const read = async () => JSON.stringify(await idb.getAll());
    const known = await read();
    await idb.loadFromCloud();
    if ((await read()) !== known) announce();
  }

  async function renew(): Promise<void> {
    if (isRenewing) return;
    isRenewing = true;
    await bestEffort('IDB', takeOthersChanges, undefined, `Unable to renew ${idb.storeId}`);
    isRenewing = false;
  }

  idb.onForeignChange(announce);
  onReturn(() => void renew());
}
