/*
 * Turns raw data tiles into coloured textures, one display tile at a time, by drawing a full quad
 * into a framebuffer. A layer's name and switches become a fragment source, and that source is the
 * key under which a context's compiled programs are kept and shared. A preprocessor belongs to one
 * layer and owns its gradient and framebuffer; for each tile it works out which part of the data
 * tile to read, sets every uniform anew and draws. Programs can also be built beforehand so that
 * the first tile needn't wait for them.
 */
import { colors } from '../../catalogue/colors';
import type { LayerIdent } from '../../catalogue/layers';
import { layers } from '../../catalogue/layers';
import { waitForIdleTime } from '../../foundation/utils';
import { contextKind } from '../gl/contextKind';
import type { FullRenderingParams } from '../control/FullRenderingParams';
import { GlEnum, type Gl } from '../gl/Gl';
import { GlMesh } from '../gl/GlMesh';
import { GlRenderer, GlslDataType } from '../gl/GlRenderer';
import { GlTexture } from '../gl/GlTexture';
import { runGuarded } from '../gl/guard';
import { MeshFactory } from '../gl/MeshFactory';
import { getDataZoom } from '../control/renderUtils';
import { shaderStorage } from '../gl/ShaderStorage';
import { createGradientObject, type DataTileHeader, type GradientObject } from './TileLayerUtils';

export enum TilePreprocessorType {
  NONE = 0,
  RADAR_FLOW = 1,
  RADAR_DATA_WEBP = 2,
  SATELLITE_DATA = 3,
  SATELLITE_FLOW = 4,
  TILE_LAYER = 5,
  RADAR_PTYPE = 6,
}

export class PreprocessedTileParams {
  tileCoords?: TileCoords;
  payload?: unknown;
}

/** Base of the preprocessors that plugins bring. */
export class TilePreprocessor {}

export interface TileCoords {
  x: number;
  y: number;
  z: number;
}

/** Where a display tile lies in its data tile, as the shaders take it. */
export interface DataUniforms {
  dataTileScaleOffset: [scaleX: number, scaleY: number, offsetX: number, offsetY: number];
  sizeS: number;
  srcPixelSize: number;
}

/**
 * A data tile has 257 samples a side but only 256 cells between them, so places counted in cells
 * are scaled by 256 / 257 to become texture coordinates.
 */
const dataSize = 257;
const cells = 256;
/** Just under one texel, so that rounding never skips a sample. */
const srcPixelSize = 0.998 / dataSize;
const ptypeClasses = 11;

const uniformTypes = {
  u_tex_main_data: GlslDataType.Texture,
  u_tex_gradient_main: GlslDataType.Texture,
  u_data_tile_missing: GlslDataType.Int,
  u_header_data_rescale: GlslDataType.FVec4,
  u_gradient_scale_offset: GlslDataType.FVec2,
  u_passthrough_scale_offset: GlslDataType.FVec2,
  u_log_offset: GlslDataType.Float,
  u_background_color: GlslDataType.FVec3,
  u_data_tile_scale_offset: GlslDataType.FVec4,
  u_data_tile_size_rcp: GlslDataType.Float,
  u_data_tile_size_usable: GlslDataType.FVec2,
  uColors: GlslDataType.FVec4Array,
};

/** Programs by context and source: overlays with the same switches share one. Null for one that the device refuses. */
const renderers = new WeakMap<Gl, Map<string, GlRenderer | null>>();

/**
 * Undefined means that a source was not tried yet, null that it was refused; a refused one is not
 * compiled again.
 */
function getRenderer(gl: Gl, fragmentSource: string): GlRenderer | null {
  const ofContext = renderers.get(gl) ?? new Map<string, GlRenderer | null>();
  renderers.set(gl, ofContext);
  const known = ofContext.get(fragmentSource);
  if (known !== undefined) return known;

  const renderer = new GlRenderer('tile-layer-preprocessor-standalone');
  renderer.initFromSources(gl, shaderStorage.WGL1.vScreenQuad, fragmentSource);
  const program = renderer.getAttachedShader();
  if (!program) {
    // A lost context refuses all of them.
    if (!gl.isContextLost()) ofContext.set(fragmentSource, null);
    return null;
  }
  const quad = new GlMesh(gl, MeshFactory.quadMeshUniqueVtx);
  quad.registerShaderGeometryLayout(gl, program, { a_pos: { components: 2 } });
  renderer.addMesh(quad);
  for (const [name, type] of Object.entries(uniformTypes)) renderer.registerUniformRecord(gl, name, type);
  ofContext.set(fragmentSource, renderer);
  return renderer;
}

