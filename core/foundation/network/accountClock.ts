import { storage } from '../settings/storage';

/** Servers name whole seconds, and a busy one the last but one. */
const slackMs = 3000;

/** How far the account's clock is ahead of the device's. */
let aheadMs = Number(storage.get('accountClockAhead') ?? 0);

/** The time by the account's clock, which all devices of a user share. */
export const accountNow = (): number => Date.now() + aheadMs;

/** Takes the time over that the servers name with an answer to a request of `sentAt`, which no browser may have kept. */
export function learnTime(headers: Headers, sentAt: number): void {
  const time = Date.parse(headers.get('date') ?? '');
  // A cache on the way has kept it for so long.
  if (Number.isNaN(time) || Number(headers.get('age'))) return;
  // It was written between the request and now: a clock that fits is left alone.
  const ahead = Math.min(Math.max(aheadMs, time - Date.now()), time + slackMs - sentAt);
  if (ahead !== aheadMs) storage.put('accountClockAhead', (aheadMs = ahead));
}
