import { store, type OverlayIdent, type ProductIdent } from '@kovraCore';

interface Choices {
  overlay?: OverlayIdent;
  product?: ProductIdent;
}

/** The layer and the model that were chosen and are still on their way: the menu marks them already. */
export const comingChoices = $state<Choices>({});

const changes: { [Key in keyof Choices]?: Promise<unknown> } = {};

function follow<Key extends keyof Choices>(key: Key, ident: Choices[Key]): void {
  const change = store.getChange(key);
  if (!change || change === changes[key]) return;
  changes[key] = change;
  comingChoices[key] = ident;
  const end = () => {
    if (changes[key] === change) comingChoices[key] = undefined;
  };
  change.then(end, end);
}

/** Follows the change that `choose` sets off in the store until it has come or was given up. */
export function followChoice<Key extends keyof Choices>(
  key: Key,
  ident: Choices[Key],
  choose: () => unknown,
): void {
  const former = store.getChange(key);
  choose();
  if (store.getChange(key) !== former) follow(key, ident);
  // With another model, a layer on its way begins anew.
  if (comingChoices.overlay) follow('overlay', comingChoices.overlay);
}
