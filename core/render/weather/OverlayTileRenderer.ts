/*
 * Draws the tiles of the weather layer with a shader built for one overlay variant, and lays a
 * pattern of symbols or hatching over them for all variants but DEFAULT. In each call of
 * renderTiles, bindPattern first sets what the tiles have in common, then drawTiles gets bindTile
 * as the step that prepares a tile. The samplers find their textures through the unit numbers in
 * textureUnits, so both bind methods have to keep to these. A single blank texture fills the units
 * that have nothing to show.
 */
import type { EngineMap } from '@tessera';
import type { CustomRenderMethodInput } from 'maplibre-gl';
import type { Gl, Size } from '../gl/Gl';
import { GlTexture } from '../gl/GlTexture';
import type { PatternTextures } from './patternTextures';
import { PatternTranslator } from './PatternTranslator';
import { includeDataTile } from '../gl/ShaderStorage';
import overlayTileFragmentSource from '../shaders/overlayTile.frag.glsl?raw';
import {
  projectionUniforms,
  type ShaderVariant,
  ShaderVariantCache,
  tileVertexSource,
} from '../gl/ShaderVariantCache';
import type { SwitchableTileCache } from './SwitchableTileCache';
import { drawTiles } from './tileDrawing';
import type { DisplayTile } from './tileHelpers';
import type { GradientObject } from './TileLayerUtils';

export type OverlayVariant = 'DEFAULT' | 'RAIN' | 'CLOUDS' | 'CCL';

/**
 * The keys are the names of the sampler uniforms, the values the units they read. bindTile uses
 * units 0 and 1 directly, so a renumbering has to change it too.
 */
const textureUnits = {
  u_tex_preprocessed_tile: 0,
  u_tex_main_data: 1,
  u_tex_pattern_primary: 2,
  u_tex_pattern_secondary: 3,
  u_tex_gradient_secondary: 4,
};

interface Pattern {
  primary?: GlTexture;
  secondary?: GlTexture;
  gradient?: GradientObject | null;
  /** Size of a cell in texels. */
  size: Size;
}

function getPattern(
  variant: OverlayVariant,
  textures: PatternTextures,
  gradient: GradientObject | null,
): Pattern | null {
  // Not zero, since bindPattern divides by the cell size.
  const noSize = { x: 1, y: 1 };
  switch (variant) {
    case 'RAIN': {
      const { texturePType1: primary, texturePType2: secondary } = textures;
      // Either texture may be absent; the size then comes from the other, or is 1 by 1 without
      // both.
      return { primary, secondary, size: (primary ?? secondary)?.dimensions ?? noSize };
    }
    case 'CLOUDS': {
      const primary = textures.textureCloudsRain;
      const { x, y } = primary.dimensions ?? noSize;
      // A cell spans twice the texture each way, so 8 by 8 texels give 16 by 16. The doubling also
      // keeps the size even, which getCellSize relies on.
      return { primary, gradient, size: { x: 2 * x, y: 2 * y } };
    }
    case 'CCL':
      return { primary: textures.textureCCL, size: textures.textureCCL?.dimensions ?? noSize };
    case 'DEFAULT':
      return null;
  }
}

/** The size of a pattern's cell in pixels of the canvas. */
export function getCellSize(variant: OverlayVariant, { x, y }: Size, devicePixelRatio: number): Size {
  // Two texels cover one pixel at a ratio of 1: a cell of 64 texels takes 32 pixels, and 64 at a
  // ratio of 2. Ratios below 1 count as 1.
  const scale = Math.max(devicePixelRatio, 1) * 0.5;
  if (variant !== 'CLOUDS') return { x: x * scale, y: y * scale };
  // Whole pixels, or the dithering would shimmer.
  const toEven = (texels: number) => Math.max(2 * Math.round((texels * scale) / 2), texels);
  // Rounds to an even number, but never below the texel count. At a ratio of 2.5, 10 texels scale
  // to 12.5 and become 12; at a ratio of 1 they scale to 5, round to 6 and are raised to 10.
  return { x: toEven(x), y: toEven(y) };
}

/** Draws the coloured tiles of the weather layer, with symbols or hatchings for some overlays. */
export class OverlayTileRenderer {
  /**
   * Shared by all instances, which is why destroy leaves it alone. The define passed in
   * renderTiles tells the variants apart.
   */
  private static readonly shaders = new ShaderVariantCache(
    tileVertexSource,
    includeDataTile(overlayTileFragmentSource),
    [
      ...projectionUniforms,
      ...Object.keys(textureUnits),
      'u_tile_valid',
      'u_header_data_rescale',
      'u_data_tile_scale_offset',
      'u_data_tile_size_usable',
      'u_data_tile_size_rcp',
      'u_gradient_scale_offset',
      'u_pattern_scale_offset',
      'u_pattern_opacity',
    ],
  );
  private readonly emptyPlaceholderTexture: GlTexture;
  private readonly patternTranslator = new PatternTranslator();

  constructor(
    gl: Gl,
    private readonly variant: OverlayVariant,
  ) {
    this.emptyPlaceholderTexture = new GlTexture(gl);
    // One texel of zeros. Binding it keeps a unit from still holding the texture of an earlier
    // draw.
    this.emptyPlaceholderTexture.updateContent(gl, [new Uint8Array(4), { x: 1, y: 1 }]);
    // Registers zoom listeners on the map, so an instance that is dropped without destroy would
    // stay referenced by them.
    this.patternTranslator.init();
  }

