import { createMinifest, getHasteMs, getProductModel } from '../world/models';
import { hashNumber } from '../world/noise';
import { findCyclones, hourMs, type TropicalCyclone } from '../world/atmosphere/systems';
import { weatherAt } from '../world/weatherAt';

const stepMs = 6 * hourMs;
const forecastSteps = 24;
/** hPa against its surroundings from which a cyclone is tracked. */
const trackedDepth = -3;
/** A younger storm has neither a name nor a forecast. */
const namingHours = 30;

/** Names are put together: the first part goes through the alphabet, the ending tells the track. */
const nameStarts =
  'Al Bel Cor Dav El Fen Gal Hal Is Jor Kel Lum Mar Nev Or Pel Ros Sel Tor Ul Ves Wil Zan'.split(' ');
const nameEndings = ['ami', 'ena', 'ito', 'ara', 'oni', 'by', 'ika', 'ua'];

/** `product` is the model whose weather it follows; `drift` leads it astray, in degrees after a day. */
const models = {
  ecmwf: { shortName: 'ECMWF', product: 'ecmwf', drift: 0 },
  gfs: { shortName: 'GFS', product: 'gfs', drift: 0 },
  'weather-next': { shortName: 'WeatherNext', product: 'ecmwf', drift: 0.45 },
};
type ModelId = keyof typeof models;

/** Radii of the cone in km, by hours ahead. */
const defaultCircles = { 12: 50, 24: 75, 36: 100, 48: 125, 72: 185, 96: 260, 120: 380 };

const round = (value: number, decimals: number) => Number(value.toFixed(decimals));
const wrapLon = (lon: number) => ((lon + 540) % 360) - 180;
const startOfHour = (ts: number) => Math.floor(ts / hourMs) * hourMs;
const readId = (id: string) => id.split('-').map(Number) as [track: number, order: number];
const findTracked = (ts: number) => findCyclones(ts).filter(({ depth }) => depth <= trackedDepth);
const findStorm = (id: string, ts: number) => findTracked(ts).find((cyclone) => cyclone.id === id);

function nameStorm({ id, ageHours }: TropicalCyclone): string {
  if (ageHours < namingHours) return '';
  const [track, order] = readId(id);
  return nameStarts[(order + 5 * track) % nameStarts.length]! + nameEndings[track % nameEndings.length]!;
}

/** The pressure in the eye and the strongest wind of the wall around it. */
function measureStorm({ lat, lon, reach }: TropicalCyclone, ts: number) {
  const wall = 0.1 * reach;
  const winds = Array.from({ length: 8 }, (_, i) => {
    const angle = (i * Math.PI) / 4;
    const east = (wall * Math.sin(angle)) / Math.cos((lat * Math.PI) / 180);
    return weatherAt({ lat: lat + wall * Math.cos(angle), lon: wrapLon(lon + east), ts }).windSpeed;
  });
  return {
    time: new Date(ts).toISOString(),
    lat: round(lat, 2),
    lon: round(lon, 2),
    pressure: 100 * Math.round(weatherAt({ lat, lon, ts }).pressure / 100),
    windSpeed: round(Math.max(...winds), 1),
  };
}

/** The active storms as they were observed at the last full hour. */
export function listStorms(now: number) {
  const ts = startOfHour(now);
  const storms = findTracked(ts).map((cyclone) => {
    const { lat, lon, windSpeed } = measureStorm(cyclone, ts);
    const strength = [33.5, 63.5, 82.5, 95.5, 112.5, 136.5].filter(
      (knots) => windSpeed * 1.94384 >= knots,
    ).length;
    return { id: cyclone.id, name: nameStorm(cyclone), lat, lon, windSpeed, strength };
  });
  return {
    storms: storms.sort((first, second) => second.windSpeed - first.windSpeed),
    models: Object.fromEntries(Object.entries(models).map(([id, { shortName }]) => [id, { shortName }])),
    defaultCircles,
  };
}

function observeStorm(id: string, newest: number) {
  const records = [];
  for (let ts = newest; ; ts = Math.ceil(ts / stepMs - 1) * stepMs) {
    const cyclone = findStorm(id, ts);
    if (!cyclone) return records.reverse();
    records.push(measureStorm(cyclone, ts));
  }
}

function forecastStorm(id: string, modelIdentifier: ModelId, now: number) {
  const { product, drift } = models[modelIdentifier];
  const model = getProductModel(product)!;
  const reftime = createMinifest(model, now).ref;
  const refTs = Date.parse(reftime);
  const side = hashNumber(...readId(id)) < 0.5 ? 1 : -1;
  const records = Array.from({ length: forecastSteps + 1 }, (_, step) => refTs + step * stepMs).flatMap(
    (ts) => {
      const seenTs = ts + getHasteMs(model, refTs, ts);
      const cyclone = findStorm(id, seenTs);
      if (!cyclone) return [];
      const astray = side * drift * ((ts - refTs) / (24 * hourMs)) ** 1.2;
      return {
        ...measureStorm(cyclone, seenTs),
        time: new Date(ts).toISOString(),
        lat: round(cyclone.lat + astray, 2),
        lon: round(wrapLon(cyclone.lon + astray), 2),
      };
    },
  );
  return { modelIdentifier, reftime, records };
}

/** The observed track of an active storm and its forecasts. */
export function describeStorm(id: string, now: number) {
  const ts = startOfHour(now);
  const cyclone = findStorm(id, ts);
  if (!cyclone) return undefined;
  const name = nameStorm(cyclone);
  // One model takes up a storm with its name, the others a day later.
  const modelCount = !name ? 0 : cyclone.ageHours < namingHours + 24 ? 1 : Infinity;
  const forecast = (Object.keys(models) as ModelId[]).slice(0, modelCount);
  return {
    id,
    name,
    history: observeStorm(id, ts),
    forecast: forecast.map((model) => forecastStorm(id, model, now)),
  };
}
