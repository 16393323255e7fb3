import type { CondensationLevels, DataPoint } from './DataPoint';
import { firstCrossing, type Interpolator } from './interpolation';

/** Temperatures are in K here, pressures in hPa and mixing ratios in kg/kg. */
export const freezingPoint = 273.15;

/** J/(kg·K), of dry air. */
const specificHeat = 1005;
const gasConstant = 287;
/** J/kg */
const latentHeat = 2.501e6;
/** The molar mass of water to that of air. */
const epsilon = 18.01528 / 28.9644;
const magnus = { pressure: 6.112, a: 17.67, b: 243.5 };

export function saturationVapourPressure(temp: number): number {
  const celsius = temp - freezingPoint;
  return magnus.pressure * Math.exp((magnus.a * celsius) / (celsius + magnus.b));
}

export function dewpointFromVapourPressure(vapour: number): number {
  const growth = Math.log(vapour / magnus.pressure);
  return freezingPoint + (magnus.b * growth) / (magnus.a - growth);
}

const mixingRatio = (vapour: number, pressure: number) => (epsilon * vapour) / (pressure - vapour);

const vapourPressure = (pressure: number, ratio: number) => (pressure * ratio) / (epsilon + ratio);

export const saturationMixingRatio = (pressure: number, temp: number): number =>
  mixingRatio(saturationVapourPressure(temp), pressure);

/** The dew point at `pressure` of air that has `dewpoint` at `startPressure`. */
export const isohumeTemperature = (pressure: number, dewpoint: number, startPressure: number): number =>
  dewpointFromVapourPressure(vapourPressure(pressure, saturationMixingRatio(startPressure, dewpoint)));

/** The temperature at `pressure` of dry air that has `temp` at `startPressure`. */
export const dryAdiabatTemperature = (pressure: number, temp: number, startPressure: number): number =>
  temp * (pressure / startPressure) ** (gasConstant / specificHeat);

/** The temperature of air at `pressure` once it is brought to `reference`. */
export const potentialTemperature = (pressure: number, temp: number, reference: number): number =>
  dryAdiabatTemperature(reference, temp, pressure);

/** K/hPa by which saturated air cools as it rises. */
export function moistLapseRate(pressure: number, temp: number): number {
  const ratio = saturationMixingRatio(pressure, temp);
  const heat = specificHeat + (latentHeat ** 2 * ratio * epsilon) / (gasConstant * temp ** 2);
  return (gasConstant * temp + latentHeat * ratio) / heat / pressure;
}

/** After Bolton (1980), equation 15. */
export function liftingCondensationLevel(
  pressure: number,
  temp: number,
  dewpoint: number,
): [temp: number, pressure: number] {
  const lifted = 1 / (1 / (dewpoint - 56) + Math.log(temp / dewpoint) / 800) + 56;
  return [lifted, pressure * (lifted / temp) ** 3.5];
}

export type Curve = [temp: number, pressure: number][];

/** By how much the pressure's logarithm falls from point to point of a curve; closer ones would not be seen. */
const curveStep = 0.05;

/** Even in their logarithm, over which the curves bend least. */
function spacePressures(from: number, to: number): number[] {
  const count = Math.max(Math.ceil(Math.log(from / to) / curveStep), 1);
  return Array.from({ length: count + 1 }, (_, i) => from * (to / from) ** (i / count));
}

export const traceDryAdiabat = (temp: number, from: number, to: number): Curve =>
  spacePressures(from, to).map((pressure) => [dryAdiabatTemperature(pressure, temp, from), pressure]);

/** Each step goes on with the lapse rate of its middle, so that few are enough. */
export function traceMoistAdiabat(startTemp: number, from: number, to: number): Curve {
  let [temp, last] = [startTemp, from];
  return spacePressures(from, to).map((pressure) => {
    const half = (last - pressure) / 2;
    const middle = temp - half * moistLapseRate(last, temp);
    temp -= 2 * half * moistLapseRate(last - half, middle);
    last = pressure;
    return [temp, pressure];
  });
}

/** Air that rises dry up to the pressure `condensation`, and saturated from there on. */
export function traceParcel(temp: number, from: number, condensation: number, to: number): Curve {
  const dry = traceDryAdiabat(temp, from, condensation);
  return [...dry, ...traceMoistAdiabat(dry.at(-1)![0], condensation, to)];
}

/** The lowest of the points from which air can be lifted. */
export const findParcelStart = (points: DataPoint[]) =>
  points.find(
    (point): point is DataPoint & { temp: number; dewpoint: number } =>
      point.temp !== undefined && point.dewpoint !== undefined,
  );

/** `points` run from the ground up. */
export function condensationLevels(
  points: DataPoint[],
  pressureToElevation: Interpolator,
): CondensationLevels {
  const ground = findParcelStart(points);
  if (!ground) return { ccl: null, lcl: null, tcon: null };
  const { level, temp } = ground;
  const dewpoint = Math.min(ground.dewpoint, temp);
  const known = points.filter((point) => point.temp !== undefined && point.gh >= ground.gh);
  const ccl = firstCrossing(
    known.map((point) => isohumeTemperature(point.level, dewpoint, level)),
    known.map((point) => point.temp!),
    known.map((point) => point.gh),
  );
  return {
    ccl,
    lcl: liftingCondensationLevel(level, temp, dewpoint),
    tcon: ccl && potentialTemperature(pressureToElevation.invert(ccl[1]), ccl[0], level),
  };
}
