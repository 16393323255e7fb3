/*
 * Turns the modelled pollution at a place and time into what a sensor reports: rounded
 * concentrations, an index for each pollutant and the highest index. readSensor narrows the full
 * reading of readAirQuality to the pollutants that describeSensor grants the site, so its overall
 * index can be lower than the full one. The records for air and pollution are shared between calls
 * and overwritten by each, so a reading copies its numbers out before it returns.
 */
import { createAir, readAir } from '../world/atmosphere/air';
import { readGround } from '../world/ground';
import { getMoment } from '../world/moment';
import { createPollution, readPollution } from '../world/atmosphere/pollution';
import type { Site } from './sites';

const air = createAir();
const pollution = createPollution();

export const pollutants = ['pm25', 'pm10', 'no2', 'o3', 'so2', 'co'] as const;
export type Pollutant = (typeof pollutants)[number];

/** Concentrations at which the index reaches 50, 100, 150, 200, 300 and 500; µg/m³. */
const limits: Record<Pollutant, number[]> = {
  pm25: [9, 35.4, 55.4, 125.4, 225.4, 325.4],
  pm10: [54, 154, 254, 354, 424, 604],
  no2: [100, 188, 677, 1221, 2349, 3853],
  o3: [108, 137, 167, 206, 392, 780],
  so2: [92, 197, 485, 797, 1583, 2631],
  co: [5040, 10_770, 14_200, 17_640, 34_820, 57_730],
};
const indexSteps = [50, 100, 150, 200, 300, 500];

/**
 * Interpolates linearly between the two limits around the value. For pm25 at 20 the limits are 9
 * and 35.4, so the index is 50 + 11 / 26.4 * 50, rounded to 71.
 */
function findIndex(pollutant: Pollutant, value: number): number {
  const steps = limits[pollutant];
  const above = steps.findIndex((limit) => value <= limit);
  // Nothing was found, so the value lies above the last limit: the index stops at its top.
  if (above < 0) return 500;
  // The first bracket has no limit below it and starts from zero: pm25 at 4.5 gives 25.
  const [from, low] = above ? [steps[above - 1]!, indexSteps[above - 1]!] : [0, 0];
  return Math.round(low + ((value - from) / (steps[above]! - from)) * (indexSteps[above]! - low));
}

const ppbvToMicrograms = 1.15;

export interface AirQuality {
  aqi: number;
  values: Record<Pollutant, number>;
  indices: Record<Pollutant, number>;
}

/** What an air-quality sensor measures, µg/m³, with the index of each pollutant. */
export function readAirQuality({ lat, lon }: Pick<Site, 'lat' | 'lon'>, ts: number): AirQuality {
  const moment = getMoment(ts);
  readAir(moment, lat, lon, air);
  readPollution(air, readGround(lat, lon), moment, pollution);
  const round = (value: number) => Math.round(value * 10) / 10;
  const values = {
    pm25: round(pollution.pm2p5),
    pm10: round(pollution.pm10),
    no2: round(pollution.no2),
    o3: round(pollution.ozone),
    so2: round(pollution.so2),
    co: round(pollution.carbonMonoxide * ppbvToMicrograms),
  };
  // The index comes from the rounded concentration, so it agrees with the figure reported beside
  // it.
  const indices = Object.fromEntries(
    pollutants.map((pollutant) => [pollutant, findIndex(pollutant, values[pollutant])]),
  ) as Record<Pollutant, number>;
  return { aqi: Math.max(...Object.values(indices)), values, indices };
}

/** Who runs a sensor, and what it can measure; those of no provider are the authorities'. */
export function describeSensor({ chance }: Site): { source?: string; measured: readonly Pollutant[] } {
  if (chance < 0.3) return { source: 'PurpleAir', measured: ['pm25', 'pm10'] };
  if (chance < 0.55) return { source: 'ecobot', measured: ['pm25', 'pm10', 'no2', 'co'] };
  return { measured: pollutants };
}

/** The fields of a sensor's report: each pollutant with its index, and the highest of those. */
export function readSensor(site: Site, ts: number): { aqi: number } & Record<string, number> {
  const { values, indices } = readAirQuality(site, ts);
  const { measured } = describeSensor(site);
  const fields = measured.flatMap((key) => [
    [key, values[key]],
    [`${key}_aqi`, indices[key]],
  ]);
  // Only measured pollutants count for the highest index.
  return { ...Object.fromEntries(fields), aqi: Math.max(...measured.map((key) => indices[key])) };
}
