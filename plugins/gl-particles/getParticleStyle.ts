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
  /** Factors of the colour and of the opacity: below the zoom of the detailed base map, and above. */
  mulRGB: number;
  mulA: number;
  mulAZoomed: number;
  /** What is left of a trail after 1/60 s. */
  fadeScale: number;
}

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

  return {
    countPerBlock: Math.max(1, Math.min(Math.round(relativeAmount * particlesPerBlock), particlesPerBlock)),
    columns: Math.min(Math.floor(relativeAmount * poolColumns + 1), poolColumns),
    width: Math.max(1, settings.getLineWidth(zoom) * options.glParticleWidth * pixelRatio),
    speed: velocity * options.glSpeedPx * settings.zoom2speed[zoom]! * pixelRatio,
    mulRGB: opacity * 0.7 + 0.4,
    mulA: (opacity > 1 ? 2 - opacity : opacity) + 0.1,
    mulAZoomed: opacity * 0.44 + 0.3,
    fadeScale: Math.min(0.9 + 0.5 * (blending - 0.92), 0.98),
  };
}
