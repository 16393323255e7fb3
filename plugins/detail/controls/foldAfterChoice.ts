import type { Attachment } from 'svelte/attachments';
import { get } from 'svelte/store';
import { panesOpenStore } from '../../shared/state/component-broadcast-adapter/index';

const patienceMs = 5000;
const isListOpen = panesOpenStore('nearest');

/**
 * For a panel of choices in the forecast's box. Once something was chosen there and nobody has used the pane for a while, it
 * folds: the pane's table, and the lists beside it, move with the panel and must not go from under a finger or pointer.
 * Whoever only reads or scrolls in it, or goes on to do so after a choice, folds it themselves.
 */
export const foldAfterChoice =
  (fold: () => void): Attachment<HTMLElement> =>
  (panel) => {
    const box = panel.parentElement!;
    const pane = panel.closest<HTMLElement>('#plugin-detail') ?? box;
    const canHover = matchMedia('(hover: hover)').matches;
    const listening = new AbortController();
    const options = { passive: true, signal: listening.signal };
    let hasChosen = false;
    let timer: ReturnType<typeof setTimeout> | undefined;

    const isInUse = () =>
      Boolean(panel.querySelector(':focus-visible')) ||
      (canHover && pane.matches(':hover')) ||
      get(isListOpen);

    function foldLater() {
      clearTimeout(timer);
      if (hasChosen) timer = setTimeout(() => (isInUse() ? foldLater() : fold()), patienceMs);
    }

    function onclick({ target }: Event) {
      hasChosen = (target as Element).closest('[role="radio"], [role="checkbox"]') !== null;
      foldLater();
    }

    function ontouchstart({ target }: Event) {
      clearTimeout(timer);
      if (box.contains(target as Element)) hasChosen = false;
    }

    panel.addEventListener('click', onclick, options);
    pane.addEventListener('touchstart', ontouchstart, options);
    pane.addEventListener('touchend', foldLater, options);
    pane.addEventListener('touchcancel', foldLater, options);
    return () => {
      clearTimeout(timer);
      listening.abort();
    };
  };
