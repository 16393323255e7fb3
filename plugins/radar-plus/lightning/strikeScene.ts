import type { View } from '../composites/tileGeometry';
import type { LightningFrame } from './LightningFrame';
import { frameDurationMs } from './strikeFormats';
import type { StrikeLooks } from './strikeLooks';
import { getWorldPx } from './StrikeMeshes';
import type { TimeWindow } from './timeWindow';

/** What the renderers of lightning draw. */
export interface StrikeScene {
  view: View;
  looks: StrikeLooks;
  window: TimeWindow;
  /** Those of the window, the oldest first. */
  frames: readonly LightningFrame[];
}

/** Half of a square of so many pixels, in clip space. */
export function getExtent(view: View, sizePx: number): [number, number] {
  const size = sizePx / getWorldPx(view);
  return [size / (view.right - view.left), size / (view.bottom - view.top)];
}

/** The share of a frame that has passed, with a quarter of a millisecond to spare for the GPU's rounding. */
export const getShownShare = ({ frameTs }: LightningFrame, { endTs }: TimeWindow): number =>
  (endTs + 0.25 - frameTs) / frameDurationMs;
