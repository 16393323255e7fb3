import type { Gpu } from '../gpu/Gpu';
import type { ProgramSource } from '../gpu/Program';
import { Texture } from '../gpu/Texture';
import { hourMs, type LayerType } from '../player/timelineScale';
import fragment from './compositeInterpolate.frag.glsl?raw';
import type { Composite } from './CompositeManager';
import { getUvTransform, type Area, type UvTransform } from './tileGeometry';

export interface Flow {
  composite: Composite;
  /** The time for which it tells the motion. */
  stepMs: number;
  /** Its values span the side of one of its tiles divided by this. */
  quantization: number;
}

const programs: Record<LayerType, ProgramSource> = {
  radar: { name: 'radar-interpolation', fragment },
  satellite: { name: 'satellite-interpolation', fragment: `#define SATELLITE\n${fragment}` },
};

/** Three rings of four, each even around the middle. */
const flowMultiSamplePoints = [
  1, 1, -1, 1, 1, -1, -1, -1, 1, 0, -1, 0, 0, 1, 0, -1, 2, 0, -2, 0, 0, 2, 0, -2,
];

/** The further ahead, the less the fine detail of the clouds' motion holds. */
export const getFlowBlur = (hoursAhead: number) => ({
  sampleCount: Math.min(4 * Math.floor(3 * hoursAhead), 12),
  radiusPx: 4 * hoursAhead,
});

/** From a flow's values, which grow towards east and south, to where on a frame the weather of `ts` lies. */
function flowDenormalization({ area, frameTimestamp }: Composite, flow: Flow | undefined, ts: number) {
  if (!flow) return [0, 0];
  const way = (ts - frameTimestamp) / flow.stepMs / flow.quantization / 2 ** flow.composite.tileZoom;
  return [-way / (area.right - area.left), way / (area.bottom - area.top)];
}

/** Makes the picture of a time that has no frame. */
export class FlowInterpolator {
  private readonly texture: Texture;
  private drawn = '';
  private version = 0;

  constructor(
    private readonly gpu: Gpu,
    private readonly type: LayerType,
  ) {
    this.texture = new Texture(gpu.gl);
  }

  /**
   * Between two frames of the same area, or beyond one that is given twice. Without a flow they only fade. With `seen`
   * only that part is made.
   */
  interpolate(
    previous: Composite,
    following: Composite,
    ts: number,
    flow: Flow | undefined,
    seen?: Area,
  ): Composite {
    const part = seen && getUvTransform(seen, previous.area);
    const key = [previous.version, following.version, ts, flow?.composite.version, part].join();
    if (key !== this.drawn) {
      this.drawn = key;
      // Below zero, where no frame's version is.
      this.version--;
      this.draw(previous, following, ts, flow, part);
    }
    const unknownTiles = [previous, following, flow?.composite].flatMap(
      (source) => source?.unknownTiles ?? [],
    );
    const { texture, version } = this;
    return { ...previous, frameTimestamp: ts, texture, version, part, unknownTiles };
  }

  destroy(): void {
    this.texture.destroy();
  }

  private draw(
    previous: Composite,
    following: Composite,
    ts: number,
    flow: Flow | undefined,
    part?: UvTransform,
  ): void {
    const gapMs = following.frameTimestamp - previous.frameTimestamp;
    const sinceMs = ts - previous.frameTimestamp;
    const { sampleCount, radiusPx } = getFlowBlur(gapMs ? 0 : sinceMs / hourMs);
    const { texture, area } = flow?.composite ?? previous;
    const uniforms = {
      u_tex_previous_frame: previous.texture,
      u_tex_following_frame: following.texture,
      u_tex_flow_frame: texture,
      u_flow_uv_transform: getUvTransform(previous.area, area),
      u_flow_denormalize: [previous, following].flatMap((frame) => flowDenormalization(frame, flow, ts)),
      u_interpolation_factor: gapMs && sinceMs / gapMs,
      u_num_flow_samples: sampleCount,
      u_flow_multi_sample_points: flowMultiSamplePoints,
      u_blur_radius: [radiusPx / texture.width, radiusPx / texture.height],
    };
    this.gpu.fill(this.texture.resize(previous.texture), programs[this.type], uniforms, part);
  }
}
