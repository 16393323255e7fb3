import { store, type PointProductIdent } from '@kovraCore';
import type { DetailDisplay } from './detailDisplayModes';

/** Shows a default that nobody has fixed; what the user fixed elsewhere, before or since, outdoes it. */
export function proposeDetailDefaults(display: DetailDisplay, product: PointProductIdent | null): void {
  store.set('detailDefaultDisplay', display, { update: 1 });
  store.set('detailDefaultProduct', product, { update: 1 });
}

/** Whoever fixes the default has chosen what is shown beside the box. */
export function fixDetailDefaults(isFixed: boolean): void {
  if (!isFixed) return;
  store.set('detailDefaultDisplay', store.get('detailDefaultDisplay'), { forceChange: true });
  store.set('detailDefaultProduct', store.get('detailDefaultProduct'), { forceChange: true });
}
