import { forEachPoint } from '../world/atmosphere/air';
import { carryPlaces } from '../world/atmosphere/airmass';
import { createGround, readGrounds, unpackGround, type PackedGrounds } from '../world/ground';
import { toLatitude } from '../world/mercator';
import { createMoisture, readMoisture } from '../world/atmosphere/moisture';
import { getMoment } from '../world/moment';
import { hashNumber } from '../world/noise';
import { weatherAt } from '../world/weatherAt';
import { minuteMs } from './frameTimes';
import { birthMs, cellOctaves, readGrain } from './grain';

/** A storm's way has a point every ten minutes, from 70 minutes before its prime to as long after. */
export const pathStepMs = 10 * minuteMs;
export const pathReachMs = 7 * pathStepMs;

export interface Storm {
  /** `activity` is its share in the world's strikes, on any scale; longitudes are not wrapped. */
  path: { lat: number; lon: number; activity: number }[];
}

const candidateCount = 640;
/** Where airports report thunder. */
const leastLightning = 0.05;
const leastGrain = 0.7;
const octaves = cellOctaves.slice(0, 4);
/** A coarse grid between the polar circles. */
const window = { size: 256, left: 0, top: 66, columns: 256, rows: 124, nodesPerPoint: 1 };
const lats = Float64Array.from({ length: window.rows }, (_, row) =>
  toLatitude((window.top + row) / window.size),
);
const lons = Float64Array.from({ length: window.columns }, (_, column) => (column / window.size) * 360 - 180);
let grounds: PackedGrounds | undefined;

const wrapLongitude = (lon: number) => ((lon + 540) % 360) - 180;

/** Places spread over the world as its lightning is, though weak storms get more than their share. */
function pickPlaces(ts: number) {
  grounds ??= readGrounds(lats, lons);
  const [moment, ground, moisture] = [getMoment(ts), createGround(), createMoisture()];
  const weights = new Float64Array(lats.length * lons.length);
  forEachPoint(moment, window, ['bands', 'streaks', 'cells'], (air, index) => {
    unpackGround(grounds!, index, ground);
    readMoisture(air, ground, moment, moisture);
    weights[index] = moisture.lightning ** 0.4 * air.cosLat;
  });
  const spacing = weights.reduce((sum, weight) => sum + weight) / candidateCount;
  const places: { lat: number; lon: number }[] = [];
  for (let index = 0, sum = 0; index < weights.length; index++) {
    for (sum += weights[index]!; sum > spacing; sum -= spacing) {
      places.push({ lat: lats[Math.floor(index / lons.length)]!, lon: lons[index % lons.length]! });
    }
  }
  return places;
}

/** The strongest cell among some places within so many degrees. */
function climb(ts: number, from: { lat: number; lon: number }, reach: number, count: number, seed: number) {
  const scatter = (middle: number, axis: number) =>
    Float64Array.from(
      { length: count },
      (_, i) => middle + (i && reach * (2 * hashNumber(seed, i, axis) - 1)),
    );
  const [triedLats, triedLons] = [scatter(from.lat, 0), scatter(from.lon, 1)];
  const grain = readGrain(ts, triedLats, triedLons, octaves);
  const best = grain.indexOf(Math.max(...grain));
  return { lat: triedLats[best]!, lon: triedLons[best]! };
}

/** The thunderstorms that are at their prime at a birth of cells: the radar's strongest cells, where the world thunders. */
export function findStorms(primeTs: number): Storm[] {
  const order = primeTs / birthMs;
  const cores = pickPlaces(primeTs).map((place, index) =>
    climb(primeTs, climb(primeTs, place, 0.6, 60, order * 1000 + index), 0.06, 20, index),
  );
  const storms: Storm[] = cores.map(() => ({ path: [] }));
  for (let ts = primeTs - pathReachMs; ts <= primeTs + pathReachMs; ts += pathStepMs) {
    const [atLats, atLons] = [
      Float64Array.from(cores, ({ lat }) => lat),
      Float64Array.from(cores, ({ lon }) => lon),
    ];
    carryPlaces(primeTs, ts, atLats, atLons);
    const grain = readGrain(ts, atLats, atLons, octaves);
    const life = 1 - ((ts - primeTs) / pathReachMs) ** 2;
    for (const [index, { path }] of storms.entries()) {
      const [lat, lon] = [atLats[index]!, atLons[index]!];
      const strength = life * Math.max(grain[index]! - leastGrain, 0);
      const lightning = strength && weatherAt({ lat, lon: wrapLongitude(lon), ts }).lightning;
      const temper = 0.3 + 5 * hashNumber(order, index, 7) ** 4;
      path.push({
        lat,
        lon,
        activity: lightning > leastLightning ? strength * temper * Math.sqrt(lightning) : 0,
      });
    }
  }
  return storms.filter(({ path }) => path.some(({ activity }) => activity));
}
