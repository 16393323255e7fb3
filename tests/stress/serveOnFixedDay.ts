import { spawn } from 'node:child_process';
import { resolve } from 'node:path';
import type { Page } from 'playwright';
import { cutOffMark } from './FaultyServers';

export interface FixedDay {
  url: string;
  /** Lets the page's clock show the servers' time. */
  setClockOf: (page: Page) => Promise<unknown>;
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
  await fetch(`${url}/sandbox/control`, { method: 'POST', body: JSON.stringify({ clock, faults }) });

  const shiftMs = Date.parse(clock) - Date.now();
  const setClockOf = (page: Page) =>
    page.addInitScript((shiftMs) => {
      const { now } = Date;
      const readClock = () => now() + shiftMs;
      globalThis.Date = new Proxy(Date, {
        construct: (Real, args) => Reflect.construct(Real, args.length ? args : [readClock()]),
      });
      Date.now = readClock;
    }, shiftMs);
  return { url, setClockOf, stop: () => void server.kill() };
}
