import { waitForConnection } from './connection';
import { createPauses } from './createPauses';

interface Trouble {
  valid: false;
  /** The server has answered that there is nothing to be had. */
  isFinal?: boolean;
  /** No server has answered. */
  isUnanswered?: boolean;
}

/**
 * For what would stay a hole in the map if it failed: asks until it is there, the server has none, or nobody wants it
 * any more. Until then it loads, and whoever waits for several such things shows those that have come.
 */
export async function outlastTrouble<Result extends { valid: true } | Trouble>(
  load: () => Promise<Result>,
  signal?: AbortSignal,
  pause = createPauses(signal),
): Promise<Result> {
  for (let mayHurry = true; ;) {
    const result = await load();
    if (result.valid || result.isFinal || signal?.aborted) return result;
    if (!result.isUnanswered) {
      await pause(true);
    } else if (!(await waitForConnection(signal))) {
      // The network has changed meanwhile, or is slow.
      if (!mayHurry) await pause();
      mayHurry = false;
    }
    if (signal?.aborted) return result;
  }
}
