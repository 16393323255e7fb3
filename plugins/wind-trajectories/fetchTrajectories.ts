/*
 * Asks the service for the paths that the wind takes from one place, one request for all levels,
 * and checks the answer before anything is drawn from it. Points arrive as bare tuples and leave
 * as objects with the time in milliseconds. A separate check tells whether the answer covers the
 * levels and the duration asked for.
 */
import { http, rootScope, utils, type LatLon, type LevelIdent, type Product } from '@kovraCore';
import * as v from 'valibot';
import { getMinifestKey } from '../shared/routes/simplify-waypoints/index';
import { listOf } from '../shared/state/answer-shapes/index';

/**
 * The time may be a number or a string, and Date takes both. A string it cannot read gives NaN,
 * which the check below turns down.
 */
const point = v.pipe(
  v.tuple([v.number(), v.number(), v.union([v.number(), v.string()]), v.number()]),
  v.transform(([lat, lon, time, elapsedDistance]) => ({
    lat,
    lon,
    time: new Date(time).getTime(),
    elapsedDistance,
  })),
  v.check(({ time }) => Number.isFinite(time)),
);
const path = v.object({ level: v.picklist(rootScope.levels), path: listOf(point), avgSpeed: v.number() });
const shape = v.object({ paths: listOf(path) });

export type TrajectoryPath = v.InferOutput<typeof path>;
export type TrajectoryPoint = v.InferOutput<typeof point>;

export interface TrajectoryRequest {
  coords: LatLon;
  product: Product;
  levels: LevelIdent[];
  startTime: number;
  /** Hours. */
  duration: number;
}

export async function fetchTrajectories(
  { coords, product, levels, startTime, duration }: TrajectoryRequest,
  abortSignal: AbortSignal,
): Promise<TrajectoryPath[]> {
  // The signal is passed to the request below only, so an abort does not reach this wait.
  const run = await product.getRun();
  const qs = {
    coords: `${coords.lat},${coords.lon}`,
    model: product.modelIdent ?? 'ecmwf-hres',
    levels: levels.join(),
    startTime: new Date(startTime).toISOString(),
    duration,
    minifest: run && getMinifestKey(run.minifest),
  };
  return (await http.get('/rplanner/v1/trajectory/paths', { qs, abortSignal, shape })).data.paths;
}

/** Whether every level has a path that lasts the whole time. */
export const isComplete = (paths: TrajectoryPath[], { levels, duration }: TrajectoryRequest): boolean =>
  paths.length >= levels.length &&
  paths.every(({ path }) => path.length > 1 && path.at(-1)!.time - path[0]!.time >= duration * utils.tsHour);
