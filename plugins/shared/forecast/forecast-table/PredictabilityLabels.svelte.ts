/*
 * Decides for each day whether its certainty is written out or reduced to a dot. The first
 * `follow` shows all words for a while; later calls reopen only days whose level changed, and show
 * added ones. `destroy` stops the pending timers.
 */
import type { ForecastDay } from '../create-weather-rendering-data/index';
import { getPredictability, type PredictabilityLevel } from './predictabilityLevels';

const firstShowMs = 7000;
const changeShowMs = 3000;
/** Further ahead, a change of confidence is no news. */
const watchedDays = 5;

/** Which days say in words how certain they are; after a while only a dot remains. */
export class PredictabilityLabels {
  contracted = $state<boolean[]>([]);
  private timers: ReturnType<typeof setTimeout>[] = [];
  private seenLevels: PredictabilityLevel[] | undefined;

  follow(days: readonly ForecastDay[]): void {
    // A day without a value counts as high, so a value that arrives later reopens the label only
    // if its level differs.
    const levels = days
      .slice(0, watchedDays)
      .map(({ predictability }) =>
        predictability == null ? 'high' : getPredictability(predictability).level,
      );
    if (!this.seenLevels) {
      this.contracted = days.map(() => false);
      days.forEach((_, day) => this.contractLater(day, firstShowMs));
    } else {
      const known = this.contracted.length;
      if (days.length !== known) {
        this.contracted = days.map((_, day) => this.contracted[day] ?? false);
        for (let day = known; day < days.length; day++) this.contractLater(day, changeShowMs);
      }
      levels.forEach((level, day) => {
        if (level === this.seenLevels![day]) return;
        this.contracted[day] = false;
        this.contractLater(day, changeShowMs);
      });
    }
    this.seenLevels = levels;
  }

  destroy(): void {
    this.timers.forEach(clearTimeout);
    this.timers = [];
  }

  private contractLater(day: number, ms: number): void {
    // An earlier timer left running would contract a label that has just been reopened.
    clearTimeout(this.timers[day]);
    this.timers[day] = setTimeout(() => (this.contracted[day] = true), ms);
  }
}
