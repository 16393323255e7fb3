import { askPatiently } from '@kovraCore';

/** Waits for a request that has been made, and asks anew for as long as there is trouble. */
export function goOnAsking<Answer>(
  made: Promise<Answer> | undefined,
  ask: () => Promise<Answer>,
  signal: AbortSignal,
  onTrouble = () => {},
): Promise<Answer> {
  let next = made;
  return askPatiently(async () => {
    const request = next ?? ask();
    next = undefined;
    try {
      return await request;
    } catch (error) {
      if (!signal.aborted) onTrouble();
      throw error;
    }
  }, signal);
}
