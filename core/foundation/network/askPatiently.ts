import { isBusyStatus } from './busyServer';
import { getHttpErrStatus } from './errors';
import { outlastTrouble } from './outlastTrouble';

/** For requests whose answers would be missed on the map, see `outlastTrouble`: fails only with an answer that is one. */
export async function askPatiently<Answer>(
  ask: () => Promise<Answer>,
  signal: AbortSignal,
  pause?: () => Promise<void>,
): Promise<Answer> {
  const load = async () => {
    try {
      return { valid: true as const, answer: await ask() };
    } catch (error) {
      const status = getHttpErrStatus(error) ?? Infinity;
      // Half an answer is none, nor is the page by which a network asks the user to sign in.
      return { valid: false as const, error, isUnanswered: status < 300, isBusy: isBusyStatus(status) };
    }
  };
  const result = await outlastTrouble(load, signal, false, pause);
  if (result.valid) return result.answer;
  throw result.error;
}
