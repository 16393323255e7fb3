import { askPatiently, errors, http, servers } from '@kovraCore';
import * as v from 'valibot';
import { lenient } from '../../shared/state/answer-shapes/index';
import type { ServerClock } from '../player/ServerClock';
import type { LightningFrameStore } from './LightningFrameStore';
import type { FetchStrikeFile } from './StrikeFiles';
import { decodeLiveStrikes } from './strikeFormats';

const query = '?version=3';
const checkMs = 10_000;

const time = lenient(v.pipe(v.number(), v.finite()));
const values = v.pipe(v.array(v.unknown()), v.transform(decodeLiveStrikes));
const messageShape = v.pipe(v.string(), v.parseJson(), v.object({ values, ts0: time, lastFrame: time }));
const hotFileShape = v.object({
  info: lenient(v.object({ lastFrame: time })),
  hotQueue: v.object({ values }),
});

/** Without a file the map would say that nothing has struck, so each is asked for until there is an answer. */
export const createStrikeFetcher =
  (signal: AbortSignal): FetchStrikeFile =>
  async (kind, startTs) => {
    const url = `${kind === '5mins' ? servers.weatherImages : ''}/blitz/v3/${kind}/${startTs}${query}`;
    const ask = () => http.get<ArrayBuffer>(url, { binary: true, cache: false, abortSignal: signal });
    const { status, data } = await askPatiently(ask, signal);
    return status === 204 ? null : new Uint8Array(data);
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

  constructor(
    private readonly store: LightningFrameStore,
    private readonly clock: ServerClock,
  ) {
    this.connect();
    void this.loadHotFile();
    // A stream that only breaks is taken up again by the browser; one that is refused is not.
    this.timer = setInterval(() => {
      if (!this.source || this.source.readyState === EventSource.CLOSED) this.connect();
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
      reportOnce('Lightning SSE initial connection failed');
    });
  }

  private receive(text: unknown): void {
    const { success, output } = v.safeParse(messageShape, text);
    if (!success) return reportOnce('Failed to parse lightning SSE message');
    if (output.ts0) this.clock.correctClockSkew(output.ts0);
    this.store.onLastFrame(output.lastFrame ?? 0);
    this.store.addMessage(output.values);
    if (this.hasGap) void this.loadHotFile();
  }

  /** What has struck since the last complete frame. Without it the strikes come with that frame. */
  private async loadHotFile(): Promise<void> {
    this.hasGap = false;
    const { signal } = this.life;
    const options = { shape: hotFileShape, cache: false, abortSignal: signal };
    const answer = await http.get(`/blitz/v3/hot${query}`, options).catch(() => undefined);
    if (!answer || signal.aborted) return;
    this.store.onLastFrame(answer.data.info?.lastFrame ?? 0);
    this.store.addBacklog(answer.data.hotQueue.values);
  }
}
