import { waitForConnection } from './connection';
import { createPauses } from './createPauses';
import { getHttpErrStatus } from './errors';
import { isReplaced } from './isReplaced';

/** `gone`: with a former build, so that only a new start brings it. */
type Outcome = 'loaded' | 'gone' | 'unwanted';

/** For code that the app is of no use without: loads it until it is there, or nobody wants it any more. */
export async function insist(load: () => Promise<unknown>, isWanted = () => true): Promise<Outcome> {
  const pause = createPauses();
  while (isWanted()) {
    try {
      await load();
      return isWanted() ? 'loaded' : 'unwanted';
    } catch (error) {
      if (getHttpErrStatus(error) === 404 && (await isReplaced())) return isWanted() ? 'gone' : 'unwanted';
    }
    if (!(await waitForConnection())) await pause();
  }
  return 'unwanted';
}
