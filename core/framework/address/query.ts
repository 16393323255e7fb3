import { Evented } from '../../foundation/events/Evented';
import { store } from '../../foundation/settings/store';

export interface QueryEvents {
  keydown: [event: KeyboardEvent];
  inputBlurred: [event: FocusEvent];
  requestFocus: [];
}

/** Between the search box and the pane with its results. */
export const emitter = new Evented<QueryEvents>({ ident: 'query' });

/** Whoever wrote the text in the search box; only its writer takes it back. */
let owner: unknown;
/** The user types in the box: what others write waits until they are done. */
let isClaimed = false;
let waiting: { text: string; owner: unknown } | undefined;

export function set(text: string, newOwner?: unknown): void {
  if (isClaimed && newOwner !== owner) {
    waiting = { text, owner: newOwner };
    return;
  }
  owner = newOwner;
  store.set('searchInputValue', text);
}

/** Takes the box over and empties it until the reset; what the new owner has in it already stays. */
export function claim(newOwner: unknown): void {
  if (newOwner !== owner) {
    const former = { text: get(), owner };
    set('', newOwner);
    waiting ??= former;
  }
  isClaimed = true;
}

export function reset(formerOwner?: unknown): void {
  if (waiting?.owner === formerOwner) waiting = undefined;
  if (formerOwner !== owner) return;
  isClaimed = false;
  owner = waiting?.owner;
  store.set('searchInputValue', waiting?.text ?? '');
  waiting = undefined;
}

export function get(): string {
  return store.get('searchInputValue');
}

export function showLoader(): void {
  store.set('searchInputLoading', true);
}

export function hideLoader(): void {
  store.set('searchInputLoading', false);
}
