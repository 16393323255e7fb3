import {
  type Color,
  colors,
  type FullRenderingParams,
  type Layer,
  layers,
  type LayerIdent,
  type RenderParams,
  renderUtils,
  tileHelpers,
} from '@kovraCore';
import { type ColorGradDef, Data2d, type TileKind } from '../../shared/map/gl-lib/index';
import type { TileCoords } from '../zoom/tileCoords';
import { getColorGradDef } from './colorGradDefs';
import { takeFile } from './filesAhead';

function getKind({ ident, filename, renderParams }: Layer): TileKind {
  const defines = renderParams?.shaderDefines ?? [];
  if (defines.includes('VECTOR_SIZE') || filename === 'wind') return 'vector';
  if (defines.includes('USE_BLUE_CHANNEL')) return 'waves';
  return ident === 'clouds' || ident === 'ccl' || ident === 'rain' || ident === 'ptype' ? ident : 'scalar';
}

/** A layer of the catalogue at one time: where its tiles are, and how they are read and coloured. */
export class GlobeLayer {
  readonly kind: TileKind;
  readonly color: Color;
  readonly gradDef: ColorGradDef;

  /** `layer` is the one whose values the tiles hold. */
  private constructor(
    readonly layer: Layer,
    readonly pars: FullRenderingParams,
  ) {
    this.kind = getKind(layer);
    this.color = this.kind === 'ptype' ? colors.ptype : layer.c!;
    this.gradDef = getColorGradDef(pars, this.color);
  }

  /** Takes a layer with colours or one of particles. Fails when the product has no data. */
  static async create(ident: LayerIdent, params: RenderParams, timestamp: number): Promise<GlobeLayer> {
    const pars = await renderUtils.createFullRenderingParams(ident, params, timestamp);
    return new GlobeLayer(layers[pars.particlesIdent ?? ident], pars);
  }

  getUrl(tile: TileCoords): string {
    return tileHelpers.applyUrlTemplate(this.pars.fullPath, tile);
  }

  /** It is yet to be loaded. */
  createTile(tile: TileCoords, withVectors = false): Data2d {
    const { kind, gradDef, layer } = this;
    const type = { kind, gradDef, wTransformR: layer.wTransformR, withVectors };
    const url = this.getUrl(tile);
    return new Data2d(url, { type, file: takeFile(url) });
  }
}
