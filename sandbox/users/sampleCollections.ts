/*
 * Makes the favourites and alerts that a sample member starts with. Times are set relative to
 * `now`, and places come from the station lists, so the items agree with the rest of the sandbox.
 * One alert is fitted to the forecast itself. The items are built anew at each call and nothing is
 * kept here.
 */
import { findAlertRun } from '../stations/findAlertTimes';
import { findNearestSites, findSite, type Site } from '../stations/sites';
import { runWeather } from '../world/products/forecastColumns';

type Item = Record<string, unknown>;

const hourMs = 3_600_000;
const zermatt = { lat: 46.021, lon: 7.749 };

const describeSite = ({ name, lat, lon, countryCode }: Site) => ({
  title: name,
  lat,
  lon,
  cc: countryCode.toLowerCase(),
});

function listFavourites(now: number): Item[] {
  const findNearBern = (group: string) => findNearestSites(group, 46.948, 7.447, 40).map(({ site }) => site);
  // The station list has other kinds as well, such as the airport below, so the first "wmo" site
  // is picked. Without one near Bern this would throw.
  const station = findNearBern('stations').find(({ kind }) => kind === 'wmo')!;
  const [sensor] = findNearBern('airq') as [Site];
  const [webcam] = findNearBern('cams') as [Site];
  const route = 'vfr/47.4581,8.5481;46.6800,7.8800;46.2192,7.3267';
  return [
    { type: 'fav', ...zermatt, title: 'Zermatt', cc: 'ch', pin2top: now },
    { type: 'airport', ...describeSite(findSite('stations', 'ad-LSZH')!), icao: 'LSZH' },
    { type: 'station', ...describeSite(station), stationId: station.id },
    { type: 'station', ...describeSite(sensor), title: `${sensor.name} air`, stationId: sensor.id },
    { type: 'webcam', ...describeSite(webcam), title: `${webcam.name} webcam`, webcamId: Number(webcam.id) },
    { type: 'route', lat: 47.458, lon: 8.548, title: 'Zurich to Sion', cc: 'ch', route },
  ].map((favourite, index) => ({
    ...favourite,
    updated: now - 30 * hourMs,
    // The start screen has a tile for every kind but routes.
    pin2homepage: favourite.type === 'route' ? 0 : now - (10 - index) * hourMs,
  }));
}

/** The mildest quarter of the next three days, so that the alert is triggered in any season. */
function findMildRange(now: number) {
  const run = findAlertRun(null, now);
  const stepMs = 3 * hourMs;
  // Covers 24 steps of three hours, beginning with the next full step: at 10:20 UTC the first is
  // 12:00.
  const temperatures = Array.from({ length: 24 }, (_, step) => {
    return runWeather(run, zermatt.lat, zermatt.lon, (Math.ceil(now / stepMs) + step) * stepMs).temperature;
  }).sort((a, b) => a - b);
  // In ascending order, index 18 leaves six of the 24 values at or above it. Rounding down to a
  // whole degree Celsius keeps that value inside the range: 281.4 K is 8.25 °C, so the range
  // starts at 8 °C, or 281.15 K.
  const from = Math.floor(temperatures[18]! - 273.15) + 273.15;
  return { from, to: from + 15 };
}

function listAlerts(now: number): Item[] {
  // Seven days and eight windows of three hours cover the whole week, so this condition excludes
  // no hour.
  const anyTime = {
    type: 'time',
    days: ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'],
    hours: [0, 3, 6, 9, 12, 15, 18, 21].map((from) => ({ from, to: from + 3 })),
    minDurationHours: 3,
    rangeDays: { from: 1, to: 5 },
  };
  const forecast = (description: string, conditions: Item[]) => ({
    type: 'forecast',
    model: null,
    suspended: false,
    hasCustomDescription: true,
    description,
    conditions,
  });
  const inZermatt = { ...zermatt, locationName: 'Zermatt' };
  const swell = { type: 'swell', rangeSwellMeters: { from: 1, to: 3 }, directions: ['W', 'NW'] };
  // 35 m/s is 126 km/h, so this alert is there to stay quiet in nearly any weather.
  const gale = { type: 'wind', rangeWindMetersPerSecond: { from: 35, to: 40 }, directions: ['S'] };
  return [
    {
      type: 'live',
      lat: 47.269,
      lon: 11.404,
      locationName: 'Innsbruck',
      description: 'Storms, Heavy rain',
      suspended: false,
      services: { storms: { enabled: true }, rain: { enabled: true } },
    },
    {
      ...forecast('Swell for the weekend', [swell, anyTime]),
      lat: 43.67,
      lon: -1.46,
      locationName: 'Hossegor',
      suspended: true,
    },
    { ...forecast('Foehn storm on the ridge', [anyTime, gale]), ...inZermatt },
    {
      ...forecast('Mild enough for the summit', [
        { type: 'temperature', rangeKelvin: findMildRange(now) },
        anyTime,
      ]),
      ...inZermatt,
    },
  ];
}

/** What a member of the sample organisations finds in a collection at first. */
export function listSampleItems(collection: string, now: number): Item[] {
  // A collection of any other name starts empty.
  if (collection === 'favs') return listFavourites(now);
  return collection === 'alerts' ? listAlerts(now) : [];
}
