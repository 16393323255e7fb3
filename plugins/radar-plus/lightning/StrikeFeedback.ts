/*
 * Turns strikes that begin to flash in view into thunder and one short vibration. Each press or
 * touch wakes the audio while sound is on, since browsers hold sound back until the user acts;
 * `announce` then places the strikes from left to right by their share of the view's width.
 * Settings are read at each event, so a switch works at once.
 */
import { EventManager, store } from '@kovraCore';
import type { View } from '../composites/tileGeometry';
import type { Strike } from './strikeFormats';
import { forEachCopy } from './StrikeMeshes';
import type { ThunderSound } from './ThunderSound';

const maxSoundsPerFrame = 3;

const isOn = (key: 'blitzSoundOn' | 'vibrate') => store.get(key) && !store.get('suspendSoundAndHaptic');

/** Lets strikes in view be heard and felt, as far as the user wants it. */
export class StrikeFeedback {
  private readonly events = new EventManager();

  constructor(
    private readonly thunder: Pick<ThunderSound, 'wake' | 'playStrikeSound' | 'close'>,
    private readonly vibrate: (durationMs: number) => void,
  ) {
    for (const topic of ['mousedown', 'touchend'] as const) {
      this.events.addDOMListener(document, topic, () => isOn('blitzSoundOn') && thunder.wake());
    }
  }

  /** Takes the strikes whose flashes begin together. From far above they sound far away. */
  announce(strikes: readonly Strike[], view: View): void {
    const shares: number[] = [];
    for (const { mercatorX, mercatorY } of strikes) {
      forEachCopy(view, mercatorX, mercatorY, (x) => shares.push((x - view.left) / (view.right - view.left)));
    }
    const heard = shares.slice(0, maxSoundsPerFrame);
    // At zoom 4 this is 1 + 6 = 7, so a strike at the left edge sounds from x = -7; from zoom 10
    // on it is 1.
    const distance = 1 + Math.max(10 - view.zoomEngine, 0);
    if (isOn('blitzSoundOn'))
      for (const share of heard) this.thunder.playStrikeSound((2 * share - 1) * distance, -distance);
    if (heard.length && isOn('vibrate')) this.vibrate(12 + 4 * heard.length);
  }

  destroy(): void {
    this.events.removeListeners();
    this.thunder.close();
  }
}