/** Switches that only concern the drawing of patterns later on. */
const patternSwitches = ['CCL', 'CLOUDS', 'PATT', 'PATT2'];

/**
 * The result doubles as the cache key, so the switches are sorted: the same set in another order
 * must give the same text. The default is chosen before pattern switches are dropped, so a layer
 * with only CLOUDS gets no define at all, not BICUBIC.
 */
function getFragmentSource(layer: string, shaderDefines: readonly string[] | undefined): string {
  const switches = shaderDefines?.length ? shaderDefines : ['BICUBIC'];
  const defines = switches
    .filter((name) => !patternSwitches.includes(name))
    .sort()
    .map((name) => `#define ${name}`);
  const sources = shaderStorage[contextKind.context];
  const source = layer === 'ptype' ? sources.fTileLayerPtypePreprocess : sources.fTileLayerPreprocess;
  return source.replace('#pragma tileLayer_defines', defines.join('\n'));
}

/** Builds a layer's program ahead of its first tile. */
export function prepareProgram(gl: Gl, { layer, shaderDefines }: FullRenderingParams): void {
  const source = getFragmentSource(layer, shaderDefines);
  // Asking with has also skips sources whose entry is null.
  if (!renderers.get(gl)?.has(source)) runGuarded(gl, () => getRenderer(gl, source));
}

/** Builds the programs of all layers while nothing else happens: the first use of one would hold up the map. */
export async function prepareAllPrograms(gl: Gl): Promise<void> {
  for (const { ident, c, renderParams } of Object.values(layers)) {
    if (!c) continue;
    const source = getFragmentSource(ident, renderParams?.shaderDefines);
    // Checked before the wait, so that layers sharing a finished program cost no idle period.
    if (renderers.get(gl)?.has(source)) continue;
    await waitForIdleTime();
    // The context may have been lost during the wait.
    if (gl.isContextLost()) return;
    runGuarded(gl, () => getRenderer(gl, source));
  }
}

const greenOffsetLayers = ['rain', 'ptype', 'ccl'];

/**
 * Tile x = 11 at zoom 5 with data of zoom 2: 8 display tiles span a data tile, 11 / 8 leaves 3 /
 * 8, so the offset is 3 / 8 × 256 / 257 and sizeS is 32. When the data is finer than the display
 * zoom, the whole data tile is taken with offset 0.
 */
export function getDataUniforms({ x, y, z }: TileCoords, dataZoom: number): DataUniforms {
  const perDataTile = 2 ** Math.max(0, z - dataZoom);
  const span = Math.min(2 ** (dataZoom - z), 1);
  const scale = (span * cells) / dataSize;
  const place = (index: number) => (((index / perDataTile) % 1) * cells) / dataSize;
  return { dataTileScaleOffset: [scale, scale, place(x), place(y)], sizeS: cells * span, srcPixelSize };
}

/** Paints the part of a data tile that a display tile covers into a texture of colours. */
export class TileLayerPreprocessor {
  private readonly renderer: GlRenderer;
  private readonly framebuffer: WebGLFramebuffer;
  private readonly gradient: GradientObject | null = null;
  private readonly passthrough: [scale: number, offset: number] | null = null;
  private readonly usesBlueChannel: boolean;
  private readonly classColors: number[] | null = null;
  private isDestroyed = false;

  constructor(
    private readonly gl: Gl,
    private readonly params: FullRenderingParams,
  ) {
    this.usesBlueChannel = Boolean(params.shaderDefines?.includes('USE_BLUE_CHANNEL'));
    const renderer = getRenderer(gl, getFragmentSource(params.layer, params.shaderDefines));
    if (!renderer) throw new Error('TileLayerPreprocessor: its program could not be built');
    this.renderer = renderer;

    if (params.layer === 'ptype') {
      // Codes 0 to 10 become one flat list of 44 numbers, four for each colour.
      this.classColors = Array.from({ length: ptypeClasses }, (_, value) => {
        const [red, green, blue] = colors.ptype.RGBA(value);
        return [red / 255, green / 255, blue / 255, 1];
      }).flat();
    }
    if (params.passthroughRange) {
      const [low, high] = params.passthroughRange;
      // Maps low to 0 and high to 1: for 10 to 30 the scale is 0.05 and the offset -0.5, so 20
      // gives 0.5. An empty or reversed range would divide by zero or flip the values, so values
      // then pass unchanged.
      this.passthrough = high > low ? [1 / (high - low), -low / (high - low)] : [1, 0];
    } else {
      const scale = layers[params.layer as LayerIdent].c;
      this.gradient = scale ? createGradientObject(gl, scale) : null;
    }
    this.framebuffer = gl.createFramebuffer()!;
  }

