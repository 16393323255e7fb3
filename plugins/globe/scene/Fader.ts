interface FaderTimes {
  timeIn: number;
  delayIn: number;
  /** 0 ends it at once. */
  timeOut: number;
  delayOut: number;
}

/** After it a new opaque thing covers the old one. */
export const coverMs = 650;

/** An opacity on its way to 0 or 1. Times are in ms. */
export class Fader {
  alpha = 0;
  /** Time still to pass before it moves. */
  wait = 0;
  private fadeIn = false;

  constructor(private readonly times: FaderTimes) {}

  /** For opaque things: the old one stays whole until the new one covers it. */
  static newDefault = () => new Fader({ timeIn: 600, delayIn: 50, timeOut: 0, delayOut: coverMs });
  static newIoOutSame = () => new Fader({ timeIn: 600, delayIn: 50, timeOut: 600, delayOut: 100 });
  static newStaticMap = () => new Fader({ timeIn: 700, delayIn: 100, timeOut: 700, delayOut: 800 });
  static newGrayland = () => new Fader({ timeIn: 300, delayIn: 0, timeOut: 300, delayOut: 500 });
  static newParticle = () => new Fader({ timeIn: 400, delayIn: 300, timeOut: 400, delayOut: 2500 });

  setFadeIn(fadeIn: boolean, alpha = this.alpha): this {
    if (fadeIn !== this.fadeIn) this.wait = fadeIn ? this.times.delayIn : this.times.delayOut;
    this.fadeIn = fadeIn;
    this.alpha = alpha;
    return this;
  }

  /** Fades out so early that nothing is left after `ms`. */
  endWithin(ms: number): void {
    this.setFadeIn(false);
    this.wait = Math.min(this.wait, Math.max(0, ms - this.times.timeOut));
  }

  /** Tells whether the opacity has changed. */
  update(dts: number): boolean {
    const { alpha, times } = this;
    const elapsed = dts - this.wait;
    this.wait = Math.max(0, -elapsed);
    if (elapsed <= 0) return false;
    const step = this.fadeIn ? elapsed / times.timeIn : -elapsed / times.timeOut;
    this.alpha = Math.min(1, Math.max(0, alpha + step));
    return this.alpha !== alpha;
  }
}
