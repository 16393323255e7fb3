import { broadcast } from '../foundation/events/broadcast';
import {
  airPointProducts,
  DEFAULT_POINT_PRODUCT,
  globalPointProducts,
  globalProducts,
  localPointProducts,
  localProducts,
  type OverlayIdent,
  pointProducts,
  type PointProductIdent,
  type ProductIdent,
  waveProducts,
} from '../foundation/page/rootScope';
import { store } from '../foundation/settings/store';
import { type LayerIdent, layers } from './layers';
import { overlays } from './overlays';
import { getInnerView, type LooseLatLon, type ViewedMap } from './Product';
import { products } from './products';

const productIdents = Object.keys(products) as ProductIdent[];

/** For each key the products that list it among their overlays, in the order of the products table. */
function invertProducts<Key extends string>(keys: Record<Key, unknown>): Record<Key, ProductIdent[]> {
  const carriers = new Map<string, ProductIdent[]>(Object.keys(keys).map((key) => [key, []]));
  for (const ident of productIdents) {
    for (const key of new Set<string>(products[ident].overlays)) carriers.get(key)?.push(ident);
  }
  return Object.fromEntries(carriers) as Record<Key, ProductIdent[]>;
}

export const layer2product: Readonly<Record<LayerIdent, ProductIdent[]>> = invertProducts(layers);
export const overlay2product: Readonly<Record<OverlayIdent | 'swell', ProductIdent[]>> =
  invertProducts(overlays);

const firstPointProducts: readonly ProductIdent[] = [
  'mblue',
  'ecmwf',
  'gfs',
  'iconD2',
  'iconEu',
  'rrfs-conus',
  'icon',
];

/** Sorts the list itself: the best known models first, the others as they stand. */
export function sortPointProducts<Ident extends ProductIdent>(list: Ident[]): Ident[] {
  const rank = (ident: Ident) => {
    const index = firstPointProducts.indexOf(ident);
    return index < 0 ? firstPointProducts.length : index;
  };
  return list.sort((a, b) => rank(a) - rank(b));
}

const unique = <Item>(list: Iterable<Item>): Item[] => [...new Set(list)];

/** All products with point forecasts, in the order in which they are offered. */
export const pointProductsSorted: readonly PointProductIdent[] = sortPointProducts(
  unique<PointProductIdent>(['mblue', 'ecmwf', 'gfs', 'icon', 'cams', ...pointProducts]),
);

let getMap: (() => ViewedMap) | undefined;

const coversPoint = (ident: ProductIdent, point: LooseLatLon) => products[ident].pointIsInBounds(point);

/** The regional model for a global one and the other way round, when the list holds it. */
export function bestModelFromSameGroup(
  product: ProductIdent,
  list: readonly ProductIdent[],
): ProductIdent | null {
  const relatives: Partial<Record<ProductIdent, ProductIdent>> = {
    icon: 'iconEu',
    iconEu: 'icon',
    cams: 'camsEu',
    camsEu: 'cams',
  };
  const relative = relatives[product];
  return relative && list.includes(relative) ? relative : null;
}

/** Regional products with a forecast for the point, or, without `forPoint`, with data in the map's view. */
export function betterProducts(point: LooseLatLon, forPoint: true): PointProductIdent[];
export function betterProducts(point?: LooseLatLon, forPoint?: false): ProductIdent[];
export function betterProducts(point?: LooseLatLon, forPoint = false): ProductIdent[] {
  if (forPoint) return localPointProducts.filter((ident) => coversPoint(ident, point!));
  const map = getMap?.();
  if (!map) return [];
  const view = getInnerView(map);
  return localProducts.filter((ident) => products[ident].boundsAreInViewport(map, view));
}

/** Weather models with a forecast for the point. */
export function getAllPointProducts(point: LooseLatLon): PointProductIdent[] {
  const regional = betterProducts(point, true).filter((ident) => airPointProducts.includes(ident));
  return [...globalPointProducts, ...regional];
}

