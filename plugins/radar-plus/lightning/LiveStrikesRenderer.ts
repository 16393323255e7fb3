import { glUtils, utils } from '@kovraCore';
import type { View } from '../composites/tileGeometry';
import type { Gpu } from '../gpu/Gpu';
import type { Mesh } from '../gpu/Program';
import flashFragment from './shaders/flash.frag.glsl?raw';
import flashVertex from './shaders/flash.vert.glsl?raw';
import type { HotStrike } from './HotStrikes';
import waveFragment from './shaders/soundWave.frag.glsl?raw';
import waveVertex from './shaders/soundWave.vert.glsl?raw';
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
const waveProgram = { name: 'sound-wave-pass', vertex: waveVertex, fragment: waveFragment };
const soundWaveSegments = 120;
const equatorKm = 40_075;

const getPxPerKm = (view: View, y: number) => getWorldPx(view) / equatorKm / Math.cos(utils.unitYToLatRad(y));

/** A strike in one copy of the world. */
interface Flash {
  x: number;
  y: number;
  flashTime: number;
}

/** The strikes whose flash or ring may reach into the view, once for each copy of the world. */
export function findFlashesInView(strikes: readonly HotStrike[], view: View, looks: StrikeLooks) {
  const ringPx = getSoundWave(flashDurationMs).radiusKm * getPxPerKm(view, (view.top + view.bottom) / 2);
  const area = widen(view, Math.max(looks.flashSize / 2, ringPx) / getWorldPx(view));
  const found: Flash[] = [];
  for (const { mercatorX, mercatorY: y, flashTime } of strikes) {
    if (flashTime < -ringLeadMs || flashTime >= flashDurationMs) continue;
    forEachCopy(area, mercatorX, y, (x) => found.push({ x, y, flashTime }));
  }
  return found;
}

/** Draws the flash of each new strike, and the ring that its thunder has reached. */
export class LiveStrikesRenderer {
  private readonly ring: Mesh;
  private readonly reducedMotion = matchMedia('(prefers-reduced-motion: reduce)');

  constructor(private readonly gpu: Gpu) {
    const vertices = glUtils.MeshFactory.ringMeshTriangleStrip(soundWaveSegments);
    this.ring = { ...gpu.createMesh({ a_pos: 4 }, vertices), isStrip: true };
  }

  render(flashes: readonly Flash[], view: View, looks: StrikeLooks): void {
    const { gpu } = this;
    const isCalm = this.reducedMotion.matches;
    const flashLooks = isCalm ? { ...looks, flashSize: 0 } : looks;
    gpu.setTarget(null, 'screen');
    for (const { x, y, flashTime } of flashes) {
      const middle = [
        (2 * (x - view.left)) / (view.right - view.left) - 1,
        1 - (2 * (y - view.top)) / (view.bottom - view.top),
      ];
      if (flashTime >= 0) {
        const flicker = isCalm ? 0.8 : 0.6 + 0.2 * (Math.random() + Math.random());
        const { size, alpha } = flashSizeAndAlpha(flashTime, flashLooks, flicker);
        gpu.draw(flashProgram, { u_strikeTransform: [...getExtent(view, size), ...middle], u_alpha: alpha });
      }
      const { radiusKm, strength } = getSoundWave(flashTime);
      const radiusPx = radiusKm * getPxPerKm(view, y);
      if (radiusPx < looks.ringThickness) continue;
      const uniforms = {
        u_strikeTransform: [...getExtent(view, 2 * radiusPx), ...middle],
        u_thickness: getExtent(view, 2 * looks.ringThickness),
        u_alpha: looks.ringAlpha * strength,
      };
      gpu.draw(waveProgram, uniforms, this.ring);
    }
  }

  destroy(): void {
    this.gpu.gl.deleteBuffer(this.ring.buffer);
  }
}
