/*
 * Loads what the pinned tiles show and turns it into values ready to draw. Each loader checks the
 * answer against a shape, so a malformed one fails there rather than in a tile. Where days begin
 * and end is left to the timestamps of the forecast, and `findToday` both guards the loading and
 * finds the day to begin with.
 */
import { fetch, http, trans, utils } from '@kovraCore';
import * as v from 'valibot';
import { decodeMetar, type MetarWind } from '../../shared/places/metar-parser/index';
import { lenient, withTime } from '../../shared/state/answer-shapes/index';

const number = lenient(v.number());
/**
 * Also the number of days asked for, so a forecast renewed in time fills the tile.
 */
export const mostDays = 4;

/**
 * Temperature and weekday are required, as a day can't be drawn without them; the wind may have
 * gaps, given as null.
 */
const forecastShape = v.object({
  summary: v.array(
    v.object({
      timestamp: v.number(),
      index: v.number(),
      segments: v.number(),
      weekday: v.picklist(['MON', 'TUE', 'WED', 'THU', 'FRI', 'SAT', 'SUN']),
      icon: number,
      tempMax: v.number(),
    }),
  ),
  data: v.object({ wind: v.array(v.nullable(v.number())) }),
});

const metarsShape = v.object({ trend: v.array(v.object({ metar: v.string() })) });
const readingShape = v.object({ diff: number, temp: number, wind: number, dir: number, aqi: number });

export async function loadDays(lat: number | string, lon: number | string) {
  const params = { lat, lon, days: mostDays, source: 'favs-on-top' };
  const { data: forecast } = await fetch.getPointForecastFragmentData(params, { summary: true }, undefined, {
    shape: forecastShape,
  });
  // An answer can be well formed and yet too old. Throwing makes it a failed load, so it does not
  // replace what shows.
  if (findToday(forecast) < 0) throw new Error('The forecast is over');
  return forecast;
}

/** Position of the first day that has not ended; -1 once the forecast is over. */
export const findToday = ({ summary }: v.InferOutput<typeof forecastShape>): number =>
  summary.findIndex(
    ({ timestamp }, i) => (summary[i + 1]?.timestamp ?? timestamp + utils.tsDay) > Date.now(),
  );

export async function loadMetar(icao: string) {
  const url = `/airports/metar/${encodeURIComponent(icao)}?count=1&source=favs-on-hp`;
  const { data } = await http.get(url, { cache: false, shape: metarsShape });
  // Undefined where the airport has no report; callers must allow for that.
  return data.trend[0] && decodeMetar(data.trend[0].metar);
}

export async function loadReading(stationId: string) {
  // The prefix chooses the source: "airq-12" asks for 12 under airq, while "wmo-0" has no such
  // prefix and goes whole to stations.
  const id = stationId.replace(/^airq-/, '');
  const url = fetch.getObservationPoiUrl(id === stationId ? 'stations' : 'airq', encodeURIComponent(id));
  const answer = await http.get(url, { cache: false, shape: readingShape });
  // The whole answer goes along with its data, since `withTime` takes the time from it.
  return withTime(answer.data, answer);
}

/** The wind as it was reported; empty for a report without one. */
export function writeMetarWind({ calm, dir, speed, measure }: MetarWind): string {
  // Calm comes first: 00000KT would otherwise read as a direction and a speed of 0.
  if (calm) return trans.t.WIND_CALM;
  return speed === undefined ? '' : `${dir} / ${speed} ${measure}`;
}
