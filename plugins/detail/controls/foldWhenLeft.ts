import { get } from 'svelte/store';
import { panesOpenStore } from '../../shared/state/component-broadcast-adapter/index';

const patienceMs = 5000;
const isListOpen = panesOpenStore('nearest');

export interface Folding {
  /** From now on the panel waits to be left alone. */
  start: () => void;
  stop: () => void;
}

/**
 * Folds the panel of a box once nobody has used the pane for a while: its table, and the lists beside it, move with the
 * panel and must not go from under a finger or pointer.
 */
export function foldWhenLeft(box: HTMLElement, fold: () => void): Folding {
  const pane = box.closest<HTMLElement>('#plugin-detail') ?? box;
  const canHover = matchMedia('(hover: hover)').matches;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const isInUse = () =>
    Boolean(box.querySelector('.panel :focus-visible')) ||
    (canHover && pane.matches(':hover')) ||
    get(isListOpen);

  function start() {
    clearTimeout(timer);
    timer = setTimeout(() => (isInUse() ? start() : fold()), patienceMs);
  }

  const hold = () => clearTimeout(timer);
  pane.addEventListener('touchstart', hold, { passive: true });
  pane.addEventListener('touchend', start);
  pane.addEventListener('touchcancel', start);

  return {
    start,
    stop() {
      hold();
      pane.removeEventListener('touchstart', hold);
      pane.removeEventListener('touchend', start);
      pane.removeEventListener('touchcancel', start);
    },
  };
}
