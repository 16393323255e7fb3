/*
 * Turns a route and a travel time into forecast data: one function samples the terrain along the
 * way, the other builds a table of weather with one array per field and one entry per sampled
 * place. buildRouteForecast picks the run, spaces the places, gives each a forecast step and
 * merges what readSurface, readSea and readLevels return for the view. The arrays in `data` run
 * parallel to `distances`, `bearings` and `timestamps`, which holds only while every place of a
 * view yields the same names.
 */
import { findIcon, round, sumPrecipitation, type Run } from './forecastColumns';
import type { LevelIdent } from '../levels';
import { createMinifest, getProductModel, listSteps } from '../models';
import { precipitation } from '../atmosphere/precipitation';
import { measureRoute, sampleRoute, type RoutePoints } from './routeSamples';
import { kelvin } from '../atmosphere/temperatures';
import { elevationAt, landShareAt } from '../terrain';
import { directionFrom, hazardsAt, wavesAt, weatherAt, type PlaceAndTime, type Weather } from '../weatherAt';

export const routeViews = ['boat', 'vfr', 'ifr', 'airgram'] as const;

export interface RouteForecastRequest {
  view: (typeof routeViews)[number];
  points: RoutePoints;
  departureTs: number;
  arrivalTs: number;
  /**
   * Decides which run is the newest: the main one when `refTs` is absent, and that of the waves in
   * any case.
   */
  now: number;
  /** Reference time of the run; the newest one without it. */
  refTs?: number;
}

type Column = Record<string, number | string | null>;

/**
 * The number is fixed, so the spacing grows with the route: 299 km give a sample for each
 * kilometre.
 */
const elevationSamples = 300;
const columnSpacingM = 10_000;
const [fewestColumns, mostColumns] = [24, 42];
/** A column's precipitation is that of so many hours before it, as in the point forecast's table. */
const precipitationHours = 3;

const lowLevels: LevelIdent[] = ['950h', '925h', '900h', '850h', '800h', '700h'];
const allLevels: LevelIdent[] = [...lowLevels, '600h', '500h', '400h', '300h', '250h', '200h', '150h'];

const thunderCodes: Record<number, string> = {
  [precipitation.lightThunder]: 'LGTH',
  [precipitation.thunder]: 'TH',
  [precipitation.heavyThunder]: 'HVTH',
};

/**
 * Places with less than a fifth of land count as water and lie at 0.
 */
const getTerrainHeight = (lat: number, lon: number) =>
  landShareAt(lat, lon) < 0.2 ? 0 : Math.round(elevationAt(lat, lon));

export function buildRouteElevation(points: RoutePoints) {
  const samples = sampleRoute(points, elevationSamples);
  const elevations = samples.map(({ lat, lon }) => getTerrainHeight(lat, lon));
  // `slice(1)` shifts the list by one, so `elevations[i]` is the sample before `height`. Heights
  // of 0, 50 and 20 give steps of 50 and -30, thus a gain of 50 and a loss of 30, both positive.
  const steps = elevations.slice(1).map((height, i) => height - elevations[i]!);
  return {
    distances: samples.map(({ distance }) => Math.round(distance)),
    elevations,
    min: Math.min(...elevations),
    max: Math.max(...elevations),
    gain: steps.reduce((sum, step) => sum + Math.max(step, 0), 0),
    loss: steps.reduce((sum, step) => sum + Math.max(-step, 0), 0),
  };
}

/**
 * Thunder outranks fog, and fog counts only above 0.5. Codes that are not of thunder find nothing
 * in the table and fall through to the fog or to null.
 */
function findWarning({ precipitationCode, fog, temperature }: Weather): string | null {
  if (fog <= 0.5) return thunderCodes[precipitationCode] ?? null;
  return thunderCodes[precipitationCode] ?? (temperature < kelvin ? 'FZFG' : 'FG');
}

function readSurface(place: PlaceAndTime, run: Run): Column {
  const weather = weatherAt(place);
  // `rain` includes the snow, as the subtraction for `convprecip` shows. The icon wants an hourly
  // rate and the share of snow: 6 in 3 hours with 1.5 of snow become 2 and 0.25. A dry place gets
  // a share of 0 instead of dividing by zero.
  const { rain, showers, snow } = sumPrecipitation(run, place.lat, place.lon, place.ts, precipitationHours);
  const terrain = getTerrainHeight(place.lat, place.lon);
  return {
    icon: findIcon(weather, rain / precipitationHours, rain > 0 ? snow / rain : 0),
    temp: round(weather.temperature, 2),
    wind: round(weather.windSpeed, 2),
    gust: round(weather.gust, 2),
    windDir: Math.round(weather.windDirection) % 360,
    precip: round(rain, 2),
    snowprecip: round(snow, 2),
    // Showers of snow count as snow.
    convprecip: round(Math.max(Math.min(showers, rain - snow), 0), 2),
    warn: findWarning(weather),
    vis: Math.round(weather.visibility),
    cbase: weather.cloudBase === undefined ? null : Math.round(weather.cloudBase + terrain),
    ctop: weather.cloudTop === undefined ? null : Math.round(weather.cloudTop),
    deg0: Math.max(Math.round(weather.freezingLevel - terrain), 0),
  };
}

