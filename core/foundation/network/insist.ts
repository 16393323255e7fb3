import { appServices } from '../page/appServices';
import { t } from '../texts/trans';
import { waitForConnection } from './connection';
import { createPauses } from './createPauses';
import { getHttpErrStatus } from './errors';
import { isReplaced } from './isReplaced';

let isOffered = false;

/** The user says when, for they may be in the middle of something. */
function offerNewStart(): void {
  if (isOffered) return;
  isOffered = true;
  const buttons = [{ label: t.RETRY, primary: true, onclick: () => location.reload() }];
  const onclose = () => void (isOffered = false);
  void appServices.displayTopMessage({ type: 'error', html: t.LOAD_FAILED, buttons, onclose });
}

/**
 * For code that the app is of no use without: loads it until it is there. Yields false once nobody wants it any more, or
 * where it is gone with a former build; then a new start is offered, which brings the present one.
 */
export async function insist(load: () => Promise<unknown>, isWanted = () => true): Promise<boolean> {
  const pause = createPauses();
  while (isWanted()) {
    try {
      await load();
      return isWanted();
    } catch (error) {
      if (getHttpErrStatus(error) === 404 && (await isReplaced())) {
        if (isWanted()) offerNewStart();
        return false;
      }
    }
    if (!(await waitForConnection())) await pause();
  }
  return false;
}
