import type { FullRenderingParams, TileLayerUtils, glUtils } from '@kovraCore';
import type { ParticleSettings } from './ParticleSettings';
import { drawScreen, type Programs } from './programs';
import type { Placement, View } from './views';

type DataTileHeader = TileLayerUtils.DataTileHeader;

export interface VectorTile {
  /** Columns go on beyond the antimeridian. */
  x: number;
  y: number;
  header: DataTileHeader;
  tex: WebGLTexture;
}

export interface VectorData {
  tiles: VectorTile[];
  /** The zoom of the tiles. */
  zoom: number;
  /** Grid points along a tile that are worth keeping. */
  resolution: number;
  params: FullRenderingParams;
  settings: ParticleSettings;
}

const gridCells = 256;

/** The motion on the screen around the view, made of data tiles: one texel for each grid point. */
export class VectorField {
  texture: WebGLTexture | null = null;
  private area: View = { left: 0, top: 0, width: 1, height: 1 };
  /** Half a texel, in parts of the texture. */
  private margin = [0, 0];

  constructor(
    private readonly glObj: glUtils.GlObj,
    private readonly programs: Programs,
  ) {}

  build({ tiles, zoom, resolution, params, settings }: VectorData): void {
    const gl = this.glObj.get()!;
    this.destroy();
    if (!tiles.length) return;
    const columns = tiles.map(({ x }) => x);
    const rows = tiles.map(({ y }) => y);
    const [left, top] = [Math.min(...columns), Math.min(...rows)];
    const width = Math.max(...columns) - left + 1;
    const height = Math.max(...rows) - top + 1;
    const maxTexels = gl.getParameter(gl.MAX_TEXTURE_SIZE) as number;
    let texels = Math.min(resolution, gridCells);
    while (texels * Math.max(width, height) > maxTexels) texels /= 2;

    const size = [width * texels, height * texels] as const;
    const worldSize = 2 ** zoom;
    this.area = {
      left: left / worldSize,
      top: top / worldSize,
      width: width / worldSize,
      height: height / worldSize,
    };
    this.margin = [0.5 / size[0], 0.5 / size[1]];
    this.texture = this.glObj.createTexture2D(gl.LINEAR, gl.LINEAR, gl.CLAMP_TO_EDGE, null, ...size);

    const framebuffer = gl.createFramebuffer();
    this.glObj.bindFramebuffer(framebuffer, this.texture);
    gl.viewport(0, 0, ...size);
    gl.clearColor(0, 0, 0, 0);
    gl.clear(gl.COLOR_BUFFER_BIT);
    gl.disable(gl.BLEND);
    const program = params.JPGtransparency ? this.programs.vectorsWithBlueGaps : this.programs.vectors;
    gl.useProgram(program.program);
    const { glSpeedCurvePowParam, glMinSpeedParam, glMaxSpeedParam } = settings.options;
    const scale = settings.level2reduce[params.level] / glMaxSpeedParam;
    gl.uniform3f(program.uSpeed!, scale, glSpeedCurvePowParam, scale * glMinSpeedParam);
    // From the middle of a texel to that of its grid point.
    const gridSize = gridCells + 1;
    gl.uniform2f(program.uGrid!, gridCells / gridSize, (0.5 - gridCells / texels / 2) / gridSize);
    for (const { x, y, header, tex } of tiles) {
      const { decoderRmin, decoderRstep, decoderGmin, decoderGstep } = header;
      gl.uniform4f(program.uDecoder!, 255 * decoderRstep, decoderRmin, 255 * decoderGstep, decoderGmin);
      this.glObj.bindTexture2D(tex, 0, program.sData);
      this.glObj.setBindedTexture2DParams(gl.NEAREST, gl.NEAREST, gl.CLAMP_TO_EDGE);
      gl.viewport((x - left) * texels, (y - top) * texels, texels, texels);
      drawScreen(this.glObj, program);
    }
    gl.bindFramebuffer(gl.FRAMEBUFFER, null);
    gl.deleteFramebuffer(framebuffer);
  }

  /** Where a place in a view, counted from its lower left corner, is found in the texture. */
  getPlacement(view: View): Placement {
    const { area, margin } = this;
    const shift = Math.round(area.left + area.width / 2 - (view.left + view.width / 2));
    return [
      (view.left + shift - area.left) / area.width + margin[0]!,
      (view.top + view.height - area.top) / area.height + margin[1]!,
      view.width / area.width,
      -view.height / area.height,
    ];
  }

  destroy(): void {
    if (this.texture) this.glObj.deleteTexture2D(this.texture);
    this.texture = null;
  }
}
