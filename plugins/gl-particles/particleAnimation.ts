import { map as mapModule, store } from '@kovraCore';
import type { ParticleLayer } from './ParticleLayer';

let layer: ParticleLayer | null = null;
let frame = 0;
let isSuspended = true;
let isPaused = false;

const isOff = () => store.get('particlesAnim') === 'off';

function loop(): void {
  frame = requestAnimationFrame(loop);
  mapModule.map.engineMap.triggerRepaint();
}

function setVisibility(isVisible: boolean): void {
  const { engineMap } = mapModule.map;
  if (!layer || !engineMap.getLayer(layer.id)) return;
  const visibility = isVisible ? 'visible' : 'none';
  if ((engineMap.getLayoutProperty(layer.id, 'visibility') ?? 'visible') === visibility) return;
  engineMap.setLayoutProperty(layer.id, 'visibility', visibility);
  layer.needClear = true;
}

/** Lets the loop run exactly when there is something to see. */
function update(): void {
  cancelAnimationFrame(frame);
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
