/*
 * Checks the server's answers about radar and satellite frames and turns them into values the
 * calendars can work with. Date strings become milliseconds since 1970, and a field with a default
 * takes it when the answer has null or nothing there. The small shapes at the top are the building
 * blocks of the larger ones, and the types at the end are inferred from the output, so they
 * describe an answer after its conversion.
 */
import * as v from 'valibot';
import { lenient, listOf, webAddress } from '../../shared/state/answer-shapes/index';

/**
 * `Date.parse` yields NaN for text it can't read, which `finite` then refuses;
 * '1970-01-01T00:01:00Z' becomes 60000.
 */
const time = v.pipe(v.string(), v.transform(Date.parse), v.finite());
const finite = v.pipe(v.number(), v.finite());
const zoom = v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(24));
/** Minutes, seconds or a factor; loops advance by them and values are divided by them. */
const step = v.pipe(finite, v.minValue(1));
const frameAndUpdate = v.tuple([time, time]);

/**
 * Defaults stand in for null and undefined only: without a zoom it is 6, but a zoom of 30 fails.
 */
export const radarMinifestShape = v.object({
  update: time,
  optical_flows: v.nullish(listOf(frameAndUpdate), []),
  nowcasts: v.nullish(listOf(frameAndUpdate), []),
  zoom: v.nullish(zoom, 6),
  /** A cell, its newest update, and the time after which its frames may still change. */
  tiles: v.nullish(listOf(v.tuple([finite, finite, time, time])), []),
  nowcast_quant_factor: v.nullish(step, 32),
});

/**
 * The dates are compared as numbers, after their conversion. A range of a single moment passes, a
 * reversed one fails.
 */
export const archiveRangeShape = v.pipe(
  v.object({ minDate: time, maxDate: time, step: v.nullish(step, 60) }),
  v.check(({ minDate, maxDate }) => minDate <= maxDate),
);

/** Latitude, longitude and range in km of one radar after the other. */
export const coverageShape = v.array(finite);

export const dayCoverageShape = v.object({
  coverage: v.nullish(coverageShape, []),
  max_zoom: lenient(zoom),
  max_opticalflow_zoom: lenient(zoom),
  optical_flows: v.nullish(listOf(v.tuple([v.tuple([time]), step])), []),
});

const satelliteShape = v.object({
  name: v.string(),
  /** West, south, east, north. */
  extents: v.tuple([finite, finite, finite, finite]),
  provider: lenient(v.object({ name: v.string(), url: lenient(webAddress), logo: lenient(v.string()) })),
});

/**
 * At least one image is required, because `loadLive` and `findOutageRegions` read the last one
 * without a test.
 */
export const satelliteManifestShape = v.object({
  images: v.pipe(
    listOf(
      v.object({
        frame_time: time,
        update_time: time,
        sources: v.nullish(listOf(v.object({ sat: v.string() })), []),
      }),
    ),
    v.minLength(1),
  ),
  step: v.nullish(step, 10),
  flows: v.nullish(listOf(v.tuple([time])), []),
  flow_step: v.nullish(step, 5),
  flow_zooms: v.nullish(v.pipe(v.array(zoom), v.minLength(1)), [2, 4]),
  flow_quant_factor: v.nullish(step, 32),
  zoom: v.nullish(zoom, 7),
  t_min: lenient(finite),
  t_max: lenient(finite),
  hash: lenient(v.union([v.string(), v.number()])),
  age_map_resolution: v.nullish(step, 60),
  satellites: v.nullish(listOf(satelliteShape), []),
  composite_groups: v.nullish(
    listOf(v.object({ members: v.array(v.string()), outage_region: v.string() })),
    [],
  ),
});

export type RadarMinifest = v.InferOutput<typeof radarMinifestShape>;
export type ArchiveRange = v.InferOutput<typeof archiveRangeShape>;
export type DayCoverage = v.InferOutput<typeof dayCoverageShape>;
export type SatelliteManifest = v.InferOutput<typeof satelliteManifestShape>;
