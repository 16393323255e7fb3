/*
 * Checks the catalogue tables against each other and the functions that choose or list products
 * against those real tables. The choice reads the preferred product and the map's center from the
 * store, so both are reset before each test, with Prague as the center. No map is set up here:
 * places come from the store or are passed in.
 */
import { beforeEach, expect, test } from 'vitest';
import * as rootScope from '../foundation/page/rootScope';
import type { OverlayIdent, ProductIdent } from '../foundation/page/rootScope';
import { store } from '../foundation/settings/store';
import { colors } from './colors';
import { layers } from './layers';
import { metrics } from './metrics';
import * as models from './models';
import { overlays } from './overlays';
import { products } from './products';

const prague = { lat: 50, lon: 14 };
const honolulu = { lat: 21.3, lon: -157.9 };

const setCenter = (point: { lat: number; lon: number }) =>
  store.set('mapCoords', { ...point, source: 'maps', zoom: 5 });

beforeEach(() => {
  store.set('preferredProduct', 'ecmwf');
  setCenter(prague);
});

test('the tables name only what exists', () => {
  for (const table of [metrics, colors, overlays, layers, products]) {
    for (const [key, { ident }] of Object.entries(table))
      expect(ident).toBe(key === 'swell' ? 'swell1' : key);
  }
  // Sorting makes the order irrelevant, while a repeated or missing name still shows; the products
  // below are compared as sets, where repeats don't count.
  expect(Object.keys(overlays).toSorted()).toEqual([...rootScope.overlays, 'swell'].toSorted());
  expect(new Set(rootScope.products)).toEqual(new Set(Object.keys(products)));
});

test('the map paints the values that the picker reads', () => {
  const coloured = Object.values(layers).filter(({ c, transformR }) => c && transformR);
  for (const { ident, renderParams, transformR, wTransformR } of coloured) {
    expect(renderParams?.shaderDefines, ident).toContain('LOG');
    // wTransformR is either the word rainLog, which stands for 0.001, or the offset itself. For
    // rainLog a stored 5 must read as 32 - 0.001 = 31.999.
    const offset = wTransformR === 'rainLog' ? 0.001 : wTransformR!;
    for (const value of [1, 5]) expect(transformR!(value), ident).toBeCloseTo(2 ** value - offset, 9);
  }
});

test('whatever a product carries can be drawn and explained', () => {
  const missing = Object.values(products).flatMap((product) =>
    product.overlays.flatMap((ident) => {
      const overlay = overlays[ident];
      const problems = [
        !overlay.layers?.length && 'layers',
        !overlay.alternativeLegend && !overlay.overlayMetric?.legend && 'legend',
      ];
      // Each check yields false or the name of what is lacking, so the filter keeps just the names
      // and a failure lists every gap at once.
      return problems.filter(Boolean).map((problem) => `${product.ident}: ${ident} has no ${problem}`);
    }),
  );
  expect(missing).toEqual(['topoMap: topoMap has no legend']);
  const homeless = rootScope.overlays.filter((ident) => !models.overlay2product[ident].length);
  expect(homeless).toEqual(['heatmaps', 'hurricanes']);
});

test.each<[OverlayIdent, ProductIdent, ProductIdent | undefined, string]>([
  ['temp', 'iconEu', 'iconEu', 'the current product stays when it can'],
  ['gtco3', 'ecmwf', 'cams', 'nobody else has it'],
  ['aqi', 'gfs', 'camsEu', 'the European one within its area'],
  ['solarpower', 'gfs', 'ecmwf', 'preferred for the air'],
  ['waves', 'icon', 'ecmwfWaves', 'preferred for waves'],
  ['waves', 'iconEu', 'iconEuWaves', 'preferred for waves'],
  ['wind', 'ecmwfWaves', 'ecmwf', 'back from waves to the air'],
  ['wind', 'jmaCwmWaves', 'jmaMsm', 'back from waves to the air'],
  ['cbase', 'hrrrConus', 'ecmwf', 'preferred for the air'],
  ['heatmaps', 'ecmwf', undefined, 'nobody has it'],
])('%s while %s is shown: %s (%s)', (overlay, product, expected) => {
  // The center is Prague and the preferred product ecmwf in every row. For heatmaps the list of
  // carriers is empty, so its first element, the last resort, is undefined.
  expect(models.getProduct(overlay, product)).toBe(expected);
});

