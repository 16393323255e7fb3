import { store } from '@kovraCore';
import type { GlobeRenderer } from './GlobeRenderer';
import { RenderQuality } from './RenderQuality';
import { getPromoControls } from './switches';

/** After a pause, fades go on where they were. */
const longestStepMs = 200;

export interface FrameSteps {
  /** Moves the view and loads what it needs; asks for a frame if that changes the picture. */
  update(): void;
  draw(): void;
}

/** Draws the frames that are asked for. A globe that stands still costs the GPU nothing. */
export class GlobeFrameLoop {
  private request = 0;
  private waitedFrames = Infinity;
  /** How many want frames in quick succession: the globe itself, until someone takes that back. */
  private renderModeFast = 1;

  constructor(
    private readonly renderer: GlobeRenderer,
    private readonly steps: FrameSteps,
  ) {}

  run(): void {
    this.request = requestAnimationFrame((ts) => {
      // First, so that a frame that fails does not end the loop.
      this.run();
      this.step(ts);
    });
  }

  /** Each call with `false` takes one with `true` back. While none is left, frames are further apart. */
  setRenderModeFast(isFast = true): void {
    this.renderModeFast = Math.max(0, this.renderModeFast + (isFast ? 1 : -1));
  }

  release(): void {
    cancelAnimationFrame(this.request);
  }

  private step(ts: number): void {
    const { renderer, steps } = this;
    if (!store.get('visibility') || renderer.gl.isContextLost()) return;
    // Behind another window the globe still shows what changes, but nothing moves for show.
    const hasFocus = document.hasFocus();
    const spacing = this.renderModeFast ? RenderQuality.psRenderLoopFast : RenderQuality.psRenderLoopNormal;
    const turn = hasFocus ? getPromoControls().globeRotationSpeed : 0;
    if (turn > 0) renderer.control.updateRotAndTilt(turn, 0);
    else if (++this.waitedFrames < spacing) return;
    this.waitedFrames = 0;

    renderer.dts = Math.min(Math.max(ts - renderer.ts, 0), longestStepMs);
    renderer.ts = ts;
    steps.update();
    if (!renderer.isOutdated && !(renderer.isAnimating && hasFocus)) return;
    renderer.isOutdated = renderer.isAnimating = false;
    steps.draw();
  }
}
