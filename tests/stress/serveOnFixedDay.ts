import { spawn } from 'node:child_process';
import { resolve } from 'node:path';
import type { Page } from 'playwright';
import { cutOffMark } from './FaultyServers';

declare global {
  /** Where the page's clock stands still. */
  var stoppedAt: number | undefined;
}

/** The maps of a walk and of its judge start at the same time, on a machine that has other work, too. */
export const patienceMs = 300_000;

export interface FixedDay {
  url: string;
  /** Lets the page's clock show the servers' time, and go on from there. */
  setClockOf: (page: Page) => Promise<unknown>;
  /** Lets it stand still there, as the servers' clock does. */
  stopClockOf: (page: Page) => Promise<unknown>;
  /** Puts the clocks that stand still on by so much, those of pages and servers. */
  skip: (ms: number) => Promise<void>;
  stop: () => void;
}

/** The built app with a sample back end of its own, so that a walk meets the same weather whenever it is made. */
export async function serveOnFixedDay(clock: string): Promise<FixedDay> {
  const server = spawn(process.execPath, ['--import', 'tsx', 'sandbox/main.ts'], {
    cwd: resolve(import.meta.dirname, '../..'),
    env: { ...process.env, PORT: '0', HOST: undefined, VITEST_WORKER_ID: undefined },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const url = await new Promise<string>((done, fail) => {
    server.once('exit', () => fail(new Error('The sample back end has ended')));
    server.stdout.on('data', (line: Buffer) => {
      const [address] = /http:\/\/localhost:\d+/.exec(line.toString()) ?? [];
      if (address) done(address);
    });
  });
  const faults = [{ fault: 'cut off', path: cutOffMark }];
  const control = (wish: object) =>
    fetch(`${url}/sandbox/control`, { method: 'POST', body: JSON.stringify(wish) });
  await control({ clock, faults });

  const shiftMs = Date.parse(clock) - Date.now();
  const setClockOf = (page: Page) =>
    page.addInitScript((shiftMs) => {
      const { now } = Date;
      const readClock = () => globalThis.stoppedAt ?? now() + shiftMs;
      globalThis.Date = new Proxy(Date, {
        construct: (Real, args) => Reflect.construct(Real, args.length ? args : [readClock()]),
      });
      Date.now = readClock;
    }, shiftMs);
  let stoppedAt = Date.parse(clock);
  const stopped = new Set<Page>();
  const stopClockOf = async (page: Page) => {
    await setClockOf(page);
    await page.addInitScript((ts) => void (globalThis.stoppedAt = ts), stoppedAt);
    stopped.add(page);
    page.on('close', () => stopped.delete(page));
  };
  async function skip(ms: number) {
    stoppedAt += ms;
    await control({ clock: stoppedAt });
    const put = (page: Page) => page.evaluate((ts) => void (globalThis.stoppedAt = ts), stoppedAt);
    await Promise.all([...stopped].map(put));
  }
  return { url, setClockOf, stopClockOf, skip, stop: () => void server.kill() };
}
