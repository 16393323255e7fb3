import { frameDurationMs, numbersPerStrike, type Strike } from './strikeFormats';
import { TimeIndex } from './TimeIndex';

/** Some 160 m at the equator, in widths of the world map. */
const samePlace = 4e-6;

export const isSamePlace = (strike: Strike, x: number, y: number): boolean =>
  Math.hypot(strike.mercatorX - x, strike.mercatorY - y) < samePlace;

/** The strikes of five minutes: as the server has completed them, or, in a hot frame, as they come in. */
export class LightningFrame {
  /** Where in `strikes` each begins; only frames into which live strikes fall need it. */
  private starts: TimeIndex<number> | undefined;

  constructor(
    readonly frameTs: number,
    readonly strikes: Float32Array | number[] = [],
  ) {}

  get isHot(): boolean {
    return Array.isArray(this.strikes);
  }

  has(strike: Strike): boolean {
    const { strikes } = this;
    this.starts ??= this.indexStarts();
    return this.starts.hasNear(
      strike.timestamp,
      (at) =>
        Math.abs(this.getTime(at) - strike.timestamp) <= 0.5 &&
        isSamePlace(strike, strikes[at]!, strikes[at + 1]!),
    );
  }

  /** A complete frame has it already. */
  addStrike(strike: Strike): void {
    const { strikes } = this;
    if (!Array.isArray(strikes) || this.has(strike)) return;
    const { mercatorX, mercatorY, timestamp, intensity } = strike;
    this.starts!.add(timestamp, strikes.length);
    strikes.push(mercatorX, mercatorY, (timestamp - this.frameTs) / frameDurationMs, intensity);
  }

  private getTime(at: number): number {
    return this.frameTs + this.strikes[at + 2]! * frameDurationMs;
  }

  private indexStarts(): TimeIndex<number> {
    const starts = new TimeIndex<number>();
    for (let at = 0; at < this.strikes.length; at += numbersPerStrike) starts.add(this.getTime(at), at);
    return starts;
  }
}
