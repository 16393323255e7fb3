import type { LevelIdent, ProductIdent } from '../foundation/page/rootScope';
import type { Color, PrecomputedGradient } from './Color';

export type ChannelTransform = (value: number) => number;

export type DataQuality = 'extreme' | 'ultra' | 'high' | 'normal' | 'low';

export type FileSuffix = 'jpg' | 'png' | 'webp';

export type ShaderDefine =
  | 'BICUBIC'
  | 'PNG'
  | 'LOG'
  | 'VECTOR_SIZE'
  | 'USE_BLUE_CHANNEL'
  | 'RAIN'
  | 'CLOUDS'
  | 'CCL'
  | 'PATT'
  | 'PATT2'
  | 'BILINEAR_ALPHA'
  | 'PASSTHROUGH';

export type ParticlesIdent = 'wind' | 'waves' | 'currents';

export interface LayerRenderParams {
  shaderDefines?: ShaderDefine[];
  particlesIdent?: ParticlesIdent;
  /** Data at sea only: the land is masked. */
  sea?: boolean;
  /** Data on land only: the sea is masked. */
  landOnly?: boolean;
  /** The green channel holds a class, so its values must not be blended. */
  interpolateNearestG?: boolean;
  /** Values are mapped linearly from this range instead of through a colour scale. */
  passthroughRange?: [min: number, max: number];
}

export interface LayerOptions {
  ident: string;
  /** Colour scale of the layer's tiles. */
  c?: Color;
  /** Entry of the renderers table that draws the layer. */
  renderer?: string;
  /** Base name of the data file; without it the file is named after the overlay being drawn, else after the layer. */
  filename?: string;
  dataQuality?: DataQuality;
  /** Extension of the data file, when it is not the product's. */
  fileSuffix?: FileSuffix;
  /** The blue channel of the JPEG tile marks points without data. */
  JPGtransparency?: boolean;
  /** The alpha channel of the PNG tile marks points without data. */
  PNGtransparency?: boolean;
  maxTileZoom?: number;
  renderParams?: LayerRenderParams;
  /** The layer is always drawn from this product. */
  product?: ProductIdent;
  /** Levels at which the data exists. */
  levels?: readonly LevelIdent[];
  /** Query appended to the file name. */
  query?: string;
  /** The file is named after the chosen range of levels. */
  useLevelsRange?: boolean;
  /** `transformR` for shaders and workers, which know only logarithms: the offset, or `rainLog`. */
  wTransformR?: 'rainLog' | number;
  /**
   * From a channel's decoded value to the layer's value, for whoever reads it at a point. The colours on the map need the
   * same as `wTransformR` and the switch `LOG`. What is no logarithm needs a colour scale in the units of the data.
   */
  transformR?: ChannelTransform;
  transformG?: ChannelTransform;
  transformB?: ChannelTransform;
}

/** A drawable layer of weather data: its file, how its values are decoded, its colours and its renderer. */
export class Layer {
  readonly c: Color | undefined;
  readonly ident: string;
  readonly renderer: string;
  readonly filename: string | undefined;
  readonly dataQuality: DataQuality | undefined;
  readonly fileSuffix: FileSuffix | undefined;
  readonly JPGtransparency: boolean | undefined;
  readonly PNGtransparency: boolean | undefined;
  readonly maxTileZoom: number | undefined;
  readonly renderParams: LayerRenderParams | undefined;
  readonly product: ProductIdent | undefined;
  readonly levels: readonly LevelIdent[] | undefined;
  readonly query: string | undefined;
  readonly useLevelsRange: boolean | undefined;
  readonly wTransformR: 'rainLog' | number | undefined;
  readonly transformR: ChannelTransform | undefined;
  readonly transformG: ChannelTransform | undefined;
  readonly transformB: ChannelTransform | undefined;

  constructor(options: LayerOptions) {
    this.c = options.c;
    this.ident = options.ident;
    this.renderer = options.renderer ?? 'tileLayer';
    this.filename = options.filename;
    this.dataQuality = options.dataQuality;
    this.fileSuffix = options.fileSuffix;
    this.JPGtransparency = options.JPGtransparency;
    this.PNGtransparency = options.PNGtransparency;
    this.maxTileZoom = options.maxTileZoom;
    this.renderParams = options.renderParams;
    this.product = options.product;
    this.levels = options.levels;
    this.query = options.query;
    this.useLevelsRange = options.useLevelsRange;
    this.wTransformR = options.wTransformR;
    this.transformR = options.transformR;
    this.transformG = options.transformG;
    this.transformB = options.transformB;
  }

  getColor(): PrecomputedGradient | undefined {
    return this.c?.getColor();
  }
}
