/*
 * Validates the raw answers about hurricanes and turns them into StormRecord objects. Two shapes
 * describe what is accepted, one for the list of storms and one for the detail of a single storm,
 * and their inferred types are the input of the two builders. The list has to be parsed first,
 * because stormFromDetail takes its models to name each forecast. Both builders make their points
 * through trackPointFromApi, so absent measurements end up as null in either kind of record.
 * Nothing is kept between calls.
 */
import { accountNow, trans, utils, type StormRecord, type StormTrackPoint } from '@kovraCore';
import * as v from 'valibot';
import { stormTypeOfSpeed } from '../shared/hazards/storm-model/index';
import { checkedListOf, lenient, listOf } from '../shared/state/answer-shapes/index';
import type { ConeRadiusTable } from './ConeRadiusTable';

/**
 * v.number() already refuses NaN, and v.finite() refuses the infinities as well, so arithmetic and
 * sorting further down can rely on real numbers.
 */
const finite = v.pipe(v.number(), v.finite());
/**
 * Date.parse gives NaN for a text it cannot read, and the check after it turns that into a
 * validation error. The result is in milliseconds: 1970-01-01T00:00:01Z becomes 1000.
 */
const instant = v.pipe(v.string(), v.transform(Date.parse), finite);
/**
 * An id may come as a number or a string and leaves as a string, so 7 and "7" are the same storm.
 */
const identity = {
  id: v.pipe(v.union([v.string(), finite]), v.transform(String)),
  name: lenient(v.string()),
};
/**
 * Latitude is bounded, with both poles allowed, but longitude only has to be finite: 190 passes
 * and reaches the track point unchanged.
 */
const position = {
  lat: v.pipe(finite, v.minValue(-90), v.maxValue(90)),
  lon: finite,
  windSpeed: lenient(finite),
};
const track = listOf(v.object({ ...position, time: instant, pressure: lenient(finite) }));

/**
 * The keys of defaultCircles are hours of one to four digits, and at least one must lie above 0. A
 * table with only hour 0 is refused, as is an empty one; hours 0 and 24 together pass. A negative
 * or fractional hour fails the pattern.
 */
export const stormListShape = v.object({
  storms: checkedListOf(v.object({ ...identity, ...position }), ({ id }) => id),
  models: v.record(v.string(), lenient(v.object({ shortName: v.string() }))),
  defaultCircles: v.pipe(
    v.record(v.pipe(v.string(), v.regex(/^\d{1,4}$/)), finite),
    v.check((circles) => Object.keys(circles).some((hour) => Number(hour) > 0)),
  ),
});

export const stormDetailShape = v.object({
  ...identity,
  history: track,
  forecast: listOf(
    v.object({ modelIdentifier: v.string(), reftime: instant, records: track }),
    ({ modelIdentifier }) => modelIdentifier,
  ),
});

export type StormList = v.InferOutput<typeof stormListShape>;
type StormDetail = v.InferOutput<typeof stormDetailShape>;
type TrackRecord = StormDetail['history'][number];

/**
 * A name that is absent, blank or "n/a" in any case gets the translated title for unnamed storms.
 * Trimming serves the test alone, so a real name keeps its outer spaces.
 */
const toTitle = (name = '') => (/^(n\/a)?$/i.test(name.trim()) ? trans.t.HURR_UNNAMED : name);

/**
 * Uses ?? so that a wind speed of 0 stays 0 and only an absent one becomes null. The radius starts
 * as null, and stormFromDetail fills it in for forecast points.
 */
function trackPointFromApi({ lat, lon, pressure, windSpeed, time }: TrackRecord): StormTrackPoint {
  const speed = windSpeed ?? null;
  return {
    lat,
    lon,
    pressure: pressure ?? null,
    radius: null,
    speed,
    ts: time,
    type: stormTypeOfSpeed(speed),
  };
}

/**
 * map makes a new array, so sorting and reversing leave the records of the answer in their order.
 * Times 1, 3, 2 come out as 3, 2, 1; of two equal times, the one listed later comes first.
 */
const toNewestFirst = (records: TrackRecord[]) =>
  records
    .map(trackPointFromApi)
    .sort((a, b) => a.ts - b.ts)
    .reverse();

/**
 * Gives a provisional record with one known position and no forecasts. The same point object is
 * both the history and lastObservation, so a change to one shows in the other.
 */
export function stormFromListEntry({
  id,
  name,
  ...place
}: StormList['storms']['items'][number]): StormRecord {
  // The list's shape has no time, so ts is 0 here and must not be read as the moment of an
  // observation. Pressure is not in that shape either and becomes null.
  const point = trackPointFromApi({ ...place, time: 0 });
  return {
    availableModels: [],
    forecast: {},
    history: [point],
    id,
    lastObservation: point,
    title: toTitle(name),
  };
}

/** Throws for a storm without any position, and for a model that the list has not told of. */
export function stormFromDetail(
  detail: StormDetail,
  models: StormList['models'],
  radii: ConeRadiusTable,
  now = accountNow(),
): StormRecord {
  // This filter and the one for forecasts both include now, so a record at exactly that time can
  // appear on both sides.
  const history = toNewestFirst(detail.history.filter(({ time }) => time <= now));
  const lastObservation = history[0] ?? null;
  const forecast: StormRecord['forecast'] = {};
  // A model is listed as available even if none of its points lie ahead; in that case it has no
  // key in forecast.
  const availableModels = detail.forecast.map(({ modelIdentifier: id, reftime, records }) => {
    const title = models[id]?.shortName;
    if (title === undefined)
      throw new Error(`Storm ${detail.id} has a forecast of the unknown model "${id}"`);
    // The doubt grows from the last time at which anybody knew where the storm was.
    const knownTs = Math.min(reftime, lastObservation?.ts ?? reftime);
    const points = toNewestFirst(records.filter(({ time }) => time >= now));
    // Rounds up to whole hours: with a reftime of 12:00 and a last observation at 09:00, a point
    // at 18:30 is 9.5 hours away and takes the radius for 10. If there is an observation the
    // difference cannot be negative, since the observation is not after now and the point is not
    // before it.
    for (const point of points) point.radius = radii.get(Math.ceil((point.ts - knownTs) / utils.tsHour));
    // Leaving out empty lists keeps forecast an empty object when no model has points ahead, which
    // the check for a position below depends on.
    if (points.length) forecast[id] = points;
    return { id, title };
  });
  // One source of position is enough: a storm with forecasts but no past points passes, with
  // lastObservation null.
  if (!lastObservation && utils.isEmptyObject(forecast))
    throw new Error(`Storm ${detail.id} has no position`);
  return { availableModels, forecast, history, id: detail.id, lastObservation, title: toTitle(detail.name) };
}
