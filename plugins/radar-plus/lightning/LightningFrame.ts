import { frameDurationMs, numbersPerStrike, type Strike } from './strikeFormats';

/** Some 160 m at the equator, in widths of the world map. */
const samePlace = 4e-6;

export const isSamePlace = (strike: Strike, x: number, y: number): boolean =>
  Math.hypot(strike.mercatorX - x, strike.mercatorY - y) < samePlace;

/** The strikes of five minutes: as the server has completed them, or, in a hot frame, as they come in. */
export class LightningFrame {
  constructor(
    readonly frameTs: number,
    readonly strikes: Float32Array | number[] = [],
  ) {}

  get isHot(): boolean {
    return Array.isArray(this.strikes);
  }

  has(strike: Strike): boolean {
    const { strikes } = this;
    for (let at = 0; at < strikes.length; at += numbersPerStrike) {
      const apartMs = this.frameTs + strikes[at + 2]! * frameDurationMs - strike.timestamp;
      if (Math.abs(apartMs) <= 0.5 && isSamePlace(strike, strikes[at]!, strikes[at + 1]!)) return true;
    }
    return false;
  }

  /** A complete frame has it already. */
  addStrike(strike: Strike): void {
    const { mercatorX, mercatorY, timestamp, intensity } = strike;
    if (!Array.isArray(this.strikes) || this.has(strike)) return;
    this.strikes.push(mercatorX, mercatorY, (timestamp - this.frameTs) / frameDurationMs, intensity);
  }
}
