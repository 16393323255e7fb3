/*
 * Serves lightning strikes in three ways: as finished files of a frame or an hour, as the strikes
 * since the last frame, and as a stream with a message about each second. Files are given out only
 * when their span is over, so their content can be cached; the other two fill the gap up to now.
 */
import type { ServerResponse } from 'node:http';
import { RequestError, type Role, type Route, type SandboxRequest } from '../../../server/routes';
import { dayMs, listTimes, minuteMs } from '../../../sky/frameTimes';
import {
  encodeHourContainer,
  encodeStrikeFrame,
  findStrikes,
  findStrikesBetween,
  frameMs,
  getLastFrame,
} from '../../../sky/strikes';

const hourMs = 60 * minuteMs;
const messageMs = 1000;
/** After a leap of the clock no more than this is made up for. */
const longestMessageMs = minuteMs;

/**
 * A start must lie on a multiple of the length, and the span must have ended: the hour from 09:00
 * is served from 10:00 on. Text that is no number fails the first test, as `NaN` equals nothing.
 */
function readStart({ params }: SandboxRequest, lengthMs: number, now: number): number {
  const start = Number(params.start);
  if (start % lengthMs === 0 && start + lengthMs <= now && start > now - 368 * dayMs) return start;
  throw new RequestError(404, `There is no complete file of strikes from "${params.start}"`);
}

/** The files of five minutes, which lie with the weather images. */
export const serveStrikeFrame =
  (now: () => number): Route =>
  async (request) => {
    const start = readStart(request, frameMs, now());
    const rows = await findStrikes(start);
    // A frame without strikes has no body at all, rather than an empty file.
    return { body: rows.length ? encodeStrikeFrame(start, rows) : undefined, maxAgeSeconds: 86_400 };
  };

function streamStrikes(response: ServerResponse, now: () => number): void {
  let sentUntil = now();
  async function send() {
    const ts0 = now();
    // Each message starts where the last one ended, but at most a minute back. A failed lookup
    // counts as no strikes, so that the stream goes on.
    const values = await findStrikesBetween(Math.max(sentUntil, ts0 - longestMessageMs), ts0).catch(() => []);
    // The client may have left during the wait. Returning before the timer is set also ends the
    // chain.
    if (response.destroyed) return;
    sentUntil = ts0;
    response.write(`data: ${JSON.stringify({ values, ts0, lastFrame: getLastFrame(ts0) })}\n\n`);
    // Set after the write, so two rounds never overlap; `unref` lets the process end in spite of
    // it.
    setTimeout(send, messageMs).unref();
  }
  void send();
}

export const lightning: Role = ({ now }) => ({
  'GET /blitz/v3/60mins/:start': async (request) => {
    const start = readStart(request, hourMs, now());
    const times = listTimes(start, start + hourMs - frameMs, frameMs);
    // Frames are made side by side, but `Promise.all` keeps them in the order of their times.
    const frames = await Promise.all(times.map(async (ts) => encodeStrikeFrame(ts, await findStrikes(ts))));
    return { body: encodeHourContainer(frames) };
  },
  'GET /blitz/v3/hot': async () => {
    const lastFrame = getLastFrame(now());
    return {
      body: { info: { lastFrame }, hotQueue: { values: await findStrikesBetween(lastFrame, now()) } },
    };
  },
  'GET /blitz/v4/sse': () => ({
    type: 'text/event-stream',
    stream: (response) => streamStrikes(response, now),
  }),
});
