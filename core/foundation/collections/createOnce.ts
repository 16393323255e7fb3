import { accountNow } from '../network/accountClock';
import { getHttpErrStatus } from '../network/errors';
import { getUserId, requireSameUser } from '../user/userState';
import { tsHour, tsSecond } from '../utils';
import * as changes from './changes';

interface Found {
  /** Left out where whatever looks like the wish will do. */
  createdAt?: Date;
  /** Left out where all that is found is the user's own. */
  createdByUserId?: unknown;
}

interface Creation<Wish, Made> {
  /** Tells a repetition from another creation. */
  wish: Wish;
  /**
   * Lives as long as the form that the wish comes from. What an earlier attempt of the same form has made is changed
   * in place of making a second one.
   */
  form?: object;
  send: () => Promise<Made>;
  /** What this device knows to be there. */
  listKnown?: () => Promise<Made[]>;
  /** What the service holds that looks like the wish, or like the former one of the form. */
  listAlike: (wish: Wish) => Promise<(Made & Found)[]>;
  /** Makes what the form holds now of what it held before. */
  change?: (made: Made) => Promise<Made>;
}

const place = 'creations';

/** Whoever asks for the same so much later wants a second one. */
const attemptLifetimeMs = tsHour;

/** How far the clock that dates a creation may be behind. */
const clockSlackMs = 10 * tsSecond;

/** By user and wish. */
const underWay = new Map<string, Promise<unknown>>();

/** The wishes that got no clear answer, by the form that they came from. */
const begunWishes = new WeakMap<object, unknown>();

type Attempt = changes.Change<string[]>;

function findAttempt(wish: object): Attempt | undefined {
  for (const attempt of changes.list<string[]>(place, getUserId())) {
    if (attempt.time < accountNow() - attemptLifetimeMs) changes.forget(attempt);
    else if (attempt.key === JSON.stringify(wish)) return attempt;
  }
  return undefined;
}

/** What the attempt has made, though no answer has said so. */
function findMade<Made extends { id: string }>(
  { time, value: knownIds }: Attempt,
  alike: (Made & Found)[],
): Made | undefined {
  const candidates = alike.filter(
    ({ id, createdByUserId = getUserId(), createdAt }) =>
      !knownIds.includes(id) &&
      String(createdByUserId) === String(getUserId()) &&
      (!createdAt || createdAt.getTime() > time - clockSlackMs),
  );
  return candidates.sort((a, b) => Number(b.createdAt ?? 0) - Number(a.createdAt ?? 0))[0];
}

/**
 * A request can fail after the service has done as asked. So its repetition, even after a restart, first looks whether
 * the thing is there, and takes that instead of making a second one. While it is under way, all who ask for the same share it.
 */
export function createOnce<Wish extends object, Made extends { id: string }>(
  creation: Creation<Wish, Made>,
): Promise<Made> {
  const key = JSON.stringify([getUserId(), creation.wish]);
  const running = underWay.get(key) as Promise<Made> | undefined;
  if (running) return running;
  const making = makeUnlessThere(creation).finally(() => underWay.delete(key));
  underWay.set(key, making);
  return making;
}

async function makeUnlessThere<Wish extends object, Made extends { id: string }>(
  creation: Creation<Wish, Made>,
): Promise<Made> {
  const { wish, form = {} } = creation;
  const userId = getUserId();
  const begun = (begunWishes.get(form) ?? wish) as Wish;
  const attempt = findAttempt(begun);
  if (attempt) {
    const alike = await creation.listAlike(begun);
    requireSameUser(userId);
    const found = findMade(attempt, alike);
    const isSame = JSON.stringify(begun) === JSON.stringify(wish);
    const made = found && !isSame && creation.change ? await creation.change(found) : found;
    changes.forget(attempt);
    begunWishes.delete(form);
    if (made) return made;
  }

  const known = await creation.listKnown?.().catch(() => []);
  requireSameUser(userId);
  const subject = { userId, place, key: JSON.stringify(wish) };
  // Before the request: the page may close while it is under way.
  changes.note({ ...subject, value: known?.map(({ id }) => id) ?? [] });
  begunWishes.set(form, wish);
  const end = () => {
    changes.forget(subject);
    begunWishes.delete(form);
  };
  try {
    const made = await creation.send();
    end();
    return made;
  } catch (error) {
    const status = getHttpErrStatus(error) ?? 0;
    if (status >= 400 && status < 500) end();
    throw error;
  }
}
