import { hourMs, minuteMs } from '../player/timelineScale';
import { decodeStrikeFrame, frameDurationMs, splitHourContainer } from './strikeFormats';

/** The strikes of one frame, or those of a finished hour. */
export interface StrikeFile {
  kind: '5mins' | '60mins';
  startTs: number;
}

/** Yields null where the server says that there were no strikes, undefined where it has no such file. */
export type FetchStrikeFile = (
  file: StrikeFile,
  signal: AbortSignal,
) => Promise<Uint8Array | null | undefined>;

/** The strikes by frame; none at all is an answer, too. Frames that are broken are left out. */
export type FrameStrikes = Map<number, Float32Array>;

/** An hour's file is there so long after its end. */
const finishedAfterMs = 10 * minuteMs;
const keptHours = 25;

export function findStrikeFile(frameTs: number, now: number): StrikeFile {
  const hourTs = Math.floor(frameTs / hourMs) * hourMs;
  return now < hourTs + hourMs + finishedAfterMs
    ? { kind: '5mins', startTs: frameTs }
    : { kind: '60mins', startTs: hourTs };
}

export const listFrameTimes = ({ kind, startTs }: StrikeFile): number[] =>
  Array.from({ length: kind === '5mins' ? 1 : 12 }, (_, index) => startTs + index * frameDurationMs);

function decode(file: StrikeFile, bytes: Uint8Array | null): FrameStrikes {
  const parts = bytes && (file.kind === '5mins' ? [bytes] : splitHourContainer(bytes));
  const frames: FrameStrikes = new Map();
  for (const [index, frameTs] of listFrameTimes(file).entries()) {
    try {
      const strikes = parts ? decodeStrikeFrame(parts[index] ?? new Uint8Array()) : new Float32Array();
      frames.set(frameTs, strikes);
    } catch {
      // It is asked for again with its file.
    }
  }
  return frames;
}

/** Loads files of strikes, and keeps those of the last hours that were asked for. */
export class StrikeFiles {
  private readonly hours = new Map<number, FrameStrikes>();

  constructor(private readonly fetchFile: FetchStrikeFile) {}

  /** Undefined where the server has no such file; rejects where that is not known. */
  async load(file: StrikeFile, signal: AbortSignal): Promise<FrameStrikes | undefined> {
    const { kind, startTs } = file;
    const known = kind === '60mins' && this.hours.get(startTs);
    if (known) return known;
    const bytes = await this.fetchFile(file, signal);
    if (bytes === undefined) return undefined;
    const frames = decode(file, bytes);
    if (kind === '60mins' && frames.size === listFrameTimes(file).length) this.keep(startTs, frames);
    return frames;
  }

  private keep(hourTs: number, frames: FrameStrikes): void {
    this.hours.set(hourTs, frames);
    if (this.hours.size > keptHours) this.hours.delete(this.hours.keys().next().value!);
  }
}
