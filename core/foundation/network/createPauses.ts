import { onReturn } from '../events/onReturn';

const firstPauseMs = 1000;
const longestPauseMs = 30_000;

/**
 * For whoever asks a server again. Each call waits longer than the one before; an abort, a return to the app or of the
 * line ends the wait.
 */
export function createPauses(signal?: AbortSignal, longestMs = longestPauseMs): () => Promise<void> {
  let pauseMs = firstPauseMs;
  return () =>
    new Promise((resolve) => {
      if (signal?.aborted) return resolve();
      const end = () => {
        clearTimeout(timer);
        stopListening();
        signal?.removeEventListener('abort', end);
        resolve();
      };
      const timer = setTimeout(end, pauseMs);
      const stopListening = onReturn(end);
      signal?.addEventListener('abort', end);
      pauseMs = Math.min(2 * pauseMs, longestMs);
    });
}
