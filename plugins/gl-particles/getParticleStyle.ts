import { rootScope } from '@kovraCore';
import type { ParticleSettings } from './ParticleSettings';
import { particlesPerBlock, poolColumns, poolSize } from './ParticlePool';

interface ParticleView {
  /** Page pixels. */
  width: number;
  height: number;
  /** The rounded map zoom. */
  zoom: number;
  /** Canvas pixels for one page pixel. */
  pixelRatio: number;
  isWaves: boolean;
  /** Whether the detailed base map lies under the particles. */
  isHighZoom: boolean;
  /** The part of the particles that the device can afford. */
  share: number;
}

export interface ParticleStyle {
  countPerBlock: number;
  /** Columns of the pool that hold these particles. */
  columns: number;
  /** Canvas pixels. */
  width: number;
  /** Canvas pixels a second at full speed. */
  speed: number;
  /** Red, green, blue and opacity at the head; what falls below `unseen` is not drawn. */
  color: [number, number, number, number];
  /** Ticks of 1/60 s that a trail shows. */
  trailTicks: number;
  /** What is left of a trail's colour after one tick. */
  fadeScale: number;
}

const unseen = 0.1;
/** Nobody sees the last trace of a trail. */
const leastOpacity = 0.02;
const longestTrailTicks = 96;
const isDesktop = rootScope.platform === 'desktop';

export function getParticleStyle(settings: ParticleSettings, view: ParticleView): ParticleStyle {
  const { zoom, pixelRatio } = view;
  const { options, config } = settings;
  const velocity = (config ? config.velocity : options.glVelocity) || 1;
  const opacity = (config ? config.opacity : options.glOpacity) || 1;
  let blending = (config ? config.blending : options.glBlending) || 1;
  if (!isDesktop) blending *= view.isWaves ? 1.15 : 1.06;

  let amount = settings.getAmount(view.width, view.height, zoom) * (isDesktop ? 1 : 0.5) * options.glCountMul;
  const multiplier = settings.getAmountMultiplier();
  if (multiplier < 1) amount *= 1 + 7 * (1 - multiplier);
  const relativeAmount = (amount * view.share) / poolSize;

  const grey = 0.4 * (opacity * 0.7 + 0.4);
  const color: ParticleStyle['color'] = view.isHighZoom
    ? [0.5, 0, 0.4, opacity * 0.44 + 0.3]
    : [grey, grey, grey, 0.4 * ((opacity > 1 ? 2 - opacity : opacity) + 0.1)];
  const fadeScale = Math.min(0.9 + 0.5 * (blending - 0.92), 0.98);
  const visiblePart = (unseen + leastOpacity) / Math.max(...color);
  const visibleTicks = Math.max(1, Math.log(visiblePart) / Math.log(fadeScale));

  return {
    countPerBlock: Math.max(1, Math.min(Math.round(relativeAmount * particlesPerBlock), particlesPerBlock)),
    columns: Math.min(Math.floor(relativeAmount * poolColumns + 1), poolColumns),
    width: Math.max(1, settings.getLineWidth(zoom) * options.glParticleWidth * pixelRatio),
    speed: velocity * options.glSpeedPx * settings.zoom2speed[zoom]! * pixelRatio,
    color,
    trailTicks: Math.min(visibleTicks, longestTrailTicks),
    fadeScale,
  };
}
