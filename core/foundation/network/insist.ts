import { waitForConnection } from './connection';
import { createPauses } from './createPauses';

/** For what the app is of no use without: loads it until it is there. Yields false once nobody wants it any more. */
export async function insist(load: () => Promise<unknown>, isWanted = () => true): Promise<boolean> {
  const pause = createPauses();
  while (isWanted()) {
    const hasCome = await load().then(
      () => true,
      () => false,
    );
    if (hasCome) return isWanted();
    if (!(await waitForConnection())) await pause();
  }
  return false;
}
