/*
 * Turns some days at one site into parallel columns of reports, with a summary of each day, the
 * unbroken stretches of reporting, sun times and a three-hour calendar. The list of report times
 * comes first: it runs on the site's own interval up to the newest report that has arrived and
 * leaves out outages. Columns, daily maxima and segments all derive from that list, so an index
 * means the same report in each column.
 */
import { describePresentWeather, findFlightCategory, reportVisibility } from '../airports/reportGroups';
import { findSunTimes } from '../world/sun';
import { findMidnight, findOffsetMinutes, findTimeZone, weekdays } from '../world/timeZones';
import { describeSensor, readSensor } from './airQuality';
import { findLatestReport, getPace, hourMs, minuteMs, observe } from './observe';
import { isOffAir } from './outages';
import { hasRainGauge, readRainGauge } from './rainGauge';
import type { Site } from './sites';

const dayMs = 24 * hourMs;
type Columns = Record<string, (number | string | null)[]>;

/** The reports of a site at these times, as parallel columns. */
function measure(site: Site, times: number[]): Columns {
  if (site.kind === 'airq') {
    const reports = times.map((ts) => readSensor(site, ts));
    // Sensors differ in what they measure, so only the keys of this one become columns, each with
    // its `_aqi` partner.
    const keys = describeSensor(site).measured.flatMap((key) => [key, `${key}_aqi`]);
    return { ts: times, ...Object.fromEntries(keys.map((key) => [key, reports.map((at) => at[key]!)])) };
  }
  const round = (value: number) => Math.round(value * 10) / 10;
  // Thermometers tell tenths of °C, and so do the stations' markers.
  const roundKelvin = (kelvin: number) => round(kelvin - 273.15) + 273.15;
  const reports = times.map((ts) => observe(site, ts));
  const columns: Columns = {
    ts: times,
    temp: reports.map(({ temperature }) => roundKelvin(temperature)),
    dewPoint: reports.map(({ dewPoint }) => roundKelvin(dewPoint)),
    wind: reports.map(({ windSpeed }) => round(windSpeed)),
    gust: reports.map(({ gust }) => round(gust)),
    windDir: reports.map(({ windDirection }) => Math.round(windDirection / 10) * 10),
    pressure: reports.map(({ pressure }) => Math.round(pressure)),
    rh: reports.map(({ humidity }) => Math.round(humidity * 100)),
  };
  if (site.kind === 'ad' || site.kind === 'wmo') {
    columns.visibility = reports.map(reportVisibility);
    columns.weathercode = reports.map((weather) => describePresentWeather(weather) || null);
  }
  if (site.kind === 'ad') columns.category = reports.map(findFlightCategory);
  if (hasRainGauge(site)) {
    // `rain` is the rate at that time; stations that tell sums ignore it and report only at some
    // hours, which leaves null in both columns in between.
    const fallen = reports.map(({ rain }, i) => readRainGauge(site, times[i]!, rain));
    columns.precip = fallen.map((report) => report?.amount ?? null);
    columns.precipTime = fallen.map((report) => report?.hours ?? null);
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
    // Shifting to local noon lets the UTC getters read the local calendar: a winter day in Zurich
    // starts at 23:00 UTC, and 1 + 12 hours later it is noon of the right date. `end` looks 36
    // hours on, which falls into the next day even if this one has 23 or 25 hours.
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

function listSegments(times: number[], intervalMs: number) {
  const segments: { start: number; end: number }[] = [];
  for (const ts of times) {
    const last = segments.at(-1);
    // Times must ascend. At a 10-minute interval, 0, 10, 20 and 50 give 0 to 20 and 50 to 50: a
    // lone report is a segment of no length.
    if (last?.end === ts - intervalMs) last.end = ts;
    else segments.push({ start: ts, end: ts });
  }
  return segments;
}

/** The measurements of the last days; with `after` only those that came later, and the one of that time again. */
export function buildMeasurements(site: Site, days: number, now: number, after = 0) {
  const zone = findTimeZone(site.lat, site.lon);
  const list = listDays(zone, days, now);
  const latest = findLatestReport(site, now);
  const { intervalMs } = getPace(site);
  // Report times are multiples of the interval, so rounding up keeps `after` itself if it is one;
  // at ten minutes, 12:25 becomes 12:30.
  const firstTs = Math.ceil(Math.max(list[0]!.timestamp, after) / intervalMs) * intervalMs;
  const times: number[] = [];
  // Starting no later than `latest`, which is never off the air, keeps at least one report in the
  // table, even when `after` is newer or the day has just begun.
  for (let ts = Math.min(firstTs, latest); ts <= latest; ts += intervalMs) {
    if (!isOffAir(site, ts)) times.push(ts);
  }
  const data = measure(site, times);
  const summaries = list.map((day) => {
    // Air sensors have no `temp`, and a day may lack reports; `Math.max` of nothing would be
    // -Infinity, so the maximum stays undefined. With `after` it covers only the reports listed.
    const temps = (data.temp ?? []).filter((_, i) => times[i]! >= day.timestamp && times[i]! < day.end);
    return [
      day.date,
      { ...day, tempMax: temps.length ? Math.max(...(temps as number[])) : undefined },
    ] as const;
  });
  const { sunrise, sunset } = findSunTimes(site.lat, site.lon, findMidnight(zone, now));
  return {
    data,
    summary: Object.fromEntries(summaries),
    segments: listSegments(times, intervalMs),
    celestial: {
      sunriseTs: sunrise,
      sunsetTs: sunset,
      TZoffset: findOffsetMinutes(zone, now) / 60,
      TZname: zone,
    },
    calData: listColumns(zone, list[0]!.timestamp, list.at(-1)!.end),
  };
}
