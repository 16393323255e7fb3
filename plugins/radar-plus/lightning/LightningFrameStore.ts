import type { ServerClock } from '../player/ServerClock';
import { hourMs, minuteMs } from '../player/timelineScale';
import { HotStrikes } from './HotStrikes';
import { LightningFrame } from './LightningFrame';
import type { StrikeFiles } from './StrikeFiles';
import { frameDurationMs, type Strike } from './strikeFormats';

/** The server keeps the present's files so long, and a mark of the last one holds so long. */
const oldestMs = 25 * hourMs;
const markMs = 20 * minuteMs;
/** A strike from further ahead than the clock can be wrong is none. */
const mostAheadMs = minuteMs;

const floorToFrame = (ts: number) => Math.floor(ts / frameDurationMs) * frameDurationMs;

/** The strikes of a span of time, each once, whichever way it came. */
export class LightningFrameStore {
  readonly hotStrikes = new HotStrikes();
  private readonly frames = new Map<number, LightningFrame>();
  private readonly loading = new Set<number>();
  /** Without an end it runs on with the present. */
  private span: { startTs: number; endTs?: number } | undefined;
  /** Up to here the server's frames are complete. */
  private lastFrame = 0;

  /** `onChange` hears of strikes that have come without a flash. */
  constructor(
    private readonly files: StrikeFiles,
    private readonly clock: ServerClock,
    private readonly onChange: () => void,
  ) {}

  /** Drops what lies outside, and loads what is missing. */
  setSpan(startTs: number, endTs?: number): void {
    this.span = { startTs: floorToFrame(startTs), endTs };
    if (endTs !== undefined) this.hotStrikes.list = [];
    for (const frameTs of this.frames.keys()) if (!this.isWanted(frameTs)) this.frames.delete(frameTs);
    this.loadFrames();
  }

  /** Also of frames that are still on their way. */
  deallocate(): void {
    this.span = undefined;
    this.frames.clear();
    this.hotStrikes.list = [];
  }

  onLastFrame(ts: number): void {
    if (!(ts > this.lastFrame && ts <= this.clock.now() + frameDurationMs)) return;
    this.lastFrame = ts;
    this.loadFrames();
  }

  addMessage(strikes: Strike[]): void {
    this.hotStrikes.addMessage(this.keepNew(strikes));
  }

  addBacklog(strikes: Strike[]): void {
    for (const strike of this.hotStrikes.addBacklog(this.keepNew(strikes), this.clock.now()))
      this.addToFrame(strike);
    this.onChange();
  }

  /** A strike joins its frame when its flash begins. */
  commitStrikes(): void {
    for (const strike of this.hotStrikes.commit(this.clock.now())) this.addToFrame(strike);
  }

  /** Those that begin within the range, the oldest first. */
  getFramesInRange(startTs: number, endTs: number): LightningFrame[] {
    return [...this.frames.values()]
      .filter(({ frameTs }) => frameTs >= startTs && frameTs <= endTs)
      .sort((a, b) => a.frameTs - b.frameTs);
  }

  private isWanted(frameTs: number): boolean {
    const { span } = this;
    return span !== undefined && frameTs >= span.startTs && frameTs < (span.endTs ?? Infinity);
  }

  private keepNew(strikes: Strike[]): Strike[] {
    // What a slow device takes for the future has struck already.
    const latestTs = this.clock.isSet ? this.clock.now() + mostAheadMs : Infinity;
    return strikes.filter((strike) => {
      const frameTs = floorToFrame(strike.timestamp);
      return strike.timestamp <= latestTs && this.isWanted(frameTs) && !this.frames.get(frameTs)?.has(strike);
    });
  }

  private addToFrame(strike: Strike): void {
    const frameTs = floorToFrame(strike.timestamp);
    if (!this.isWanted(frameTs)) return;
    if (!this.frames.has(frameTs)) this.frames.set(frameTs, new LightningFrame(frameTs));
    this.frames.get(frameTs)!.addStrike(strike);
  }

  private loadFrames(): void {
    if (!this.span) return;
    const { startTs, endTs } = this.span;
    const now = this.clock.now();
    if (endTs === undefined && (now - startTs >= oldestMs || now - this.lastFrame >= markMs)) return;
    for (
      let ts = floorToFrame(endTs ?? this.lastFrame) - frameDurationMs;
      ts >= startTs;
      ts -= frameDurationMs
    ) {
      if (this.frames.get(ts)?.isHot !== false && !this.loading.has(ts)) void this.loadFrame(ts, now);
    }
  }

  /** A frame that fails, or is empty, leaves what has come in live, and is asked for again with the next ones. */
  private async loadFrame(frameTs: number, now: number): Promise<void> {
    this.loading.add(frameTs);
    const strikes = await this.files.loadFrame(frameTs, now).catch(() => undefined);
    this.loading.delete(frameTs);
    if (!strikes?.length || !this.isWanted(frameTs)) return;
    this.frames.set(frameTs, new LightningFrame(frameTs, strikes));
    this.onChange();
  }
}
