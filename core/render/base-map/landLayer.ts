import { BaseMapLayer } from './BaseMapLayer';

const variants = {
  'land-mask': 'landMask',
  'sea-mask': 'seaMask',
  colored: 'coloredLandSea',
} as const;

export type LandLayerKind = keyof typeof variants;

/** A mask or coloured ground made of tiles whose alpha says what is land. */
export const createLandLayer = (url: string, kind: LandLayerKind): BaseMapLayer =>
  new BaseMapLayer(`webgl-land_${kind}`, {
    url,
    variant: variants[kind],
    minZoomSource: 0,
    maxZoomSource: 11,
  });
