import type { LoadProgress } from '../player/loadProgress';
import type { ServerClock } from '../player/ServerClock';
import { hourMs, minuteMs } from '../player/timelineScale';
import { HotStrikes } from './HotStrikes';
import { LightningFrame } from './LightningFrame';
import { findStrikeFile, type FrameStrikes, type StrikeFile, type StrikeFiles } from './StrikeFiles';
import { frameDurationMs, type Strike } from './strikeFormats';
import { StrikeRequest, type PauseMaker } from './StrikeRequest';

/** The server keeps the present's files so long. */
const oldestMs = 25 * hourMs;
/** A strike from further ahead than the clock can be wrong is none. */
const mostAheadMs = minuteMs;

const floorToFrame = (ts: number) => Math.floor(ts / frameDurationMs) * frameDurationMs;

/** The strikes of a span of time, each once, whichever way it came. */
export class LightningFrameStore {
  readonly hotStrikes = new HotStrikes();
  private readonly frames = new Map<number, LightningFrame>();
  /** The frames of which the server's file has come, also where it has no strikes. */
  private readonly settled = new Set<number>();
  private readonly requests = new Map<string, StrikeRequest>();
  /** Without an end it runs on with the present. */
  private span: { startTs: number; endTs?: number } | undefined;
  /** Up to here the server's frames are complete, as far as it has told. */
  private lastFrame = 0;
  private missedUntil = 0;
  /** From then on all strikes have come live. */
  private liveSince = Infinity;

  /** `onChange` hears of another span, of strikes that have come without a flash, and of those that can't be had. */
  constructor(
    private readonly files: StrikeFiles,
    private readonly clock: ServerClock,
    private readonly createPause: PauseMaker,
    private readonly onChange: () => void,
  ) {}

  /** Files that are asked for, but for those whose strikes are there. */
  get progress(): LoadProgress {
    const requests = [...this.requests.values()].filter(({ file }) => file.startTs < this.liveSince);
    const settled = requests.filter(({ hasFailed }) => hasFailed).length;
    const hasFailed = settled > 0 || this.isMissingStrikes;
    return { total: requests.length, settled, late: requests.length - settled, hasFailed };
  }

  /** Strikes of the present may have got lost on their way, and no file has told of them yet. */
  get isMissingStrikes(): boolean {
    return this.span?.endTs === undefined && this.missedUntil > this.getLastFrame();
  }

  /** Drops what lies outside, and loads what is missing. */
  setSpan(startTs: number, endTs?: number): void {
    this.span = { startTs: floorToFrame(startTs), endTs };
    if (endTs !== undefined) this.hotStrikes.list = [];
    for (const frames of [this.frames, this.settled])
      for (const frameTs of frames.keys()) if (!this.isWanted(frameTs)) frames.delete(frameTs);
    this.loadFiles();
    this.onChange();
  }

  /** Calls off what is on its way, and keeps what is there. */
  rest(): void {
    this.span = undefined;
    this.missedUntil = 0;
    this.liveSince = Infinity;
    this.loadFiles();
  }

  deallocate(): void {
    this.rest();
    this.frames.clear();
    this.settled.clear();
    this.hotStrikes.list = [];
  }

  /** Asks at once for what has failed. */
  retry(): void {
    for (const [key, request] of this.requests) if (request.hasFailed) this.cancel(key, request);
    this.loadFiles();
  }

  onLastFrame(ts: number): void {
    if (!(ts > this.lastFrame && ts <= this.clock.now() + frameDurationMs)) return;
    this.lastFrame = ts;
    this.loadFiles();
  }

  /** Up to this time strikes of the present may not have come. The files of their frames tell of them in the end. */
  onMissed(untilTs: number): void {
    this.missedUntil = untilTs;
    this.liveSince = Infinity;
    this.loadFiles();
    this.onChange();
  }

  addMessage(strikes: Strike[]): void {
    this.hotStrikes.addMessage(this.keepNew(strikes));
  }

  /** Takes all strikes since the last complete frame; messages go on from there. */
  addBacklog(strikes: Strike[]): void {
    this.missedUntil = 0;
    this.liveSince = this.lastFrame || this.clock.now();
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

  /** While nobody tells, a frame counts as complete once the next one is over, too. */
  private getLastFrame(): number {
    return Math.max(this.lastFrame, floorToFrame(this.clock.now() - frameDurationMs));
  }

  /** Asks for the files that are wanted, the newest first, and calls off all others. */
  private loadFiles(): void {
    const wanted = this.findWantedFiles();
    for (const [key, request] of this.requests) if (!wanted.has(key)) this.cancel(key, request);
    for (const [key, file] of wanted) {
      if (this.requests.has(key)) continue;
      const hooks = {
        onFrames: (frames: FrameStrikes) => this.adopt(key, frames),
        onFailure: this.onChange,
      };
      this.requests.set(key, new StrikeRequest(file, this.files, this.createPause, hooks));
    }
  }

  private findWantedFiles(): Map<string, StrikeFile> {
    const files = new Map<string, StrikeFile>();
    if (!this.span) return files;
    const now = this.clock.now();
    const { startTs, endTs } = this.span;
    const [from, to] =
      endTs === undefined
        ? [Math.max(startTs, now - oldestMs), this.getLastFrame()]
        : [startTs, floorToFrame(endTs)];
    for (let ts = to - frameDurationMs; ts >= from; ts -= frameDurationMs) {
      if (this.settled.has(ts)) continue;
      const file = findStrikeFile(ts, now);
      files.set(`${file.kind} ${file.startTs}`, file);
    }
    return files;
  }

  private cancel(key: string, request: StrikeRequest): void {
    request.cancel();
    this.requests.delete(key);
  }

  /** A frame without strikes leaves what has come in live. */
  private adopt(key: string, frames: FrameStrikes): void {
    for (const [frameTs, strikes] of frames) {
      if (!this.isWanted(frameTs) || this.settled.has(frameTs)) continue;
      this.settled.add(frameTs);
      if (strikes.length) this.frames.set(frameTs, new LightningFrame(frameTs, strikes));
    }
    const isWhole = !this.findWantedFiles().has(key);
    if (isWhole) this.requests.delete(key);
    this.onChange();
  }
}