  renderTiles(
    gl: Gl,
    renderArguments: CustomRenderMethodInput,
    engineMap: EngineMap,
    switchableCache: SwitchableTileCache<DisplayTile>,
    cloudsGradient: GradientObject | null,
    patternTextures: PatternTextures | null,
  ): void {
    // TileLayerCustomLayer falls back to DEFAULT while there are no textures, so this only catches
    // a wrong caller.
    if (this.variant !== 'DEFAULT' && !patternTextures) {
      throw new Error('Non-default tile renderer may not be used without pattern textures.');
    }
    const shader = OverlayTileRenderer.shaders.getShader(gl, {
      projectionVariantData: renderArguments.shaderData,
      customDefines: `#define ${this.variant}\n`,
    });
    if (!shader) return;

    gl.useProgram(shader.program);
    // Uniforms belong to the program in use, so this has to follow useProgram.
    for (const [name, unit] of Object.entries(textureUnits))
      gl.uniform1i(shader.uniformLocations[name]!, unit);
    // Stays null for DEFAULT even if textures are passed, and bindTile then leaves out the data
    // texture.
    const pattern = patternTextures && getPattern(this.variant, patternTextures, cloudsGradient);
    if (pattern) this.bindPattern(gl, shader, pattern);

    // Coordinates without a tile drop out here. The list is empty once the picture may no longer
    // stand in for the one asked for.
    const tiles = switchableCache
      .getRenderableCoords()
      .reverse()
      .flatMap((coords) => {
        const tile = switchableCache.getTile(coords);
        return tile ? [{ coords, tile }] : [];
      });
    drawTiles({
      gl,
      engineMap,
      shader,
      tiles,
      renderArguments,
      prepare: (tile) => this.bindTile(gl, shader, tile, Boolean(pattern)),
    });
  }

  destroy(gl: Gl): void {
    this.emptyPlaceholderTexture.destroy(gl);
    this.patternTranslator.destroy();
  }

  private bindPattern(gl: Gl, { uniformLocations }: ShaderVariant, pattern: Pattern): void {
    const cellSize = getCellSize(this.variant, pattern.size, devicePixelRatio);
    const translator = this.patternTranslator;
    // Has to run before translation and opacity are read, or the pattern would lag one frame
    // behind the map.
    translator.update(cellSize);
    const { translation, opacity } = translator;
    // The scale turns canvas pixels into cells. Since the pattern repeats with each cell, only the
    // fraction of the translation counts: 3.25 cells become 0.25, which keeps the number small and
    // precise however far the map pans.
    gl.uniform4f(
      uniformLocations.u_pattern_scale_offset!,
      1 / cellSize.x,
      -1 / cellSize.y,
      translation.x % 1,
      translation.y % 1,
    );
    gl.uniform1f(uniformLocations.u_pattern_opacity!, opacity);
    const { primary, secondary, gradient } = pattern;
    // Without a gradient, a factor of 1 and an offset of 0 leave the value as it is.
    gl.uniform2f(uniformLocations.u_gradient_scale_offset!, gradient?.mul ?? 1, gradient?.add ?? 0);
    const bind = (name: keyof typeof textureUnits, texture?: WebGLTexture) => {
      gl.activeTexture(gl.TEXTURE0 + textureUnits[name]);
      gl.bindTexture(gl.TEXTURE_2D, texture ?? this.emptyPlaceholderTexture.texture);
    };
    bind('u_tex_pattern_primary', primary?.texture);
    bind('u_tex_pattern_secondary', secondary?.texture);
    bind('u_tex_gradient_secondary', gradient?.texture);
    gl.activeTexture(gl.TEXTURE0);
  }

  private bindTile(
    gl: Gl,
    { uniformLocations }: ShaderVariant,
    tile: DisplayTile,
    hasPattern: boolean,
  ): void {
    gl.uniform1f(uniformLocations.u_tile_valid!, tile.valid ? 1 : 0);
    // An invalid tile keeps the data uniforms of the tile before it, so the shader has to go by
    // u_tile_valid.
    if (tile.valid && hasPattern) {
      gl.activeTexture(gl.TEXTURE1);
      gl.bindTexture(gl.TEXTURE_2D, tile.dataTex);
      // Others read the same texture smoothly.
      gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.NEAREST);
      // Filters are stored with the texture, not the unit, so they are set again at each bind.
      gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.NEAREST);
      const { decoderRmin, decoderRstep, decoderGmin, decoderGstep } = tile.dataHeader;
      const bias = this.variant === 'CLOUDS' ? 0 : 0.5;
      // A byte is sampled as 0 to 1, so the factor 255 restores it before the step applies. With a
      // step of 0.1 and a minimum of 2, byte 50 gives 50 * 0.1 + 2 = 7.
      gl.uniform4f(
        uniformLocations.u_header_data_rescale!,
        255 * decoderRstep,
        decoderRmin,
        255 * decoderGstep,
        decoderGmin + bias,
      );
      const { dataTileScaleOffset, sizeS, srcPixelSize } = tile.dataUniforms;
      gl.uniform4f(uniformLocations.u_data_tile_scale_offset!, ...dataTileScaleOffset);
      gl.uniform2f(uniformLocations.u_data_tile_size_usable!, sizeS, sizeS);
      gl.uniform1f(uniformLocations.u_data_tile_size_rcp!, srcPixelSize);
    }
    gl.activeTexture(gl.TEXTURE0);
    gl.bindTexture(gl.TEXTURE_2D, tile.valid ? tile.tex.texture : this.emptyPlaceholderTexture.texture);
  }
}
