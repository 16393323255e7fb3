/*
 * Prepares the shader that turns decoded weather cells into colours. For a layer and a surface it
 * chooses the defines, the filter and the uniforms, and hands back the program for the caller to
 * render a mesh with. Gradients and patterns become textures when first needed and are then kept
 * by key. Dropping the gradients makes the next use build them again from the current colours.
 */
import { type Color, colors } from '@kovraCore';
import type { ColorGradDef, Texture2D, TexturePars, TileKind } from '../../shared/map/gl-lib/index';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import type { ShaderProgram, Uniforms } from '../engine/ShaderRegistry';
import { type Surface, vertexShaders } from '../scene/drawMaps';
import { rainCloudsGradDef } from './colorGradDefs';
import fs from './colorMap.frag.glsl?raw';
import { createGradientTable } from './createGradientTable';
import { DangerPainter } from './DangerPainter';
import type { GlobeLayer } from './GlobeLayer';

/** Decoded cells of a layer. */
export interface CellTexture {
  texture: Texture2D;
  /**
   * Whether some cells are missing. Blending would mix the bytes that mark them with real values.
   */
  hasGaps: boolean;
}

/** These kinds have more to show than a colour. */
const defineOfKind: Partial<Record<TileKind, string>> = {
  rain: 'RAIN',
  ccl: 'CCL',
  clouds: 'CLOUDS',
  ptype: 'PTYPE',
};
/** Layout pixels after which a pattern repeats. */
const patternSize = 16;

/** Whether the GPU may blend neighbouring cells: not where their bytes stand for classes, or for missing data. */
export const isBlendable = ({ kind }: GlobeLayer, hasGaps: boolean): boolean =>
  !hasGaps && !defineOfKind[kind];

/** Colours decoded cells, with the gradients and patterns that takes. */
export class ColorMapPainter {
  readonly dangers: DangerPainter;
  /**
   * By the identifier of the layer, and one more for rain clouds.
   */
  private readonly gradients = new Map<string, Texture2D>();
  private readonly patterns = new Map<string, Texture2D>();

  constructor(private readonly renderer: GlobeRenderer) {
    this.dangers = new DangerPainter(renderer);
  }

  /** The program, ready for a mesh of that surface. */
  use(
    layer: GlobeLayer,
    { texture, hasGaps }: CellTexture,
    surface: Surface,
    alpha: number,
  ): ShaderProgram | null {
    const { renderer } = this;
    // Nobody sees the fine curves of a globe that moves, and they take sixteen reads for a pixel.
    const isSmooth = renderer.isMoving && isBlendable(layer, hasGaps);
    // SMOOTH and BCB exclude each other. A moving globe whose cells can't be blended gets neither.
    const defines = [
      surface.toUpperCase(),
      defineOfKind[layer.kind],
      isSmooth && 'SMOOTH',
      !renderer.isMoving && 'BCB',
    ];
    // Set on every use, because the same texture is blended by the GPU while the globe moves and
    // read cell by cell once it rests.
    texture.setPars({ filter: isSmooth ? 'LL' : 'NN' });
    const uniforms: Uniforms = {
      ...this.getPatternUniforms(layer),
      sGrad: this.getGradient(layer.layer.ident, layer.color, layer.gradDef),
      sSrc: texture,
      uSize: [texture.width, texture.height],
      uAlpha: alpha,
    };
    const sources = { name: 'shColorMap', vs: vertexShaders[surface], fs };
    const given = defines.filter((define) => typeof define === 'string');
    // An opaque layer needs no blending. On null there is no program to draw with, and the caller
    // has to skip the mesh.
    return renderer.use(sources, alpha < 1 ? 'normal' : 'off', given)?.set(uniforms) ?? null;
  }

  /** The user has changed a colour scale. */
  markForReload(): void {
    // Released before the map forgets them, as nothing else here could reach them afterwards.
    for (const gradient of this.gradients.values()) gradient.release();
    this.gradients.clear();
    this.renderer.requestFrame();
  }

  release(): void {
    // This frees the gradients. The map of patterns keeps its released textures, so the painter
    // must not be used again.
    this.markForReload();
    for (const pattern of this.patterns.values()) pattern.release();
    this.dangers.release();
  }

  private getGradient(key: string, color: Color, gradDef: ColorGradDef): Texture2D {
    // Only the key is compared: a new colour or definition under a known key has no effect until
    // markForReload.
    let gradient = this.gradients.get(key);
    if (!gradient) {
      const pixels = { levels: [createGradientTable(color, gradDef)], sx: 256, sy: 1, channels: 4 };
      // A qualitative scale has separate classes, and a blend of two neighbouring colours would
      // stand for neither.
      gradient = this.renderer.texMan.textureFromPixels(pixels, { filter: color.qualitative ? 'NN' : 'LL' });
      this.gradients.set(key, gradient);
    }
    return gradient;
  }

  /** Empty until its picture has come. */
  private getPattern(name: string, filter: TexturePars['filter']): Texture2D {
    let pattern = this.patterns.get(name);
    if (!pattern) {
      pattern = this.renderer.texMan.textureFromUrl(`/img/textures/${name}_v2.png`, { filter, wrap: 'RR' });
      // One clear texel gives the shader something to read while the picture loads.
      pattern.setPixels({ levels: [new Uint8Array(4)], sx: 1, sy: 1, channels: 4 });
      this.patterns.set(name, pattern);
    }
    return pattern;
  }

  private getPatternUniforms({ kind, color }: GlobeLayer): Uniforms {
    const { pxRatio } = this.renderer.control;
    // With a pixel ratio of 2 this is 1/32: the pattern repeats after 32 device pixels, which are
    // 16 layout pixels.
    const uPatternScale = 1 / (patternSize * pxRatio);
    switch (kind) {
      case 'rain':
        return {
          uPatternScale,
          sPatt1: this.getPattern('ptype1', 'LLN'),
          sPatt2: this.getPattern('ptype2', 'LLN'),
        };
      case 'ccl':
        return { uPatternScale, sPatt1: this.getPattern('ccl32', 'NLL') };
      case 'clouds':
        // The ratio is rounded to a whole number, at least 1, so the pattern repeats after a
        // multiple of 16 device pixels: a ratio of 1.5 gives 32, not 24.
        return {
          uPatternScale: 1 / (patternSize * Math.max(1, Math.round(pxRatio))),
          sPatt1: this.getPattern('crain', 'NN'),
          sGrad2: this.getGradient('rainClouds', colors.rainClouds, rainCloudsGradDef),
        };
      case 'ptype': {
        // Drops alpha and brings the bytes to the range 0…1 that the shader works in. These
        // colours are read anew on each use, not kept like the gradients.
        const getColor = (code: number) =>
          color
            .RGBA(code)
            .slice(0, 3)
            .map((byte) => byte / 255);
        return { uCol0: getColor(1), uCol1: getColor(5), uCol2: getColor(6) };
      }
      default:
        return {};
    }
  }
}
