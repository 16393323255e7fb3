import { vec3 } from 'gl-matrix';
import { Framebuffer } from '../engine/Framebuffer';
import type { GlobeMesh } from '../engine/GlobeMesh';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import type { LatLonLines } from './lineMeshes';
import fs from './line.frag.glsl?raw';
import vs from './line.vert.glsl?raw';

const shLine = { name: 'shLine', vs, fs };
/** Layout pixels that a line may reach beyond its points. */
const margin = 8;

/** Draws lines that one can see through, equally so where their segments overlap. */
export class TransparentLineRenderer {
  private readonly minMax: EXT_blend_minmax | null;
  private framebuffer: Framebuffer | undefined;

  constructor(private readonly renderer: GlobeRenderer) {
    this.minMax = renderer.gl.getExtension('EXT_blend_minmax');
  }

  /** They are gathered off the screen, where the strongest fragment of each pixel wins. */
  drawLines(lines: LatLonLines, alpha: number): void {
    const { renderer, minMax } = this;
    const { gl } = renderer;
    const area = this.findArea(lines);
    if (!area) return;
    // Darker joints are better than no lines.
    if (!minMax) return this.drawMesh(lines.mesh, alpha);

    const framebuffer = (this.framebuffer ??= new Framebuffer(renderer));
    gl.enable(gl.SCISSOR_TEST);
    gl.scissor(...area);
    gl.blendEquation(minMax.MAX_EXT);
    try {
      framebuffer.paint(...renderer.size, () => this.drawMesh(lines.mesh, 1));
      gl.blendEquation(gl.FUNC_ADD);
      renderer.drawRect(framebuffer.texture, [-1, -1, 1, 1], 'premultiplied', alpha);
    } finally {
      gl.blendEquation(gl.FUNC_ADD);
      gl.disable(gl.SCISSOR_TEST);
    }
  }

  /** `scale` is that of their lengths on the screen. */
  drawAnchorLines(mesh: GlobeMesh, scale: number, alpha: number): void {
    this.drawMesh(mesh, alpha, scale);
  }

  release(): void {
    this.framebuffer?.release();
  }

  private drawMesh(mesh: GlobeMesh, alpha: number, anchorScale?: number): void {
    const { renderer } = this;
    const { pxRatio, globeSize } = renderer.control;
    const program = renderer.use(shLine, 'premultiplied', anchorScale === undefined ? [] : ['ANCHOR'])?.set({
      uCanvasSize: renderer.size,
      uPxRatio: pxRatio,
      uAlpha: alpha,
      uScale: anchorScale ?? 1,
      uLengthMult: globeSize / 3,
    });
    if (program) mesh.render(program);
  }

  /** Left, bottom, width and height of the device pixels that the lines may touch; none when they are out of sight. */
  private findArea({ points }: LatLonLines): [number, number, number, number] | null {
    const { control } = this.renderer;
    if (!points.some((point) => vec3.dot(point, this.renderer.camera.dirToCam) > 0)) return null;
    const places = points.map((point) => control.globeCoordsToScreen(point));
    const getRange = (values: number[]) =>
      [Math.min(...values) - margin, Math.max(...values) + margin].map((edge) =>
        Math.round(edge * control.pxRatio),
      );
    const [left, right] = getRange(places.map(([x]) => x)) as [number, number];
    const [bottom, top] = getRange(places.map(([, y]) => control.height - y)) as [number, number];
    return [left, bottom, right - left, top - bottom];
  }
}
