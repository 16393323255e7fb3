/*
 * Checks on a faked clock that the limit in `readBody` applies to each silence between bytes, not
 * to the whole download.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { readBody, StallError } from './stalling';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A byte after each pause. */
const trickle = (pausesS: number[]) =>
  new Response(
    new ReadableStream({
      async pull(controller) {
        const pause = pausesS.shift();
        if (pause === undefined) return controller.close();
        await new Promise((done) => setTimeout(done, pause * 1000));
        controller.enqueue(Uint8Array.of(pause));
      },
    }),
  );

test('a slow answer arrives whole, a stalled one fails', async () => {
  // The first body's pauses add up to 74 s, but none reaches 30 s; the second fails at its 31 s
  // pause. `allSettled` handles that rejection before the clock runs.
  const outcomes = Promise.allSettled([readBody(trickle([29, 20, 25])), readBody(trickle([1, 31]))]);
  await vi.runAllTimersAsync();
  expect(await outcomes).toEqual([
    { status: 'fulfilled', value: Uint8Array.of(29, 20, 25).buffer },
    { status: 'rejected', reason: expect.any(StallError) },
  ]);
});
