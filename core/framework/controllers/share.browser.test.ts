/*
 * Makes the host's share plugin reject, first as cancelled and then as not implemented, and counts
 * the requests for the app's own sheet.
 */
import { expect, test, vi } from 'vitest';
import { broadcast } from '../../foundation/events/broadcast';
import { share } from './share';

test("the app's own sheet opens where the host can not share, but not after the user has cancelled", async () => {
  const refuse = vi.fn<() => Promise<never>>();
  vi.stubGlobal('Capacitor', { registerPlugin: () => ({ share: refuse }) });
  const onOpen = vi.fn();
  broadcast.on('rqstOpen', onOpen);
  for (const [message, opened] of [
    ['Share canceled', 0],
    ['"Share" plugin is not implemented on android', 1],
  ] as const) {
    refuse.mockRejectedValueOnce(new Error(message));
    share();
    // `share` returns before the rejection is handled; the timer lets the waiting promise
    // callbacks run first.
    await new Promise((done) => setTimeout(done));
    expect(onOpen).toHaveBeenCalledTimes(opened);
  }
  vi.unstubAllGlobals();
});
