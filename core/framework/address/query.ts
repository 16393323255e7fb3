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

export function set(text: string, newOwner?: unknown): void {
  owner = newOwner;
  store.set('searchInputValue', text);
}

/** Takes the box over and empties it; what the new owner has in it already stays. */
export function claim(newOwner: unknown): void {
  if (newOwner !== owner) set('', newOwner);
}

export function reset(formerOwner?: unknown): void {
  if (formerOwner !== owner) return;
  owner = undefined;
  store.set('searchInputValue', '');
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
