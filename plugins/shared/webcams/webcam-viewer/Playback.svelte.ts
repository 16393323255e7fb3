import type { FrameState } from './FrameLoader';

export const speeds = [0.5, 1, 2, 3, 5, 7];

const slowFrameMs = 750;
const pollMs = 100;
/** Playing starts, and goes on after a stall, when half of so many frames ahead have settled. */
const windowFrames = 10;

export interface Reel {
  /** The state of every frame; nothing for one that is still to come. */
  listStates: () => (FrameState | undefined)[];
  isArchiveLoading: () => boolean;
  getIndex: () => number;
  goTo: (index: number) => void;
}

/** The same list, beginning at an index and going on at its start. */
export const rotate = <Item>(items: Item[], start: number): Item[] => [
  ...items.slice(start),
  ...items.slice(0, start),
];

/** Plays frames in a loop, skips those that failed and waits for those that lag. */
export class Playback {
  playing = $state(false);
  buffering = $state(false);
  speed = $state(2);
  readonly frameMs = $derived(slowFrameMs / this.speed);
  #isWaiting = false;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly reel: Reel) {}

  readonly toggle = (): void => (this.playing ? this.stop() : this.#play());

  readonly stop = (): void => {
    clearTimeout(this.#timer);
    this.playing = this.buffering = false;
  };

  setSpeed(speed: number): void {
    this.speed = speed;
    if (this.playing) this.#play();
  }

  #play() {
    this.playing = this.#isWaiting = true;
    this.#tickIn(this.frameMs);
  }

  #tickIn(ms: number) {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.#tick(), ms);
  }

  #tick() {
    const { reel } = this;
    const start = reel.getIndex() + 1;
    const states = rotate(reel.listStates(), start);
    const skipped = states.findIndex((state) => state !== 'failed');
    const isArchiveLoading = reel.isArchiveLoading();
    if (skipped < 0 && !isArchiveLoading) return this.stop();

    const ahead = rotate(states, skipped).slice(0, windowFrames);
    const hasReserve = !this.#isWaiting || 2 * ahead.filter(Boolean).length >= ahead.length;
    this.buffering = this.#isWaiting = isArchiveLoading || ahead[0] !== 'loaded' || !hasReserve;
    if (!this.buffering) reel.goTo((start + skipped) % states.length);
    this.#tickIn(this.buffering ? pollMs : this.frameMs);
  }
}