test('the choice depends on the place and on the preferred model', () => {
  store.set('preferredProduct', 'iconEu');
  // A preferred model gives way to the next finer one of its family where that covers the center:
  // iconEu to iconD2, and icon to iconEu below.
  expect(models.getProduct('fog', 'radar')).toBe('iconD2');
  store.set('preferredProduct', 'icon');
  expect(models.getProduct('fog', 'radar')).toBe('iconEu');
  setCenter(honolulu);
  expect(models.getProduct('fog', 'radar')).toBe('icon');
  // camsEu is current and carries aqi, but the rule for the cams pair comes before the one that
  // keeps the current product, and Honolulu is outside the European area.
  expect(models.getProduct('aqi', 'camsEu')).toBe('cams');
  // iconEuWaves is refused because it doesn't cover the center, which leaves the first carrier
  // that does.
  expect(models.getProduct('waves', 'iconEu')).toBe('ecmwfWaves');
});

test('lists the models with a forecast for a point', () => {
  // This list isn't ranked: the global products keep their own order and the regional ones follow,
  // so gfs precedes ecmwf here but not in the ranked list below.
  expect(models.getPointProducts(honolulu)).toEqual(['mblue', 'gfs', 'ecmwf', 'icon', 'rrfs-hi']);
  expect(models.getWavePointProducts(prague)).toEqual(['ecmwfWaves', 'gfsWaves', 'iconEuWaves']);
  const inPrague = models.getListOfAvailableProducts(prague);
  expect(inPrague.slice(0, 6)).toEqual(['mblue', 'ecmwf', 'gfs', 'iconD2', 'iconEu', 'icon']);
  expect(new Set(inPrague).size).toBe(inPrague.length);
});

test('sorts the list itself and keeps the order of what it does not know', () => {
  const list: ProductIdent[] = ['gfs', 'ukv', 'mblue', 'arome'];
  expect(models.sortPointProducts(list)).toBe(list);
  // The ranks are 2, 7, 0 and 7. Unknown products share the rank after the last known one, and the
  // stable sort keeps ukv before arome.
  expect(list).toEqual(['mblue', 'gfs', 'ukv', 'arome']);
});

test('knows defaults and relatives', () => {
  const idents = ['waves', 'aqi', 'radar', 'wind', 'heatmaps'] as const;
  expect(idents.map(models.getDefaultProduct)).toEqual(['ecmwfWaves', 'cams', 'radar', 'ecmwf', undefined]);
  expect([models.hasMoreProducts('sst'), models.hasMoreProducts('wind')]).toEqual([false, true]);
  expect(models.bestModelFromSameGroup('icon', ['ecmwf', 'iconEu'])).toBe('iconEu');
  expect(models.bestModelFromSameGroup('gfs', ['icon'])).toBeNull();
});

test('an area may lie on both sides of the date line', () => {
  const contains = (lat: number, lon: number) => products.bomAccess.pointIsInBounds({ lat, lon });
  // The area runs on past 180°: -178 counts as 182 and is inside, -170 as 190 and is outside. The
  // last point fails by its latitude.
  expect([contains(-30, -178), contains(-30, 178), contains(-30, -170), contains(50, 178)]).toEqual([
    true,
    true,
    false,
    false,
  ]);
  // Coordinates given as text have to work like numbers.
  expect(products.ecmwf.pointIsInBounds({ lat: '89', lon: '0' })).toBe(true);
});
