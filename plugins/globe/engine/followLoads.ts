import { renderUtils } from '@kovraCore';

/** Late ones that come this close to each other are told of together. */
const batchMs = 300;

/**
 * For things that may load for long, each by itself. Calls back when all have ended, or after `patienceMs` for the sake
 * of those that are there; then for the late ones as they come.
 */
export function followLoads(
  loads: readonly Promise<unknown>[],
  signal: AbortSignal,
  onChange: () => void,
  patienceMs: number = renderUtils.longestStandInMs,
): void {
  let awaited = loads.length;
  let hasBegun = false;
  const tell = () => {
    clearTimeout(timer);
    timer = undefined;
    hasBegun = true;
    onChange();
  };
  let timer: ReturnType<typeof setTimeout> | undefined = setTimeout(tell, patienceMs);
  signal.addEventListener('abort', () => clearTimeout(timer));
  for (const load of loads) {
    void load.then(() => {
      if (signal.aborted) return;
      awaited -= 1;
      if (!awaited) tell();
      else if (hasBegun) timer ??= setTimeout(tell, batchMs);
    });
  }
}
