/*
 * Turns hot strikes into squares on the screen, for flashes and for rings of thunder.
 * `findFlashesInView` picks those that may be seen and repeats them per copy of the world. Its
 * result goes into `render`, which works out size and strength from `flashTime` and draws the
 * lights together, then the rings. No vertices are kept between frames.
 */
import { glUtils, utils } from '@kovraCore';
import type { View } from '../composites/tileGeometry';
import type { Gpu } from '../gpu/Gpu';
import type { ProgramSource, Uniforms } from '../gpu/Program';
import flashFragment from './shaders/flash.frag.glsl?raw';
import flashVertex from './shaders/flash.vert.glsl?raw';
import type { HotStrike } from './HotStrikes';
import waveFragment from './shaders/soundWave.frag.glsl?raw';
import {
  flashDurationMs,
  flashSizeAndAlpha,
  getSoundWave,
  ringLeadMs,
  type StrikeLooks,
} from './strikeLooks';
import { forEachCopy, getWorldPx, widen } from './StrikeMeshes';
import { getExtent } from './strikeScene';

const flashProgram = { name: 'live-strikes-pass', vertex: flashVertex, fragment: flashFragment };
const waveProgram = { name: 'sound-wave-pass', vertex: flashVertex, fragment: waveFragment };
const corners = glUtils.MeshFactory.quadMeshTrianglesVtx;
const equatorKm = 40_075;

/**
 * Mercator stretches lengths by 1 / cos(latitude): a world 40,075 px wide has 1 px per km at the
 * equator and 2 at 60 degrees.
 */
const getPxPerKm = (view: View, y: number) => getWorldPx(view) / equatorKm / Math.cos(utils.unitYToLatRad(y));

/** A strike in one copy of the world. */
interface Flash {
  x: number;
  y: number;
  flashTime: number;
}

/** The strikes whose flash or ring may reach into the view, once for each copy of the world. */
export function findFlashesInView(strikes: readonly HotStrike[], view: View, looks: StrikeLooks) {
  // One scale, from the middle of the view, serves for the search; `render` takes that of each
  // strike's own latitude.
  const ringPx = getSoundWave(flashDurationMs).radiusKm * getPxPerKm(view, (view.top + view.bottom) / 2);
  // With a flash of 100 px and a ring of 60 px in a world 6000 px wide, the area is widened by 60
  // / 6000 = 0.01.
  const area = widen(view, Math.max(looks.flashSize / 2, ringPx) / getWorldPx(view));
  const found: Flash[] = [];
  for (const { mercatorX, mercatorY: y, flashTime } of strikes) {
    // A ring may show up to `ringLeadMs` before its flash, so some strikes that still wait count,
    // too.
    if (flashTime < -ringLeadMs || flashTime >= flashDurationMs) continue;
    forEachCopy(area, mercatorX, y, (x) => found.push({ x, y, flashTime }));
  }
  return found;
}

/** Draws the flash of each new strike, and the ring that its thunder has reached. */
export class LiveStrikesRenderer {
  private readonly reducedMotion = matchMedia('(prefers-reduced-motion: reduce)');

  constructor(private readonly gpu: Gpu) {}

  render(flashes: readonly Flash[], view: View, looks: StrikeLooks): void {
    const isCalm = this.reducedMotion.matches;
    const flashLooks = isCalm ? { ...looks, flashSize: 0 } : looks;
    const [lights, rings]: [number[], number[]] = [[], []];
    const addSquare = (vertices: number[], ...flash: [x: number, y: number, size: number, alpha: number]) => {
      // Six numbers per vertex, in the order that `a_flash` and `a_corner` have in the mesh.
      for (let i = 0; i < corners.length; i += 2) vertices.push(...flash, corners[i]!, corners[i + 1]!);
    };
    for (const { x, y, flashTime } of flashes) {
      // Clip coordinates, with y upwards: in a view from 0.4 to 0.6 an x of 0.45 becomes -0.5.
      const middle = [
        (2 * (x - view.left)) / (view.right - view.left) - 1,
        1 - (2 * (y - view.top)) / (view.bottom - view.top),
      ] as const;
      if (flashTime >= 0) {
        // Two random numbers keep it between 0.6 and 1 and mostly near 0.8, which is the steady
        // value for reduced motion.
        const flicker = isCalm ? 0.8 : 0.6 + 0.2 * (Math.random() + Math.random());
        const { size, alpha } = flashSizeAndAlpha(flashTime, flashLooks, flicker);
        addSquare(lights, ...middle, size, alpha);
      }
      const { radiusKm, strength } = getSoundWave(flashTime);
      const radiusPx = radiusKm * getPxPerKm(view, y);
      if (radiusPx >= looks.ringThickness)
        addSquare(rings, ...middle, 2 * radiusPx, looks.ringAlpha * strength);
    }
    this.gpu.setTarget(null, 'screen');
    const u_extent = getExtent(view, 1);
    this.draw(flashProgram, lights, { u_extent });
    this.draw(waveProgram, rings, { u_extent, u_thickness: looks.ringThickness });
  }

  private draw(program: ProgramSource, vertices: number[], uniforms: Uniforms): void {
    if (!vertices.length) return;
    const { gpu } = this;
    const mesh = gpu.createMesh({ a_flash: 4, a_corner: 2 }, new Float32Array(vertices));
    gpu.draw(program, uniforms, mesh);
    // The buffer serves for a single draw; if kept, buffers would pile up frame by frame.
    gpu.gl.deleteBuffer(mesh.buffer);
  }
}
