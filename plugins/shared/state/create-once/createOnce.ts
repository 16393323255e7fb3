import { errors, user, utils } from '@kovraCore';

interface Created {
  id: string;
  createdByUserId: unknown;
  createdAt: Date;
}

interface Creation<Made> {
  /** Tells a repetition from another creation. */
  wish: object;
  send: () => Promise<Made>;
  /** What this device knows to be there. */
  listKnown: () => Promise<Made[]>;
  /** What the service holds that looks like the wish. */
  listAlike: () => Promise<Made[]>;
}

/** How far the device's clock may be ahead of the service's. */
const clockSlackMs = 10 * utils.tsMinute;

/** The wishes that got no clear answer, with what was there before them. */
const unanswered = new Map<string, { sentAt: number; knownIds: string[] }>();

/**
 * A request can fail after the service has done as asked. So its repetition first looks whether the thing is there,
 * and takes that instead of making a second one.
 */
export async function createOnce<Made extends Created>(creation: Creation<Made>): Promise<Made> {
  const key = JSON.stringify(creation.wish);
  const former = unanswered.get(key);
  const found =
    former &&
    (await creation.listAlike()).find(
      ({ id, createdByUserId, createdAt }) =>
        !former.knownIds.includes(id) &&
        String(createdByUserId) === String(user.getUserId()) &&
        createdAt.getTime() > former.sentAt - clockSlackMs,
    );
  unanswered.delete(key);
  if (found) return found;

  const known = creation.listKnown().catch(() => []);
  const sentAt = Date.now();
  try {
    return await creation.send();
  } catch (error) {
    const status = errors.getHttpErrStatus(error) ?? 0;
    const isRefused = status >= 400 && status < 500;
    if (!isRefused) unanswered.set(key, { sentAt, knownIds: (await known).map(({ id }) => id) });
    throw error;
  }
}
