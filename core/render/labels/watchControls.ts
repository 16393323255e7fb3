import { debounce, onceWindowMoves } from '../../foundation/utils';
import type { EventManager } from '../map/EventManager';
import { controls } from './findControlBoxes';

/** Runs each time the buttons and bars over the map have come to another place, until `events` is released. */
export function watchControls(events: EventManager, run: () => void): void {
  // Controls come and go with screens, and make way for side panes: in a motion or, where the user wants none, at once.
  events.addBroadcastListener('pluginOpened', () => onceWindowMoves(run));
  events.addBroadcastListener('pluginClosed', run);
  events.addDOMListener(document, 'transitionend', ({ target }) => {
    if (target instanceof Element && target.matches(controls)) run();
  });
  // The bar of times grows while a finger is on it, and panels unfold.
  const bar = document.querySelector('#bottom-wrapper');
  if (bar) events.addResizeObserverListener(bar, debounce(run, 50));
}
