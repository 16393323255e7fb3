import { layers } from '../../catalogue/layers';
import { overlays } from '../../catalogue/overlays';
import { products } from '../../catalogue/products';
import {
  type LevelIdent,
  levelsData,
  type OverlayIdent,
  type ProductIdent,
} from '../../foundation/page/rootScope';
import { intersect } from '../../foundation/utils';

/** The two dangers are drawn at their own levels, so the user may choose from all of them. */
const dangerLayers = ['flightDangersIcing', 'flightDangersTurbulence'] as const;

function getFlightDangersLevels(): LevelIdent[] {
  const offered = new Set(dangerLayers.flatMap((ident) => layers[ident].levels ?? []));
  return [...offered].sort((a, b) => levelsData[a][3] - levelsData[b][3]);
}

/** The levels at which the product offers every layer of the overlay. */
export function getAvailableLevels(overlayIdent: OverlayIdent, productIdent: ProductIdent): LevelIdent[] {
  if (overlayIdent === 'flightDangers') return getFlightDangersLevels();
  const product = products[productIdent];
  const layerIdents = overlays[overlayIdent].layers ?? [];
  const lists = [
    ...layerIdents.map((ident) => layers[ident].levels).filter((levels) => (levels?.length ?? 0) > 1),
    product.levels?.length ? product.levels : undefined,
    ...layerIdents.map((ident) => product.levelsOverride?.[ident]),
  ].filter((levels) => levels !== undefined);
  const common = lists.length ? intersect(lists.map((levels) => [...levels])) : [];
  return overlayIdent === 'wind' ? common : common.filter((level) => level !== '100m');
}
