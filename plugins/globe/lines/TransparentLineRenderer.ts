import { vec3 } from 'gl-matrix';
import { Framebuffer } from '../engine/Framebuffer';
import type { GlobeRenderer } from '../engine/GlobeRenderer';
import type { LatLonLine, LineStyle } from './LatLonLine';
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
  drawLines(lines: readonly LatLonLine[], alpha: number): void {
    const { renderer, minMax } = this;
    const { gl } = renderer;
    const area = this.findArea(lines);
    if (!area) return;
    // Darker joints are better than no lines.
    if (!minMax) return lines.forEach((line) => this.drawLine(line, alpha));

    const framebuffer = (this.framebuffer ??= new Framebuffer(renderer));
    gl.enable(gl.SCISSOR_TEST);
    gl.scissor(...area);
    gl.blendEquation(minMax.MAX_EXT);
    try {
      framebuffer.paint(...renderer.size, () => lines.forEach((line) => this.drawLine(line, 1)));
      gl.blendEquation(gl.FUNC_ADD);
      renderer.drawRect(framebuffer.texture, [-1, -1, 1, 1], 'premultiplied', alpha);
    } finally {
      gl.blendEquation(gl.FUNC_ADD);
      gl.disable(gl.SCISSOR_TEST);
    }
  }

  /** A straight line on the screen from a point of the globe; `offset` is in layout pixels, y downwards. */
  drawAnchorLine(anchor: vec3, [x, y]: readonly [number, number], style: LineStyle, alpha: number): void {
    const { renderer } = this;
    const { pxRatio } = renderer.control;
    const program = this.use(style, alpha, ['ANCHOR']);
    if (program)
      renderer.unitSquare.render(program.set({ uAnchor: anchor, uOffset: [x * pxRatio, -y * pxRatio] }));
  }

  release(): void {
    this.framebuffer?.release();
  }

  private use({ color, width, dash }: LineStyle, alpha: number, defines: string[]) {
    const { renderer } = this;
    return renderer.use(shLine, 'premultiplied', dash ? [...defines, 'DASH'] : defines)?.set({
      uCanvasSize: renderer.size,
      uWidth: width * renderer.control.pxRatio,
      uLineCol: [...color.slice(0, 3), color[3]! * alpha],
      uLengthMult: renderer.control.globeSize / 3,
      uDash: dash ?? [0, 0],
    });
  }

  private drawLine({ mesh, style }: LatLonLine, alpha: number): void {
    const program = this.use(style, alpha, []);
    if (program) mesh.render(program);
  }

  /** Left, bottom, width and height of the device pixels that the lines may touch; none when they are out of sight. */
  private findArea(lines: readonly LatLonLine[]): [number, number, number, number] | null {
    const { control } = this.renderer;
    const points = lines.flatMap(({ points }) => points);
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
