import { products, trans, utils, type ProductIdent } from '@kovraCore';
import type { SoundingProduct } from '../shared/forecast/sounding/index';

export const getModelName = (ident: ProductIdent): string => products[ident].modelName ?? '';

/** Says that another model is shown than the user asked for, if so. */
export function describeFallback({ wanted, current }: SoundingProduct): string | undefined {
  const names = { wanted: getModelName(wanted), forced: getModelName(current) };
  const isModel = wanted !== 'radar' && wanted !== 'satellite';
  if (!isModel || !names.wanted || !names.forced || names.wanted === names.forced) return undefined;
  return utils.template(trans.t.SOUNDING_UNSUPPORTED_MODEL, names);
}
