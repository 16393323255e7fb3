import { findSunTimes } from '../world/sun';
import { findMidnight, findOffsetMinutes, findTimeZone, weekdays } from '../world/timeZones';
import { pollutants, readAirQuality } from './airQuality';
import {
  describePresentWeather,
  findFlightCategory,
  findLatestReport,
  getPace,
  hourMs,
  minuteMs,
  observe,
} from './observe';
import type { Site } from './sites';

const dayMs = 24 * hourMs;
type Columns = Record<string, (number | string | null)[]>;

const stationTypes: Record<string, string> = {
  ad: 'Airport METAR station',
  wmo: 'SYNOP station',
  madis: 'Madis station',
  pws: 'Personal weather station',
  buoy: 'Buoy',
  ship: 'Ship',
  airq: 'Air quality sensor',
};

/** Every report of a site between two times, as parallel columns. */
function measure(site: Site, from: number, to: number): Columns {
  const times: number[] = [];
  for (let ts = from; ts <= to; ts += getPace(site).intervalMs) times.push(ts);
  const round = (value: number, digits = 1) => Math.round(value * 10 ** digits) / 10 ** digits;
  if (site.kind === 'airq') {
    const reports = times.map((ts) => readAirQuality(site, ts));
    return {
      ts: times,
      ...Object.fromEntries(
        pollutants.flatMap((pollutant) => [
          [pollutant, reports.map(({ values }) => values[pollutant])],
          [`${pollutant}_aqi`, reports.map(({ indices }) => indices[pollutant])],
        ]),
      ),
    };
  }
  const reports = times.map((ts) => observe(site, ts));
  const columns: Columns = {
    ts: times,
    temp: reports.map(({ temperature }) => round(temperature)),
    dewPoint: reports.map(({ dewPoint }) => round(dewPoint)),
    wind: reports.map(({ windSpeed }) => round(windSpeed)),
    gust: reports.map(({ gust }) => round(gust)),
    windDir: reports.map(({ windDirection }) => Math.round(windDirection / 10) * 10),
    pressure: reports.map(({ pressure }) => Math.round(pressure)),
    rh: reports.map(({ humidity }) => Math.round(humidity * 100)),
  };
  if (site.kind === 'ad' || site.kind === 'wmo') {
    columns.visibility = reports.map(({ visibility }) => Math.min(Math.round(visibility / 100) * 100, 9999));
    columns.weathercode = reports.map((weather) => describePresentWeather(weather) || null);
  }
  if (site.kind === 'ad') columns.category = reports.map(findFlightCategory);
  if (site.kind !== 'ad' && site.kind !== 'buoy' && site.kind !== 'ship') {
    const hours = getPace(site).intervalMs / hourMs;
    columns.precip = reports.map(({ rain }) => round(rain * hours));
    columns.precipTime = times.map(() => hours);
  }
  if (site.kind === 'pws') {
    columns.solar_radiation = reports.map(({ solarPower }) => Math.round(solarPower));
    columns.uv = reports.map(({ uvIndex }) => round(uvIndex));
  }
  return columns;
}

/** The days up to today at the site, oldest first. */
function listDays(zone: string, days: number, now: number) {
  return Array.from({ length: days }, (_, i) => {
    const start = findMidnight(zone, now - (days - 1 - i) * dayMs);
    const local = new Date(start + findOffsetMinutes(zone, start + dayMs / 2) * minuteMs + dayMs / 2);
    return {
      date: local.toISOString().slice(0, 10),
      weekday: weekdays[local.getUTCDay()]!,
      day: local.getUTCDate(),
      timestamp: start,
      end: findMidnight(zone, start + 1.5 * dayMs),
    };
  });
}

function listColumns(zone: string, start: number, end: number) {
  const ts: number[] = [];
  for (let time = start; time < end; time += 3 * hourMs) ts.push(time);
  const local = ts.map((time) => new Date(time + findOffsetMinutes(zone, time) * minuteMs));
  return {
    ts,
    hour: local.map((time) => time.getUTCHours()),
    day: local.map((time) => time.getUTCDate()),
  };
}

/** The measurements of the last days; with `after` only those that came later, and the one of that time again. */
export function buildMeasurements(site: Site, days: number, now: number, after?: number) {
  const zone = findTimeZone(site.lat, site.lon);
  const list = listDays(zone, days, now);
  const latest = findLatestReport(site, now);
  const { intervalMs, delayMs } = getPace(site);
  const firstTs = Math.ceil(Math.max(list[0]!.timestamp, after ?? 0) / intervalMs) * intervalMs;
  const from = Math.min(firstTs, latest);
  const { sunrise, sunset } = findSunTimes(site.lat, site.lon, findMidnight(zone, now));
  return {
    header: {
      id: site.id.slice(site.id.indexOf('-') + 1),
      type: site.kind,
      name: site.name,
      lat: site.lat,
      lon: site.lon,
      elevation: site.elevation,
      stationType: stationTypes[site.kind],
      observation: { avgFreqMin: intervalMs / minuteMs, avgDelayMin: delayMs / minuteMs },
    },
    data: measure(site, from, latest),
    summary: Object.fromEntries(list.map((day) => [day.date, day])),
    segments: [{ start: from, end: latest }],
    celestial: {
      sunriseTs: sunrise,
      sunsetTs: sunset,
      TZoffset: findOffsetMinutes(zone, now) / 60,
      TZname: zone,
    },
    calData: listColumns(zone, list[0]!.timestamp, list.at(-1)!.end),
  };
}
