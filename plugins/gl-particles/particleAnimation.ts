import { map as mapModule, store } from '@kovraCore';
import type { ParticleLayer } from './ParticleLayer';

/** Above this time from frame to frame a device gets fewer particles, below the other one more of them. */
const slowFrameMs = 40;
const fastFrameMs = 24;
const smallestShare = 0.5;
/** Tabs that come back have a long frame behind them. */
const longestFrameMs = 250;

let layer: ParticleLayer | null = null;
let frame = 0;
let isSuspended = true;
let isPaused = false;
let averageMs = fastFrameMs;
let lastTimeMs = 0;
let hasDrawn = false;

const isOff = () => store.get('particlesAnim') === 'off';

/** A slow device draws fewer particles, and only in every other frame, so that the map still answers the finger. */
function loop(timeMs: number): void {
  if (hasDrawn && layer) {
    averageMs += (Math.min(timeMs - lastTimeMs, longestFrameMs) - averageMs) / 20;
    if (averageMs > slowFrameMs) layer.share = Math.max(smallestShare, layer.share * 0.98);
    else if (averageMs < fastFrameMs) layer.share = Math.min(1, layer.share * 1.01);
  }
  lastTimeMs = timeMs;
  hasDrawn = !(hasDrawn && averageMs > slowFrameMs);
  if (hasDrawn) mapModule.map.engineMap.triggerRepaint();
  frame = requestAnimationFrame(loop);
}

function setVisibility(isVisible: boolean): void {
  const { engineMap } = mapModule.map;
  if (!layer || !engineMap.getLayer(layer.id)) return;
  const visibility = isVisible ? 'visible' : 'none';
  if ((engineMap.getLayoutProperty(layer.id, 'visibility') ?? 'visible') === visibility) return;
  engineMap.setLayoutProperty(layer.id, 'visibility', visibility);
}

/** Lets the loop run exactly when there is something to see. */
function update(): void {
  cancelAnimationFrame(frame);
  hasDrawn = false;
  const isShown = !isSuspended && !isOff();
  setVisibility(isShown);
  if (isShown && !isPaused) frame = requestAnimationFrame(loop);
}

/** Asks for one frame after another while the particles move; a hidden page gets none. */
export function enable(newLayer: ParticleLayer): void {
  layer = newLayer;
  isSuspended = false;
  isPaused = false;
  update();
}

export function suspend(): void {
  isSuspended = true;
  update();
}

/** While the map zooms, it draws itself. */
export function pause(): void {
  isPaused = true;
  update();
}

export function resume(): void {
  isPaused = false;
  update();
}

export const toggle = update;
