import { store, utils, type StoreValues } from '@kovraCore';

let owner: symbol | undefined;

/**
 * Shows a kind of points in place of the user's choice, until the function that it yields is called. A pane goes
 * only after its successor has come, so it takes back nothing but its own wish.
 */
export function showPoisTemporarily(type: StoreValues['poisTemporary']): () => void {
  const token = (owner = Symbol());
  utils.onceWindowMoves(() => {
    if (owner === token) store.set('poisTemporary', type);
  });
  return () => {
    if (owner !== token) return;
    owner = undefined;
    if (store.get('poisTemporary') === type) store.set('poisTemporary', 'empty');
  };
}