  /**
   * The target must already have its dimensions, since they set the viewport. The returned
   * uniforms tell the caller which part of the data was used.
   */
  preRenderToTexture(
    coords: TileCoords,
    dataTexture: WebGLTexture,
    header: DataTileHeader,
    target: GlTexture,
  ): DataUniforms {
    if (this.isDestroyed) throw new Error('Tried to use a destroyed TileLayerPreprocessor.');
    const { gl, renderer } = this;
    const dataUniforms = getDataUniforms(coords, getDataZoom(this.params, coords.z));

    gl.bindFramebuffer(gl.FRAMEBUFFER, this.framebuffer);
    const attachment = [gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D] as const;
    gl.framebufferTexture2D(...attachment, target.texture, 0);
    gl.viewport(0, 0, target.dimensions!.x, target.dimensions!.y);
    // Blending, stencil or scissor left on by earlier drawing would mix or cut the result. The
    // states are not restored afterwards.
    for (const state of [gl.BLEND, gl.DEPTH_TEST, gl.STENCIL_TEST, gl.SCISSOR_TEST, gl.CULL_FACE]) {
      gl.disable(state);
    }
    gl.colorMask(true, true, true, true);

    this.setUniforms(dataUniforms, header);
    const data = new GlTexture(gl, GlEnum.RGBA, GlEnum.TEXTURE_2D, dataTexture);
    // Linear filtering would blend the encoded bytes of neighbours, including the marks of points
    // without data, before they are decoded.
    data.bind(gl, GlEnum.CLAMP_TO_EDGE, gl.NEAREST);
    renderer.updateUniformValue('u_tex_main_data', data);
    renderer.render(gl, gl.TRIANGLE_FAN);

    // Detached so that the framebuffer, which is kept for the next tile, doesn't hold on to a
    // texture owned by the caller.
    gl.framebufferTexture2D(...attachment, null, 0);
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    return dataUniforms;
  }

  /**
   * The renderer stays, as other preprocessors of the context may share it. A second call does
   * nothing.
   */
  destroy(): void {
    if (this.isDestroyed) return;
    this.isDestroyed = true;
    this.gl.deleteFramebuffer(this.framebuffer);
    if (this.gradient) this.gl.deleteTexture(this.gradient.texture);
  }

  /**
   * Sets all uniforms for each tile, because another layer may have used the shared renderer in
   * between and left its own values.
   */
  private setUniforms({ dataTileScaleOffset, sizeS }: DataUniforms, header: DataTileHeader): void {
    const { renderer, gradient } = this;
    const { layer } = this.params;
    const logOffset = layers[layer as LayerIdent].wTransformR;
    const background = (layer === 'cloudtop' ? 111 : 128) / 255;
    // For these layers half a unit is added to green: with a step of 1 and a minimum of 0, byte 5
    // arrives as 5.5.
    const greenOffset = greenOffsetLayers.includes(layer) ? 0.5 : 0;
    const { decoderRmin, decoderRstep, decoderGmin, decoderGstep, decoderBmin, decoderBstep } = header;

    renderer.updateUniformValue('u_data_tile_scale_offset', dataTileScaleOffset);
    renderer.updateUniformValue('u_data_tile_size_rcp', srcPixelSize);
    renderer.updateUniformValue('u_data_tile_size_usable', [sizeS, sizeS]);
    renderer.updateUniformValue('u_data_tile_missing', false);
    renderer.updateUniformValue('u_background_color', [background, background, background]);
    renderer.updateUniformValue(
      'u_log_offset',
      typeof logOffset === 'number' && logOffset > 0 ? -logOffset : -0.001,
    );
    // A sampled byte arrives divided by 255, hence the factor: byte 100 with a step of 0.1 and a
    // minimum of -5 gives 5. When the blue channel is used, its scale takes the place of red's and
    // the second pair is empty.
    renderer.updateUniformValue(
      'u_header_data_rescale',
      this.usesBlueChannel
        ? [255 * decoderBstep, decoderBmin, 0, 0]
        : [255 * decoderRstep, decoderRmin, 255 * decoderGstep, decoderGmin + greenOffset],
    );
    renderer.updateUniformValue('u_tex_gradient_main', gradient?.texture ?? null);
    renderer.updateUniformValue('u_gradient_scale_offset', gradient ? [gradient.mul, gradient.add] : [1, 0]);
    renderer.updateUniformValue('u_passthrough_scale_offset', this.passthrough);
    renderer.updateUniformValue('uColors', this.classColors);
  }
}
