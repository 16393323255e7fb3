import { createPauses } from './busyServer';
import { waitForConnection } from './connection';

interface Trouble {
  valid: false;
  /** No server has answered. */
  isUnanswered?: boolean;
  isBusy?: boolean;
}

/**
 * For what would stay a hole in the map if it failed. The answer is waited for while the app is offline or the server
 * busy, and what no server answers though one can be reached is asked for once more: the network has changed meanwhile,
 * or is slow. `isLast` leaves that to the caller.
 */
export async function outlastTrouble<Result extends { valid: true } | Trouble>(
  load: () => Promise<Result>,
  signal?: AbortSignal,
  isLast = false,
  pause = createPauses(signal),
): Promise<Result> {
  for (;;) {
    const result = await load();
    if (result.valid || signal?.aborted) return result;
    if (result.isBusy) {
      await pause();
    } else if (result.isUnanswered) {
      const wasOffline = await waitForConnection(signal);
      if (isLast && !wasOffline) return result;
      isLast = !wasOffline;
    } else {
      return result;
    }
    if (signal?.aborted) return result;
  }
}
