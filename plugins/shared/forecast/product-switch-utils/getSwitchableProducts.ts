import { rootScope, type ProductIdent } from '@kovraCore';

const switchableProductOrder: ProductIdent[] = [
  'ecmwf',
  'gfs',
  'icon',
  'camsEu',
  'cams',
  'ecmwfWaves',
  'bomAccess',
  'bomAccessAd',
  'bomAccessBn',
  'bomAccessDn',
  'bomAccessNq',
  'bomAccessPh',
  'bomAccessSy',
  'bomAccessVt',
  'rrfs-conus',
  'rrfs-hi',
  'rrfs-ak',
  'rrfs-pr',
  'hrrrAlaska',
  'hrrrConus',
  'canHrdps',
  'canRdwpsWaves',
  'czeAladin',
  'gfsWaves',
  'iconD2',
  'iconEu',
  'iconEuWaves',
  'nems',
  'arome',
  'aromeAntilles',
  'aromeFrance',
  'aromeReunion',
  'ukv',
  'jmaMsm',
  'jmaCwmWaves',
];

export interface SwitchableProducts {
  products: ProductIdent[];
  /** How many there were before the list was cut. */
  length: number;
}

function kindOf(product: ProductIdent): string {
  const isIn = (list: readonly string[]) => list.includes(product);
  return `${isIn(rootScope.seaProducts)},${isIn(rootScope.airQualityProducts)}`;
}

/**
 * The products to offer beside the current one: of its kind and available for the view. With `restrict`, only those
 * also in `restriction`, at most `count`, the current one always among them.
 */
export function getSwitchableProducts(
  current: ProductIdent,
  available: readonly ProductIdent[],
  restriction: readonly ProductIdent[] | null = null,
  restrict = false,
  count = 3,
): SwitchableProducts {
  const isRestricted = restrict && restriction !== null;
  const candidates = switchableProductOrder.filter(
    (product) =>
      available.includes(product) &&
      kindOf(product) === kindOf(current) &&
      (!isRestricted || restriction.includes(product)),
  );
  let products = candidates;
  if (isRestricted) {
    products = candidates.slice(0, count);
    if (!products.includes(current)) products = [current, ...products].slice(0, products.length);
  }
  return { products, length: candidates.length };
}
