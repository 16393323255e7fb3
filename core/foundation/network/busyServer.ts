const firstPauseMs = 1000;
const longestPauseMs = 30_000;

/** The server has no time just now, or is away behind its gateway: the same request may soon be answered. */
export const isBusyStatus = (status: number): boolean => [429, 502, 503, 504].includes(status);

/** Each call waits longer than the one before; an abort ends the wait. */
export function createPauses(signal?: AbortSignal, longestMs = longestPauseMs): () => Promise<void> {
  let pauseMs = firstPauseMs;
  return () =>
    new Promise((resolve) => {
      const end = () => {
        clearTimeout(timer);
        signal?.removeEventListener('abort', end);
        resolve();
      };
      const timer = setTimeout(end, pauseMs);
      signal?.addEventListener('abort', end);
      pauseMs = Math.min(2 * pauseMs, longestMs);
    });
}
