import { createPauses, errors, http, renderUtils, servers } from '@kovraCore';
import * as v from 'valibot';
import { lenient } from '../../shared/state/answer-shapes/index';
import type { ServerClock } from '../player/ServerClock';
import type { LightningFrameStore } from './LightningFrameStore';
import type { FetchStrikeFile } from './StrikeFiles';
import { decodeLiveStrikes } from './strikeFormats';

const query = '?version=3';
const checkMs = 10_000;
/** A stream that is well tells something every second. */
const longestSilenceMs = 30_000;

const time = lenient(v.pipe(v.number(), v.finite()));
const values = v.pipe(v.array(v.unknown()), v.transform(decodeLiveStrikes));
const messageShape = v.pipe(v.string(), v.parseJson(), v.object({ values, ts0: time, lastFrame: time }));
const hotFileShape = v.object({
  info: lenient(v.object({ lastFrame: time })),
  hotQueue: v.object({ values }),
});

export const fetchStrikeFile: FetchStrikeFile = async ({ kind, startTs }, signal) => {
  const url = `${kind === '5mins' ? servers.weatherImages : ''}/blitz/v3/${kind}/${startTs}${query}`;
  try {
    const options = { binary: true, cache: false, abortSignal: signal, priority: 'low' } as const;
    const { status, data } = await http.get<ArrayBuffer>(url, options);
    return status === 204 ? null : new Uint8Array(data);
  } catch (error) {
    if (errors.getHttpErrStatus(error) === 404) return undefined;
    throw error;
  }
};

const reported = new Set<string>();

function reportOnce(message: string): void {
  if (!reported.has(message)) errors.logError('blitz', message);
  reported.add(message);
}

/** Brings the strikes of the present into a store, from its creation until it is closed. */
export class LightningLiveFeed {
  private source: EventSource | null = null;
  private readonly timer: ReturnType<typeof setInterval>;
  private readonly life = new AbortController();
  private hasGap = false;
  private isCatchingUp = false;
  private heardAt = -Infinity;
  /** When the stream began that goes on now, as the server has the time. */
  private streamsSince: number | undefined;

  constructor(
    private readonly store: LightningFrameStore,
    private readonly clock: ServerClock,
  ) {
    this.connect();
    void this.catchUp();
    this.timer = setInterval(() => {
      // A stream that only breaks is taken up again by the browser; one that is refused is not.
      if (!this.source || this.source.readyState === EventSource.CLOSED) this.connect();
      if (performance.now() - this.heardAt < longestSilenceMs) return;
      this.streamsSince = undefined;
      void this.catchUp();
    }, checkMs);
  }

  close(): void {
    clearInterval(this.timer);
    this.source?.close();
    this.life.abort();
  }

  private connect(): void {
    this.source = http.createEventSource(`/blitz/v4/sse${query}`);
    this.source?.addEventListener('message', ({ data }) => this.receive(data));
    this.source?.addEventListener('error', () => {
      this.hasGap = true;
      this.streamsSince = undefined;
      reportOnce('Lightning SSE initial connection failed');
    });
  }

  private receive(text: unknown): void {
    const { success, output } = v.safeParse(messageShape, text);
    if (!success) return reportOnce('Failed to parse lightning SSE message');
    this.heardAt = performance.now();
    if (output.ts0) this.clock.correctClockSkew(output.ts0);
    this.streamsSince ??= this.clock.now();
    this.store.onLastFrame(output.lastFrame ?? 0);
    this.store.addMessage(output.values);
    if (this.hasGap) void this.catchUp();
  }

  /**
   * Asks for what has struck since the last complete frame until it is there. While the stream is silent this file
   * stands in for it; without either the strikes come with the files of their frames.
   */
  private async catchUp(): Promise<void> {
    if (this.isCatchingUp) return;
    this.isCatchingUp = true;
    const { signal } = this.life;
    const pause = createPauses(signal);
    const patientUntil = performance.now() + renderUtils.longestStandInMs;
    const isPatient = () => performance.now() < patientUntil;
    const isNeeded = () => isPatient() || this.streamsSince === undefined || this.store.isMissingStrikes;
    while (isNeeded() && !(await this.loadHotFile(signal)) && !signal.aborted) {
      if (!isPatient()) this.store.onMissed(this.streamsSince ?? this.clock.now());
      await pause();
    }
    this.isCatchingUp = false;
  }

  private async loadHotFile(signal: AbortSignal): Promise<boolean> {
    this.hasGap = false;
    const options = { shape: hotFileShape, cache: false, abortSignal: signal };
    const answer = await http.get(`/blitz/v3/hot${query}`, options).catch(() => undefined);
    if (!answer || signal.aborted) return false;
    this.heardAt = performance.now();
    this.store.onLastFrame(answer.data.info?.lastFrame ?? 0);
    this.store.addBacklog(answer.data.hotQueue.values);
    return true;
  }
}
