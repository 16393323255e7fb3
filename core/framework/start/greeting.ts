import { broadcast } from '../../foundation/events/broadcast';
import { lifetimes } from '../../foundation/events/lifetimes';
import { $ } from '../../foundation/utils';
import { map } from '../../render/map/map';
import { openUnasked } from '../openUnasked';
import { plugins } from '../plugins';
import { isScreenOpen } from '../course';

export const cards = ['startup-articles', 'startup-live-alerts', 'startup-promos'] as const;
const lasting = ['startup-weather', 'startup-pin2hp', 'startup-debug'] as const;

let isHidden = false;
/** Ends with the greeting. */
let listeners: AbortController | undefined;
let isInterruptible = false;

export const shouldHideStartupElements = (): boolean => isHidden;

export function unsetShouldBeHidden(): void {
  isHidden = false;
}

/** Not once the greeting is over, nor in the place of live alerts. */
export const mayOpenCard = (): boolean => !isHidden && !plugins['startup-live-alerts'].isOpenOrOpening;

/** Whoever came for something, or has touched anything since, is not to find something else in its place. */
export const mayInterrupt = (): boolean => isInterruptible && mayOpenCard() && !isScreenOpen();

export function closeAllStartupPlugins(all = true): void {
  for (const ident of all ? [...lasting, ...cards] : cards) broadcast.emit('rqstClose', ident);
}

/** What greets the user goes when they turn to something else. */
export function hideStartupElements(): void {
  if (isHidden) return;
  isHidden = true;
  closeAllStartupPlugins();
  listeners?.abort();
  listeners = undefined;
}

/** Yields what tells that the greeting is over. */
export function addDefaultListeners(): AbortSignal {
  if (listeners) return listeners.signal;
  listeners = new AbortController();
  const { signal } = listeners;
  const capture = { capture: true, passive: true, signal };
  const onClick = ({ target }: Event) => {
    if (!(target instanceof Element && target.closest('[data-ignore="hp"]'))) hideStartupElements();
  };
  document.body.addEventListener('click', onClick, capture);
  // These keys are the way to the greeting's own buttons.
  const onKey = ({ key }: KeyboardEvent) => key === 'Tab' || key === 'Shift' || hideStartupElements();
  document.body.addEventListener('keydown', onKey, { signal });
  for (const name of ['mousedown', 'touchstart', 'wheel']) {
    map.getContainer().addEventListener(name, hideStartupElements, capture);
  }
  const onTouch = () => (isInterruptible = false);
  for (const name of ['pointerdown', 'keydown']) document.addEventListener(name, onTouch, capture);
  return signal;
}

/** Begins a greeting anew. `isExpected`: the user has come for nothing else. */
export function begin(isExpected = true): AbortSignal {
  listeners?.abort();
  listeners = undefined;
  isHidden = false;
  isInterruptible = isExpected;
  return addDefaultListeners();
}

export const isCardOpen = () => cards.some((ident) => plugins[ident].isOpen);
const findCardSlot = () => $('[data-plugin="startup-element"]');
const findPinnedSlot = () => $('[data-plugin="startup-pin2hp"]');

/**
 * Comes right before the pinned favourites take their room. What the user may be aiming at does not move: they go below
 * a card that is there, and one that comes later goes below them.
 */
export function placePinned(): void {
  findCardSlot()?.[isCardOpen() ? 'after' : 'before'](findPinnedSlot()!);
}

/**
 * There is room for one card. What the user may be reading stays until the next one's code is there. `onShown` does not
 * come for a card that is called off before.
 */
export function openCard(ident: (typeof cards)[number], params: object, onShown = () => {}): void {
  const askedAt = Date.now();
  const openParams = { ...params, askedAt };
  const card = plugins[ident];
  const others = cards.filter((other) => other !== ident).map((other) => plugins[other]);
  const makeRoom = () => {
    // A card that finds nothing to tell has closed itself, and one that was asked for anew since counts once.
    if (!card.isOpen || card.openParams !== openParams) return;
    // One that fades away would still take the room, and the new one then jump.
    for (const other of others) other.close({ disableClosingAnimation: true });
    onShown();
  };
  const open = () => {
    if (plugins['startup-pin2hp'].isOpen && !isCardOpen()) findPinnedSlot()?.after(findCardSlot()!);
    // One that still loads was asked for before: it must not come and take the room of this one.
    for (const other of others) if (!other.isOpen) other.close();
    broadcast.emit('rqstOpen', ident, openParams);
    card.load().then(makeRoom, () => {});
  };
  // Later it would tell old news.
  void openUnasked(ident, open, () => Date.now() - askedAt < lifetimes.liveAlerts);
}
