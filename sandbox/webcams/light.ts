import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Weather } from '../world/weatherAt';
import type { Viewpoint } from './findScenery';

export type Colour = [number, number, number];

export const toShare = (value: number) => Math.min(Math.max(value, 0), 1);
export const mix = (first: Colour, second: Colour, share: number): Colour =>
  first.map((value, i) => value + (second[i]! - value) * toShare(share)) as Colour;
export const css = (colour: Colour, alpha = 1) =>
  `rgba(${colour.map(Math.round).join()},${alpha.toFixed(3)})`;

export const night: Colour = [7, 11, 24];
export const sunset: Colour = [255, 158, 96];

/** Pictures are drawn in these units, whatever their size. */
export const [viewWidth, viewHeight, horizonY] = [160, 90, 60];

export interface Light {
  zenith: Colour;
  horizon: Colour;
  /** 0 at night, 1 by day. */
  day: number;
  /** The red of a low sun, 0 to 1. */
  glow: number;
  /** How much of the sun the clouds take, 0 to 1. */
  gloom: number;
}

/** All that the parts of a picture are drawn from. */
export interface Shot extends Viewpoint {
  context: SKRSContext2D;
  ts: number;
  weather: Weather;
  light: Light;
}

export function findLight({ sun, lowClouds, middleClouds, rain }: Weather): Light {
  const day = toShare((sun + 0.15) / 0.25);
  const gloom = Math.max(lowClouds, middleClouds * 0.85) ** 2;
  const glow = toShare(1 - Math.abs(sun - 0.01) / 0.16) * (1 - 0.8 * gloom);
  const grey = mix([190, 197, 207], [128, 136, 148], rain / 2);
  return {
    zenith: mix(night, mix([52, 112, 196], grey, gloom), day),
    horizon: mix(mix(night, mix([186, 214, 238], grey, gloom), 0.1 + 0.9 * day), sunset, glow * 0.75),
    day,
    glow,
    gloom,
  };
}

export function fillGradient(context: SKRSContext2D, top: number, bottom: number, from: string, to: string) {
  const gradient = context.createLinearGradient(0, top, 0, bottom);
  gradient.addColorStop(0, from);
  gradient.addColorStop(1, to);
  context.fillStyle = gradient;
}
