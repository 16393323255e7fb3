/*
 * Asks the server for the observations nearest to a place, has the answer checked against a shape,
 * and passes each item on together with the answer it came in.
 */
import { fetch, http, type LatLon } from '@kovraCore';
import * as v from 'valibot';
import { listOf, withTime } from '../../state/answer-shapes/index';
import type { Observation } from './Observation';

const frame = v.object({ id: v.string() });

/**
 * Only `id` is checked at run time, so the other fields are typed but not verified.
 */
const shape = listOf(
  v.custom<Observation>((item) => v.is(frame, item)),
  ({ id }) => id,
);

/** The latest values of the stations or air quality sensors around a place. */
export async function loadNearestObservations(
  type: 'stations' | 'airq',
  place: LatLon,
  abortSignal: AbortSignal,
): Promise<Observation[]> {
  const answer = await http.get(fetch.getNearestPoiItemsUrl(type, place), { abortSignal, shape });
  return answer.data.map((item) => withTime(item, answer));
}
