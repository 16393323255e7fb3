/*
 * Keeps a picture of the strikes at a quarter of the screen's resolution, coloured by their age.
 * `prerender` leaves the texture as it is while view, settled strikes and time are near enough to
 * those of the last drawing. Otherwise it draws one mesh per frame of strikes and offers the
 * texture in `trails`, with the area it covers. The meshes belong to the caller, who must update
 * them beforehand.
 */
import { additionalColors } from '../../shared/map/additional-colors/index';
import { sameArea, type View } from '../composites/tileGeometry';
import type { Gpu } from '../gpu/Gpu';
import { Texture } from '../gpu/Texture';
import { hourMs } from '../player/timelineScale';
import type { Trails } from '../radar/RadarRenderer';
import strike from './shaders/strike.glsl?raw';
import { frameDurationMs } from './strikeFormats';
import type { StrikeMeshes } from './StrikeMeshes';
import { getExtent, getShownShare, type StrikeScene } from './strikeScene';
import fragment from './shaders/trails.frag.glsl?raw';
import vertex from './shaders/trails.vert.glsl?raw';

const program = { name: 'lightnings-trails', vertex: strike + vertex, fragment };
const resolution = 0.25;
const oldestColourMs = 12 * hourMs;
const groundGrey = 146 / 255;
/** The clock changes trails too slowly for drawing them more often, and a new strike's own is hidden by its flash. */
const leastChangeMs = 5000;

/** Gathers the strikes of the whole window as soft dots in a small texture, which the radar lays under its echoes. */
export class LightningTrailsRenderer {
  /** None while there is no strike near the view. */
  trails: Trails | undefined;
  private readonly texture: Texture;
  private drawn: { view: View; ageReferenceTs: number; settledCount: number } | undefined;

  constructor(
    private readonly gpu: Gpu,
    private readonly meshes: StrikeMeshes,
  ) {
    this.texture = new Texture(gpu.gl);
  }

  /** Draws only when something has changed. */
  prerender({ view, looks, window, frames }: StrikeScene): void {
    const { gpu, meshes, texture, drawn } = this;
    const { ageReferenceTs } = window;
    // Counts numbers, four to a strike, and leaves out hot frames: a live strike alone forces no
    // redraw, but the server's file for its frame does.
    const settledCount = frames.reduce((sum, { isHot, strikes }) => sum + (isHot ? 0 : strikes.length), 0);
    // Before the first drawing this is NaN, which fails both comparisons below. A step back in
    // time gives a negative number and redraws, too.
    const passedMs = ageReferenceTs - (drawn?.ageReferenceTs ?? NaN);
    if (
      drawn?.settledCount === settledCount &&
      sameArea(view, drawn.view) &&
      passedMs >= 0 &&
      passedMs < leastChangeMs
    ) {
      return;
    }
    // Noted even when there is nothing to draw, so that an empty view isn't searched again in the
    // very next frame.
    this.drawn = { view, ageReferenceTs, settledCount };
    const hasStrikes = frames.some((frame) => meshes.getMesh(frame));
    this.trails = hasStrikes ? { texture, area: view } : undefined;
    if (!hasStrikes) return;

    const getColour = (ts: number) => {
      // An age of three hours gives 0.25. Beyond twelve hours the last colour stays, and times
      // ahead of the reference get the first.
      const age = Math.min(Math.max((ageReferenceTs - ts) / oldestColourMs, 0), 1);
      const [red, green, blue, strength] = additionalColors.blitz.RGBA(age);
      const alpha = (strength / 255) * looks.trailAlpha;
      // Colours are premultiplied to suit the target: with a strength of 51 and a `trailAlpha` of
      // 0.5, alpha is 0.1 and a full red becomes 0.1 as well. The 255 turns into alpha itself.
      return [red, green, blue, 255].map((channel) => (channel / 255) * alpha);
    };
    const toPx = (length: number) => Math.max(Math.floor(length * resolution), 1);
    texture.resize({
      width: toPx(gpu.gl.drawingBufferWidth),
      height: toPx(gpu.gl.drawingBufferHeight),
      channels: 4,
    });
    gpu.setTarget(texture, 'premultiplied', [groundGrey, groundGrey, groundGrey, 0]);
    const shared = { u_transform: meshes.getTransform(view), u_extent: getExtent(view, looks.trailSize) };
    for (const frame of frames) {
      const mesh = meshes.getMesh(frame);
      if (!mesh) continue;
      const ofFrame = {
        u_end: getShownShare(frame, window),
        u_prevFrameColor: getColour(frame.frameTs),
        u_nextFrameColor: getColour(frame.frameTs + frameDurationMs),
      };
      gpu.draw(program, { ...shared, ...ofFrame }, mesh);
    }
  }

  destroy(): void {
    this.texture.destroy();
  }
}
