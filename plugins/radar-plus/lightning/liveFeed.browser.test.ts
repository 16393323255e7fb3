/*
 * Runs the live feed against a sandbox server that is told to answer 503 for chosen paths. With
 * the stream refused, new strikes must still arrive; with `/blitz/v3/hot` refused as well, the
 * store must report that strikes are missing.
 */
import { createPauses } from '@kovraCore';
import { expect, onTestFinished, test, vi } from 'vitest';
import { ServerClock } from '../player/ServerClock';
import { hourMs } from '../player/timelineScale';
import { LightningFrameStore } from './LightningFrameStore';
import { fetchStrikeFile, LightningLiveFeed } from './LightningLiveFeed';
import { StrikeFiles } from './StrikeFiles';

const refuse = (...paths: string[]) => {
  const faults = paths.map((path) => ({ fault: 503, path }));
  return fetch('/sandbox/control', { method: 'POST', body: JSON.stringify({ scope: 'strikes', faults }) });
};

test('new strikes come without the stream, too; when nobody tells of them that is known', async () => {
  await refuse('/blitz/v4/sse');
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'performance'] });
  const clock = new ServerClock();
  const store = new LightningFrameStore(new StrikeFiles(fetchStrikeFile), clock, createPauses, () => {});
  store.setSpan(clock.now() - hourMs);
  const feed = new LightningLiveFeed(store, clock);
  onTestFinished(async () => {
    feed.close();
    store.deallocate();
    vi.useRealTimers();
    await refuse();
  });

  // Each poll moves the faked timers on by ten seconds, so intervals fire without a real wait.
  // `Date` is not faked, so the clock keeps to real time.
  const readNewest = () => {
    vi.advanceTimersByTime(10_000);
    return Math.max(0, ...store.hotStrikes.list.map(({ timestamp }) => timestamp));
  };
  await expect.poll(readNewest).toBeGreaterThan(0);
  // The inner call is read once and sets the mark that later polls must pass.
  await expect.poll(readNewest).toBeGreaterThan(readNewest());
  expect(store.isMissingStrikes).toBe(false);

  await refuse('/blitz/v4/sse', '/blitz/v3/hot');
  await expect.poll(() => readNewest() && store.isMissingStrikes).toBe(true);
});
