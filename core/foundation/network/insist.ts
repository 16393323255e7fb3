import { waitForConnection } from './connection';
import { createPauses } from './createPauses';
import { getHttpErrStatus } from './errors';
import { isReplaced } from './isReplaced';

/**
 * For code that the app is of no use without: loads it until it is there. Yields false once nobody wants it any more, or
 * where it is gone with a former build.
 */
export async function insist(load: () => Promise<unknown>, isWanted = () => true): Promise<boolean> {
  const pause = createPauses();
  while (isWanted()) {
    try {
      await load();
      return isWanted();
    } catch (error) {
      if (getHttpErrStatus(error) === 404 && (await isReplaced())) return false;
    }
    if (!(await waitForConnection())) await pause();
  }
  return false;
}
