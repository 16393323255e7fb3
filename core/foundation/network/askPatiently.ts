import { getHttpErrStatus } from './errors';
import { outlastTrouble } from './outlastTrouble';
import { isFinalStatus } from './statuses';

/** For requests whose answers would be missed on the map, see `outlastTrouble`: fails only with an answer that is one. */
export async function askPatiently<Answer>(
  ask: () => Promise<Answer>,
  signal?: AbortSignal,
  pause?: () => Promise<void>,
): Promise<Answer> {
  const load = async () => {
    try {
      return { valid: true as const, answer: await ask() };
    } catch (error) {
      const status = getHttpErrStatus(error);
      const isFinal = status === undefined || isFinalStatus(status);
      // Half an answer is none, nor is the page by which a network asks the user to sign in.
      return { valid: false as const, error, isFinal, isUnanswered: !isFinal && status < 300 };
    }
  };
  const result = await outlastTrouble(load, signal, pause);
  if (result.valid) return result.answer;
  throw result.error;
}
