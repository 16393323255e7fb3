import { trans } from '@kovraCore';
import type { Texture2D } from '../../shared/map/gl-lib/index';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import type { ShaderProgram } from '../engine/ShaderRegistry';
import { type Surface, vertexShaders } from '../scene/drawMaps';
import fs from './dangers.frag.glsl?raw';

/** Texels of the words, and for a layout pixel. */
const [width, height, scale] = [512, 256, 2];
const bands = 4;
const noDataBand = 2;
const emptyBand = 3;
const bandHeight = height / bands;
const leastGap = 16;
/** Layout pixels after which the symbols repeat. */
const symbolSize = 16;

/** Each word in two rows that are shifted like bricks. */
function drawWords(words: readonly string[]): HTMLCanvasElement {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d')!;
  context.font = `bold ${11 * scale}px sans-serif`;
  context.fillStyle = '#fff';
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  for (const [band, word] of words.entries()) {
    const repetitions = Math.max(1, Math.floor(width / (context.measureText(word).width + leastGap * scale)));
    const step = width / repetitions;
    for (let index = 0; index <= repetitions; index++) {
      context.fillText(word, (index + 0.5) * step, (band + 0.25) * bandHeight, width);
      context.fillText(word, index * step, (band + 0.75) * bandHeight, width);
    }
  }
  return canvas;
}

/** Lays areas of danger over the colours of a picture, as the flat map does. */
export class DangerPainter {
  private symbols: Texture2D | undefined;
  private words: Texture2D | undefined;

  constructor(private readonly renderer: GlobeRenderer) {}

  /**
   * Takes the cells of thunderstorms, turbulence and icing, which cover the same area. Until they are whole nobody can say
   * that there are no data of what they lack.
   */
  use(cells: readonly Texture2D[], areWhole: boolean, surface: Surface, alpha: number): ShaderProgram | null {
    const { renderer } = this;
    for (const texture of cells) texture.setPars({ filter: 'NN' });
    const [sThunder, sTurbulence, sIcing] = cells as [Texture2D, Texture2D, Texture2D];
    const { pxRatio } = renderer.control;
    const sources = { name: 'shDangers', vs: vertexShaders[surface], fs };
    const uniforms = {
      sThunder,
      sTurbulence,
      sIcing,
      sSymbols: this.getSymbols(),
      sWords: this.getWords(),
      uUnknownBand: areWhole ? noDataBand : emptyBand,
      uSize: [sThunder.width, sThunder.height],
      uSymbolScale: 1 / (symbolSize * pxRatio),
      uWordScale: [scale / (width * pxRatio), scale / (bandHeight * pxRatio)],
      uAlpha: alpha,
    };
    return renderer.use(sources, 'premultiplied', [surface.toUpperCase()])?.set(uniforms) ?? null;
  }

  release(): void {
    this.symbols?.release();
    this.words?.release();
  }

  /** Clear until their picture has come. */
  private getSymbols(): Texture2D {
    if (!this.symbols) {
      const pars = { filter: 'LLN', wrap: 'RR' } as const;
      this.symbols = this.renderer.texMan.textureFromUrl('/img/textures/ptype2_v2.png', pars);
      this.symbols.setPixels({ levels: [new Uint8Array(4)], sx: 1, sy: 1, channels: 4 });
    }
    return this.symbols;
  }

  private getWords(): Texture2D {
    this.words ??= this.renderer.texMan.textureFromPixels(
      {
        levels: [drawWords(['TURB', 'ICING', trans.t.AVAL_NO_DATA])],
        sx: width,
        sy: height,
        channels: 4,
      },
      { filter: 'LL', wrap: 'RE' },
    );
    return this.words;
  }
}