function readSea({ lat, lon, ts }: PlaceAndTime, now: number): Column {
  // Both names must be present on land too, or the wave arrays would become shorter than the
  // others.
  if (landShareAt(lat, lon) > 0.5) return { waves: null, wavesDir: null };
  const model = getProductModel('ecmwfWaves')!;
  // Waves come from a model with runs of its own, so the reference time of the main run is not
  // used here.
  const refTs = Date.parse(createMinifest(model, now).ref);
  const { height, east, north } = wavesAt({ lat, lon, ts, model: { directory: model.directory, refTs } });
  // North is 360: a direction of 0 stands for none.
  return { waves: round(height, 2), wavesDir: Math.round(directionFrom(east, north)) || 360 };
}

/**
 * `levels` must contain 950h: the temperature at 1000h is worked out from that entry once the loop
 * has filled it, and would be NaN without it. With 285 at 975h and 283.5 at 950h it becomes 286.5.
 */
function readLevels(place: PlaceAndTime, levels: LevelIdent[]): Column {
  const column: Column = {};
  const put = (level: string, { temperature, windEast, windNorth, humidity }: Weather) => {
    column[`temp-${level}`] = round(temperature, 2);
    column[`wind_u-${level}`] = round(windEast, 2);
    column[`wind_v-${level}`] = round(windNorth, 2);
    column[`rh-${level}`] = Math.round(humidity * 100);
  };
  for (const level of levels) {
    put(level, weatherAt({ ...place, level }));
    const { icing, turbulence } = hazardsAt({ ...place, level });
    // Values that round to 0 become null, so 0.4 is stored as no icing at all.
    column[`icing-${level}`] = Math.round(icing) || null;
    column[`turbulence-${level}`] = Math.round(turbulence) || null;
  }
  // The world has no such level: its temperature goes on from the two above it.
  const temperature = 2 * weatherAt({ ...place, level: '975h' }).temperature - Number(column['temp-950h']);
  // Wind and humidity are those at 100 m; `temperature` comes after the spread so that it replaces
  // the one from there.
  put('1000h', { ...weatherAt({ ...place, level: '100m' }), temperature });
  return column;
}

/** The weather along a route, each place at the forecast step nearest to the time at which the trip passes it. */
export function buildRouteForecast({
  view,
  points,
  departureTs,
  arrivalTs,
  now,
  refTs,
}: RouteForecastRequest) {
  const model = getProductModel('ecmwf')!;
  const run: Run = { model, refTs: refTs ?? Date.parse(createMinifest(model, now).ref) };
  const steps = listSteps(run.model, run.refTs);
  // One column for every 10 km within the two limits: 300 km give 30 columns, 100 km give 24
  // instead of 10, and 1000 km give 42 instead of 100.
  const count = Math.min(
    Math.max(Math.ceil(measureRoute(points) / columnSpacingM), fewestColumns),
    mostColumns,
  );
  const samples = sampleRoute(points, count);
  // Equal distances get equal shares of the time, so the trip has a constant speed. The lower
  // limit of `count` keeps the divisor above zero.
  const passings = samples.map((_, i) => departureTs + ((arrivalTs - departureTs) * i) / (count - 1));
  // On a tie `<=` lets the step later in the list win: between steps at 93 and 96 hours, a passing
  // at 94.5 gets 96.
  const timestamps = passings.map((ts) =>
    steps.reduce((best, step) => (Math.abs(step - ts) <= Math.abs(best - ts) ? step : best)),
  );

  const data: Record<string, Column[string][]> = {};
  samples.forEach(({ lat, lon }, i) => {
    const place = { lat, lon, ts: timestamps[i]!, model: { directory: model.directory, refTs: run.refTs } };
    // The airgram has no surface fields, the boat has no levels, and ifr and airgram share the
    // full list of levels. Spreading `false` adds nothing.
    const column = {
      ...(view !== 'airgram' && readSurface(place, run)),
      ...(view === 'boat' ? readSea(place, now) : readLevels(place, view === 'vfr' ? lowLevels : allLevels)),
    };
    for (const [name, value] of Object.entries(column)) (data[name] ??= []).push(value ?? null);
  });

  // Places passed after the run's last step get the weather of that step; this marks the first of
  // them. Index 0 is a valid result, hence the test for `>= 0`, and the field is left out when the
  // run covers the whole trip.
  const firstClampedIndex = passings.findIndex((ts) => ts > steps.at(-1)!);
  return {
    distances: samples.map(({ distance }) => Math.round(distance)),
    bearings: samples.map(({ bearing }) => round(bearing, 1)),
    timestamps,
    ...(firstClampedIndex >= 0 && { firstClampedIndex }),
    data,
  };
}
