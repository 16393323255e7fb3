import { models, rootScope, type LatLon, type PointProductIdent } from '@kovraCore';
import type { DetailDisplay } from '../shared/forecast/detail-utils/index';

const isIn = (list: readonly string[], product: PointProductIdent) => list.includes(product);

/** Whether the model is of the display's kind: waves, air quality, or weather. */
export function displayFamilyMatches(display: DetailDisplay, product: PointProductIdent): boolean {
  const isWave = isIn(rootScope.waveProducts, product);
  const isAir = isIn(rootScope.airQualityProducts, product);
  if (display === 'waves') return isWave;
  if (display === 'airq') return isAir;
  return !isWave && !isAir;
}

/** The models that a comparison of winds shows, the chosen one first, without those that a finer one holds. */
export function windComparisonModels(point: LatLon, model: PointProductIdent): PointProductIdent[] {
  const list = [...models.getPointProducts(point)];
  if (list.includes(model)) list.sort((a, b) => Number(b === model) - Number(a === model));
  const has = (ident: PointProductIdent) => list.includes(ident);
  const coarser: Partial<Record<PointProductIdent, boolean>> = {
    aromeFrance: has('arome'),
    iconEu: has('iconD2'),
    icon: has('iconD2') || has('iconEu'),
  };
  return list.filter((ident) => !coarser[ident]);
}
