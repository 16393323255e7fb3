import { user } from '@kovraCore';

/**
 * Sends a change to the account. Where the session has ended meanwhile the sign-in opens, and the change is sent once
 * more after it. Rejects if it has failed otherwise.
 */
export async function retryAfterSignIn(
  change: () => Promise<unknown>,
  afterLogin?: Parameters<typeof user.leaveToSignIn>[2],
): Promise<void> {
  try {
    await change();
  } catch (error) {
    if (!(await user.leaveToSignIn(error, change, afterLogin))) throw error;
  }
}
