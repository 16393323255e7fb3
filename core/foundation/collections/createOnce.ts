import { getHttpErrStatus } from '../network/errors';
import { getUserId } from '../user/userState';
import { tsMinute } from '../utils';

interface Found {
  /** Left out where whatever looks like the wish will do. */
  createdAt?: Date;
  /** Left out where all that is found is the user's own. */
  createdByUserId?: unknown;
}

interface Creation<Made> {
  /** Tells a repetition from another creation. */
  wish: object;
  send: () => Promise<Made>;
  /** What this device knows to be there. */
  listKnown?: () => Promise<Made[]>;
  /** What the service holds that looks like the wish. */
  listAlike: () => Promise<(Made & Found)[]>;
}

/** How far the device's clock may be ahead of the service's. */
const clockSlackMs = 10 * tsMinute;

/** The wishes that got no clear answer, with what was there before them. */
const unanswered = new Map<string, { sentAt: number; knownIds: string[] }>();

/**
 * A request can fail after the service has done as asked. So its repetition first looks whether the thing is there,
 * and takes that instead of making a second one.
 */
export async function createOnce<Made extends { id: string }>(creation: Creation<Made>): Promise<Made> {
  const key = JSON.stringify(creation.wish);
  const former = unanswered.get(key);
  const found =
    former &&
    (await creation.listAlike()).find(
      ({ id, createdByUserId = getUserId(), createdAt }) =>
        !former.knownIds.includes(id) &&
        String(createdByUserId) === String(getUserId()) &&
        (!createdAt || createdAt.getTime() > former.sentAt - clockSlackMs),
    );
  unanswered.delete(key);
  if (found) return found;

  const known = creation.listKnown?.().catch(() => []);
  const sentAt = Date.now();
  try {
    return await creation.send();
  } catch (error) {
    const status = getHttpErrStatus(error) ?? 0;
    const isRefused = status >= 400 && status < 500;
    if (!isRefused) unanswered.set(key, { sentAt, knownIds: (await known)?.map(({ id }) => id) ?? [] });
    throw error;
  }
}
