import { onReturn } from '../events/onReturn';

const firstPauseMs = 1000;
const longestPauseMs = 30_000;

/** Waits; `isBusy` tells that the server has answered, and could not do what was asked. */
export type Pause = (isBusy?: boolean) => Promise<void>;

/**
 * For whoever asks a server again. Each call waits longer than the one before, and not as long as other clients do. An
 * abort, a return to the app or of the line ends the wait; but a busy server is no less so because the line is back.
 */
export function createPauses(signal?: AbortSignal, longestMs = longestPauseMs): Pause {
  let pauseMs = firstPauseMs;
  return (isBusy = false) =>
    new Promise((resolve) => {
      if (signal?.aborted) return resolve();
      const end = () => {
        clearTimeout(timer);
        stopListening();
        signal?.removeEventListener('abort', end);
        resolve();
      };
      const timer = setTimeout(end, pauseMs * (0.6 + 0.8 * Math.random()));
      const stopListening = onReturn((cause) => {
        if (cause === 'user' || !isBusy) end();
      });
      signal?.addEventListener('abort', end);
      pauseMs = Math.min(2 * pauseMs, longestMs);
    });
}