export function getPointProducts(point: LooseLatLon): PointProductIdent[] {
  return unique(getAllPointProducts(point));
}

export function getWavePointProducts(point: LooseLatLon): PointProductIdent[] {
  return waveProducts.filter((ident) => coversPoint(ident, point));
}

export function getDefaultPointProduct(): typeof DEFAULT_POINT_PRODUCT {
  return DEFAULT_POINT_PRODUCT;
}

export function hasMoreProducts(overlay: OverlayIdent): boolean {
  return overlay2product[overlay].length > 1;
}

export function getDefaultProduct(overlay: OverlayIdent): ProductIdent | undefined {
  const carriers = overlay2product[overlay];
  return carriers.includes('ecmwf') ? 'ecmwf' : carriers[0];
}

/** Every product with some forecast for the point, waves and air quality included. */
export function getListOfAvailableProducts(point: LooseLatLon): PointProductIdent[] {
  return sortPointProducts(
    unique<PointProductIdent>([
      'mblue',
      'ecmwf',
      'gfs',
      'icon',
      ...getWavePointProducts(point),
      'cams',
      ...betterProducts(point, true),
    ]),
  );
}

/** The product to show for an overlay while `product` is the current one; none when nobody carries it. */
export function getProduct(overlay: OverlayIdent, product: ProductIdent): ProductIdent | undefined {
  const carriers = overlay2product[overlay];
  const preferred = store.get('preferredProduct');
  const center = store.get('mapCoords');
  const { preferredAirProduct, preferredWaveProduct } = products[product];
  const carries = (ident: ProductIdent) => carriers.includes(ident);
  const coversCenter = (ident: ProductIdent) => !center || coversPoint(ident, center);

  if (carriers.length === 2 && carries('cams')) {
    return carries('camsEu') && coversCenter('camsEu') ? 'camsEu' : 'cams';
  }
  if (carries(product)) return product;
  if (carries('iconD2') && preferred === 'iconEu' && coversCenter('iconD2')) return 'iconD2';
  if (carries('iconEu') && preferred === 'icon' && coversCenter('iconEu')) return 'iconEu';
  if (carries(preferredAirProduct)) return preferredAirProduct;
  // Elsewhere than around Europe this family has no waves of its own.
  const hasWaves = preferredWaveProduct !== 'iconEuWaves' || coversCenter('iconEuWaves');
  if (carries(preferredWaveProduct) && hasWaves) return preferredWaveProduct;
  if (carries(preferred)) return preferred;
  return carriers.find(coversCenter) ?? carriers[0];
}

/** Leaves a regional product whose area has left the view, but calls off nothing that is on its way. */
async function leaveHiddenProduct(): Promise<void> {
  const isChanging = store.getChange('overlay') ?? store.getChange('product');
  if (isChanging) await store.whenSettled('overlay', 'product');
  const visible = store.get('visibleProducts') as ProductIdent[];
  if (visible.includes(store.get('product'))) return;
  const carriers = overlay2product[store.get('overlay')];
  const preferred = store.get('preferredProduct');
  // Of a family of models the next larger one may have been left behind, too.
  const candidates = [preferred, products[preferred].preferredProduct, ...visible];
  const next = candidates.find((ident) => carriers.includes(ident) && visible.includes(ident));
  // A product that can't be loaded is reported by the store, and the former one stays.
  if (next) Promise.resolve(store.set('product', next)).catch(() => undefined);
}

/** Offers what has data in the view. */
function updateVisibleProducts(): void {
  if (store.set('visibleProducts', [...betterProducts(), ...globalProducts])) void leaveHiddenProduct();
}

/** `mapGetter` gives the main map, which is made later. */
export function init(mapGetter: () => ViewedMap): void {
  getMap = mapGetter;
  broadcast.once('paramsChanged', () => {
    updateVisibleProducts();
    store.on('mapCoords', updateVisibleProducts);
  });
}
