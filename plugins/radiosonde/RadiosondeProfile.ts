/*
 * Loads a radiosonde ascent and turns its columns into the profile that the sounding diagram
 * draws. The answer is checked against `ascentShape`, then its columns are joined by index into
 * samples, sorted by height, cut at the top pressure and given winds where these are missing
 * between measured ones. The temperature range and condensation levels come from the samples that
 * remain. The conversion from pressure to elevation and the crop test use all samples, and the
 * track comes straight from the trajectory.
 */
import { http } from '@kovraCore';
import * as v from 'valibot';
import {
  ascentListShape,
  byHeight,
  condensationLevels,
  createPressureToElevation,
  findTemperatureRange,
  idShape,
  interpolateAt,
  topPressure,
  withDewpoint,
  type AscentEntry,
  type DataPoint,
  type Profile,
} from '../shared/forecast/sounding/index';
import { unwrapLongitudes } from '../shared/routes/geodesic/index';
import { lenient, webAddress } from '../shared/state/answer-shapes/index';

/**
 * A null or unusable entry becomes undefined here, so that one bad value does not cost the whole
 * ascent.
 */
const number = lenient(v.number());
const text = lenient(idShape);
const column = lenient(v.array(number));
/**
 * An unreadable date gives NaN, which `finite` rejects. Unlike the lenient fields, the time must
 * be there for the answer to be accepted.
 */
const instant = v.pipe(
  v.union([v.number(), v.string()]),
  v.transform((value) => new Date(value).getTime()),
  v.finite(),
);

export const ascentShape = v.object({
  info: v.object({
    id: idShape,
    lat: v.number(),
    lon: v.number(),
    name: text,
    stationId: text,
    timestamp: instant,
    elevation: number,
    track: text,
    source: text,
    format: text,
    encoding: text,
    download: lenient(webAddress),
    sonde: lenient(v.record(v.string(), text)),
    balloon: lenient(v.record(v.string(), text)),
  }),
  data: v.object({
    pressure: v.array(number),
    gh: column,
    temp: column,
    dewpoint: column,
    rh: column,
    wind_u: column,
    wind_v: column,
  }),
  /** For each sample: longitude, latitude, height and time. */
  trajectory: v.optional(v.fallback(v.array(column), []), []),
  history: ascentListShape,
});

type Ascent = v.InferOutput<typeof ascentShape>;

export interface RadiosondeProfile extends Profile, Omit<Ascent, 'data'> {
  /** The balloon's way over the map. */
  track: { lat: number; lon: number }[];
  /** The balloon never rose above 200 hPa. */
  isCropped: boolean;
}

const hasWind = ({ wind_u, wind_v }: DataPoint) => wind_u !== undefined && wind_v !== undefined;

/** Only between two measured winds. */
function fillWindGaps(points: DataPoint[], known: DataPoint[]): DataPoint[] {
  // Both lists must ascend for the comparison with the first and last height; the caller passes
  // points that are already sorted.
  const heights = known.map(({ gh }) => gh);
  const [east, north] = [known.map(({ wind_u }) => wind_u!), known.map(({ wind_v }) => wind_v!)];
  return points.map((point) => {
    const { gh } = point;
    // Written as a negation so that it also holds without any measured wind: `heights[0]` is then
    // undefined, the comparison is false and the point is returned as it is.
    if (hasWind(point) || !(gh >= heights[0]! && gh <= heights.at(-1)!)) return point;
    return { ...point, wind_u: interpolateAt(heights, east, gh), wind_v: interpolateAt(heights, north, gh) };
  });
}

export function readAscent({ data: columns, ...ascent }: Ascent): RadiosondeProfile {
  // Every column is read at the index of the original sample, so leaving one out does not shift
  // the others.
  const samples = columns.pressure.flatMap((level, i): DataPoint[] => {
    const gh = columns.gh?.[i];
    // Drops samples without a positive pressure or without a height. A height of 0 is valid and
    // stays.
    if (!level || level < 0 || gh === undefined) return [];
    const [temp, dewpoint, rh] = [columns.temp?.[i], columns.dewpoint?.[i], columns.rh?.[i]];
    const [lon, lat, , timestamp] = ascent.trajectory[i] ?? [];
    const wind = { wind_u: columns.wind_u?.[i], wind_v: columns.wind_v?.[i] };
    // Moves the longitude by whole turns to the copy nearest the station: with the station at
    // 179.9, -179.9 becomes 180.1.
    const nearLon = lon && lon + 360 * Math.round((ascent.info.lon - lon) / 360);
    return [withDewpoint({ level, gh, temp, dewpoint, rh, ...wind, lat, lon: nearLon, timestamp })];
  });
  samples.sort(byHeight);

  // Winds are picked after this cut, so one measured above the top pressure does not serve to fill
  // a gap below it.
  const shown = samples.filter(({ level }) => level >= topPressure);
  const windData = shown.filter(hasWind);
  const data = fillWindGaps(shown, windData);
  const pressureToElevation = createPressureToElevation(samples);
  // Places are kept even for samples that were dropped above, and entries without a position are
  // skipped.
  const places = ascent.trajectory.flatMap(([lon, lat] = []) =>
    lon === undefined || lat === undefined ? [] : { lat, lon },
  );
  return {
    ...ascent,
    ...findTemperatureRange(data),
    ...condensationLevels(data, pressureToElevation),
    data,
    allData: data,
    windData,
    pressureToElevation,
    track: unwrapLongitudes(places),
    isCropped: samples.every(({ level }) => level >= 200),
  };
}

/** The station's latest ascent, unless `entry` names another. */
export async function loadAscent(id: string, entry?: AscentEntry): Promise<RadiosondeProfile> {
  // Dots are not encoded, and would climb the path.
  if (/^\.*$/.test(id)) throw new Error(`radiosonde: expected a station's id, got "${id}"`);
  const query = entry ? `?format=${encodeURIComponent(entry.format)}&time=${entry.time}` : '';
  // Encoding keeps the id within one segment of the path, as a slash in it becomes %2F.
  const path = `/obs/measurement/v2/radiosonde/${encodeURIComponent(id)}/1/1${query}`;
  return readAscent((await http.get(path, { shape: ascentShape })).data);
}
