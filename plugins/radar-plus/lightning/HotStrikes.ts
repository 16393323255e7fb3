import { isSamePlace } from './LightningFrame';
import type { Strike } from './strikeFormats';
import { flashDurationMs } from './strikeLooks';
import { sameTimeMs, TimeIndex } from './TimeIndex';

export interface HotStrike extends Strike {
  /** How long it has flashed; negative while it waits for its turn. */
  flashTime: number;
  hasFlashed: boolean;
  isInFrame: boolean;
}

/** Older strikes flash no more: those of the stream, and those that were missed. */
const flashMaxDelayMs = 80_000;
const flashMaxDelayMsHot = 40_000;
const longestStepMs = 100;
const longestPauseMs = 1000;

/** Squeezes the times of some strikes into a span; the answer tells how long after the first each comes then. */
function squeeze(strikes: Strike[], spanMs: number): (strike: Strike) => number {
  const first = strikes.reduce((least, { timestamp }) => Math.min(least, timestamp), Infinity);
  const last = strikes.reduce((most, { timestamp }) => Math.max(most, timestamp), 0);
  return ({ timestamp }) => (timestamp - first) * Math.min(spanMs / (last - first), 1);
}

/** The newest strikes, from their arrival until their flash is over. */
export class HotStrikes {
  list: HotStrike[] = [];
  private advancedAt: number | undefined;

  /** Those of one message flash one after the other within the next seconds. */
  addMessage(strikes: Strike[]): void {
    const getDelay = squeeze(strikes, 3000);
    const stepMs = Math.round(2000 / strikes.length);
    let extraMs = 0;
    const scheduled = strikes.map((strike, index) => {
      const former = strikes[index - 1];
      if (former ? former.timestamp !== strike.timestamp : getDelay(strike) > 0) extraMs += 300;
      return { strike, flashTime: 0 - Math.round(getDelay(strike) + index * stepMs + extraMs) };
    });
    this.add(scheduled);
  }

  /** Of strikes that were missed the last ones flash within ten seconds. The answer lists the others. */
  addBacklog(strikes: Strike[], now: number): Strike[] {
    const isRecent = ({ timestamp }: Strike) => timestamp >= now - flashMaxDelayMsHot;
    const getDelay = squeeze(strikes, 10_000);
    this.add(strikes.filter(isRecent).map((strike) => ({ strike, flashTime: 0 - getDelay(strike) })));
    return strikes.filter((strike) => !isRecent(strike));
  }

  /** Lets the flashes go on; the answer lists those that have begun. A slow frame skips nothing of them. */
  advance(now: number): HotStrike[] {
    const gapMs = Math.max(now - (this.advancedAt ?? now), 0);
    this.advancedAt = now;
    return this.list.filter((strike) => {
      // Those that waited meanwhile don't flash all at once.
      if (gapMs > longestPauseMs && strike.flashTime <= 0)
        strike.flashTime = -0.1 * Math.abs(now - strike.timestamp);
      strike.flashTime += Math.min(gapMs, longestStepMs);
      if (strike.hasFlashed || strike.flashTime < 0 || strike.flashTime >= flashDurationMs) return false;
      return (strike.hasFlashed = true);
    });
  }

  /** The strikes that are to stay on the map from now on, each once. Forgets those whose flash is over. */
  commit(now: number): Strike[] {
    const settled = this.list.filter((strike) => {
      if (strike.timestamp < now - flashMaxDelayMs) strike.flashTime = flashDurationMs;
      return !strike.isInFrame && strike.flashTime >= 0 && (strike.isInFrame = true);
    });
    this.list = this.list.filter(({ flashTime }) => flashTime < flashDurationMs);
    return settled;
  }

  /** Leaves out those that are there already. */
  private add(scheduled: { strike: Strike; flashTime: number }[]): void {
    const known = new TimeIndex<HotStrike>();
    for (const strike of this.list) known.add(strike.timestamp, strike);
    for (const { strike, flashTime } of scheduled) {
      const isKnown = known.hasNear(
        strike.timestamp,
        ({ timestamp, intensity, mercatorX, mercatorY }) =>
          Math.abs(timestamp - strike.timestamp) < sameTimeMs &&
          intensity === strike.intensity &&
          isSamePlace(strike, mercatorX, mercatorY),
      );
      if (isKnown) continue;
      const added = { ...strike, flashTime, hasFlashed: false, isInFrame: false };
      known.add(strike.timestamp, added);
      this.list.push(added);
    }
  }
}
