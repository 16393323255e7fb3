import { getUserId, isOthers, requireSameUser } from '../user/userState';

/**
 * The requests that change one collection of the account: one after the other for each key, as the account keeps the last
 * that it gets.
 */
export class UserTurns {
  /** The last one of each key that is still under way; the next one waits for it. */
  private readonly pending = new Map<string, Promise<unknown>>();

  /** `clearFormer` takes away what a former user has changed on this device. */
  constructor(private readonly clearFormer: () => Promise<void>) {}

  /** What is under way for a key. */
  find(key: string): Promise<unknown> | undefined {
    return this.pending.get(key);
  }

  get isBusy(): boolean {
    return this.pending.size > 0;
  }

  /** Others may have begun by then. */
  async waitForAll(): Promise<void> {
    await Promise.allSettled(this.pending.values());
  }

  async take<Result>(key: string, work: () => Promise<Result>): Promise<Result> {
    const earlier = this.pending.get(key);
    const pending = earlier ? earlier.then(work, work) : work();
    this.pending.set(key, pending);
    try {
      return await pending;
    } finally {
      if (this.pending.get(key) === pending) this.pending.delete(key);
    }
  }

  /** The same for what the user changes now: it reaches neither the account nor the copy of whoever signs in next. */
  takeForUser<Result>(key: string, work: () => Promise<Result>): Promise<Result> {
    const userId = getUserId();
    return this.take(key, async () => {
      // Somebody else may have signed in while it waited for its turn, to whom even what was nobody's would go by now.
      requireSameUser(userId);
      const result = await work();
      // They may have signed in before the answer; their load waits for this turn.
      if (isOthers(userId)) await this.clearFormer();
      return result;
    });
  }
}
