/*
 * Turns a layer's rendering parameters and colour scale into the `ColorGradDef` that says how its
 * values are spread over a gradient. The table holds hand-set ranges by layer name, and
 * `getColorGradDef` looks them up, falls back to the colour scale's own range and adds the way in
 * which missing data are marked. `createGradientTable` builds its colours from such a definition,
 * so a changed spread moves the entry at which each value's colour lies.
 */
import type { Color, FullRenderingParams } from '@kovraCore';
import { type ColorGradDef, NoDataMark } from '../../shared/map/gl-lib/index';

/**
 * The order matters, as `getColorGradDef` unpacks it by position. What is left out at the end
 * becomes 0 there: `[0, 128]` means min 0, max 128, and 0 for center, power and mix.
 */
type Spread = readonly [min: number, max: number, center?: number, power?: number, mix?: number];

/**
 * Shared by wind and both gust layers, so a change here reaches all three.
 */
const wind: Spread = [0, 120, 0, 0.7, 0.1];
const clouds: Spread = [0, 128];
const snow: Spread = [0, 500, 0, 0.7, 0.1];
const waves: Spread = [0, 15, 2, 0.7, 0.2];
const currents: Spread = [0, 5, 0, 0.7, 0.2];
const extremes: Spread = [-2, 2, 0, 0.7, 0.1];
const fuelMoisture: Spread = [0, 64];
/**
 * Also serves the turbulence and icing layers and their two danger layers, not just humidity.
 */
const percent: Spread = [0, 100];

/** By layer, in the layer's units. */
const spreads: Record<string, Spread | undefined> = {
  wind,
  gust: wind,
  gustAccu: wind,
  temp: [183, 331, 273, 0.7, 0.2],
  dewpoint: [133, 331, 273, 0.7, 0.2],
  wetbulbtemp: [183, 310, 273, 0.7, 0.2],
  sst: [253, 331, 273, 0.7, 0.2],
  pressure: [88000, 106000, 101325, 0.3, 0.2],
  rain: [0, 50, 0, 0.5, 0],
  rainAccu: [0, 8000, 0, 0.5, 0],
  ptype: [0, 10],
  snowAccu: snow,
  snowcover: snow,
  clouds,
  lclouds: clouds,
  mclouds: clouds,
  hclouds: clouds,
  cape: [0, 5001, 0, 0.8, 0.1],
  cbase: [0, 7999, 0, 0.7, 0.1],
  ccl: [0, 8000],
  cloudtop: [0, 20000],
  deg0: [0, 15000, 0, 0.8, 0.1],
  rh: percent,
  visibility: [0, 20004, 0, 0.7, 0.1],
  fog: [0, 3],
  thunder: [0, 15, 0, 0.6, 0.1],
  waves,
  wwaves: waves,
  swell1: waves,
  swell2: waves,
  swell3: waves,
  currents,
  currentsTide: currents,
  gtco3: [0, 500, 300, 0.8, 0.2],
  aqi: [0, 1000, 0, 0.25, 0.02],
  pm2p5: [0, 1000, 0, 0.5, 0.05],
  no2: [0, 100, 0, 0.7, 0.1],
  aod550: [0, 5, 0, 0.6, 0.1],
  tcso2: [0, 1000, 0, 0.3, 0.02],
  go3: [0, 1000, 30, 0.7, 0.1],
  cosc: [0, 2500, 100, 0.5, 0.1],
  dustsm: [0, 4000, 0, 0.45, 0.2],
  efiWind: extremes,
  efiTemp: extremes,
  efiRain: extremes,
  moistureAnom40: [-130, 130],
  moistureAnom100: [-130, 130],
  drought40: [-2, 6],
  drought100: [-2, 6],
  soilMoisture40: [-10, 110],
  soilMoisture100: [-10, 110],
  solarpower: [0, 1150, 0, 0.5, 0],
  uvindex: [0, 20],
  fwi: [0, 10],
  dfm10h: fuelMoisture,
  dfm100h: fuelMoisture,
  dfm1000h: fuelMoisture,
  turbulence: percent,
  icing: percent,
  flightDangers: [0, 15],
  flightDangersIcing: percent,
  flightDangersTurbulence: percent,
};

/** Of the rain that is dotted over the clouds. */
export const rainCloudsGradDef: ColorGradDef = {
  flags: NoDataMark.none,
  min: 0,
  max: 50,
  center: 0,
  power: 0,
  mix: 0,
};

/** A layer without a spread of its own gets an even one over its colour scale. */
export function getColorGradDef(
  {
    layer,
    shaderDefines,
    PNGtransparency,
  }: Pick<FullRenderingParams, 'layer' | 'shaderDefines' | 'PNGtransparency'>,
  color: Color,
): ColorGradDef {
  // The fallback replaces the spread as a whole, never single numbers of it. A layer that isn't
  // listed, with colours from 0 to 60, gets min 0, max 60 and three zeros.
  const [min, max, center = 0, power = 0, mix = 0] = spreads[layer] ?? [color.min, color.max];
  // Independent of the spread: either sign of a PNG is enough for `alpha`, and missing
  // `shaderDefines` lead to `blue`.
  const flags = PNGtransparency || shaderDefines?.includes('PNG') ? NoDataMark.alpha : NoDataMark.blue;
  return { flags, min, max, center, power, mix };
}
