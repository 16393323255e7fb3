/*
 * Moves `timestamp` through a playback window in step with real time, holds its end for a second
 * and starts over. Any change of the choices stops the pass under way; unless playing is off or
 * suspended, a new one goes on from the time shown.
 */
import { map, utils } from '@kovraCore';
import { derived, get } from 'svelte/store';
import { animationSuspended } from './loadProgress';
import { getAnimationDurationMs, getPlaybackWindow } from './playback';
import { serverClock } from './ServerClock';
import { calendar, playAnimation, playAnimationCombined, playSpeed, range, timestamp } from './stores';

const holdMs = 1000;

/** Moves the player's time while it plays, pass after pass. */
export class RadSatAnimator {
  private frame = 0;
  private restartTimer: ReturnType<typeof setTimeout> | undefined;
  /**
   * Kept while loading or dragging suspends a pass, so that it resumes as a nowcast; cleared only
   * when playing is turned off.
   */
  private isNowcast = false;
  private readonly unsubscribe: () => void;

  constructor() {
    // The last three stores are not read here, but a change of them must begin a pass with a new
    // window or pace.
    const choices = derived(
      [playAnimation, animationSuspended, range, playSpeed, playAnimationCombined],
      ([isPlaying, isSuspended]) => ({ isPlaying, isSuspended }),
    );
    this.unsubscribe = choices.subscribe(({ isPlaying, isSuspended }) => {
      this.stop();
      if (!isPlaying) this.isNowcast = false;
      // By the next frame it is known whether anything has to load first.
      else if (!isSuspended) this.frame = requestAnimationFrame(() => this.start());
    });
  }

  destroy(): void {
    this.unsubscribe();
    this.stop();
  }

  private stop(): void {
    cancelAnimationFrame(this.frame);
    clearTimeout(this.restartTimer);
  }

  private start(isOver = false): void {
    const shown = get(calendar);
    if (!shown) return;
    const { start, end, isNowcast } = getPlaybackWindow({
      calendar: shown,
      ts: timestamp.get(),
      now: serverClock.now(),
      range: get(range),
      isCombined: get(playAnimationCombined),
      wasNowcast: this.isNowcast,
    });
    this.isNowcast = isNowcast;
    const from = isOver ? start : utils.clamp(timestamp.get(), start, end);
    // Shown time per real time: an hour played in 10 s gives 360.
    const pace = (end - start) / getAnimationDurationMs(get(playSpeed), map.map.getZoom());
    const startedAt = performance.now();
    const step = () => {
      const ts = Math.min(Math.floor(from + (performance.now() - startedAt) * pace), end);
      // Asked for first: whoever hears of the new time may stop it.
      if (ts < end) this.frame = requestAnimationFrame(step);
      else this.restartTimer = setTimeout(() => this.start(true), holdMs);
      timestamp.set(ts);
    };
    step();
  }
}
