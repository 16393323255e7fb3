import { hourMs, minuteMs } from '../player/timelineScale';
import { decodeStrikeFrame, frameDurationMs, splitHourContainer } from './strikeFormats';

/** Yields null where the server says that there were no strikes. */
export type FetchStrikeFile = (kind: '5mins' | '60mins', startTs: number) => Promise<Uint8Array | null>;

/** An hour's file is there so long after its end. */
const finishedAfterMs = 10 * minuteMs;
const keptHours = 25;

/** Loads frames of strikes, those of finished hours twelve at a time. */
export class StrikeFiles {
  private readonly hours = new Map<number, Promise<Uint8Array[] | null>>();

  constructor(private readonly fetchFile: FetchStrikeFile) {}

  /** Rejects when the frame can't be had; the next call asks the server again. */
  async loadFrame(frameTs: number, now: number): Promise<Float32Array> {
    const hourTs = Math.floor(frameTs / hourMs) * hourMs;
    if (now < hourTs + hourMs + finishedAfterMs) {
      const bytes = await this.fetchFile('5mins', frameTs);
      return bytes ? decodeStrikeFrame(bytes) : new Float32Array();
    }
    try {
      const frames = await this.loadHour(hourTs);
      if (!frames) return new Float32Array();
      return decodeStrikeFrame(frames[(frameTs - hourTs) / frameDurationMs] ?? new Uint8Array());
    } catch (error) {
      this.hours.delete(hourTs);
      throw error;
    }
  }

  private loadHour(hourTs: number): Promise<Uint8Array[] | null> {
    const { hours } = this;
    const frames =
      hours.get(hourTs) ??
      this.fetchFile('60mins', hourTs).then((bytes) => bytes && splitHourContainer(bytes));
    hours.delete(hourTs);
    hours.set(hourTs, frames);
    if (hours.size > keptHours) hours.delete(hours.keys().next().value!);
    return frames;
  }
}
