/*
 * Decides which report of a site is the newest at a given moment and reads the world's weather for
 * it. Interval and delay set the newest time, and outages push it further back. The marker's
 * values are taken at that time, except rain, which some stations report less often.
 */
import { describePresentWeather } from '../airports/reportGroups';
import type { Weather } from '../world/weatherAt';
import { weatherAt } from '../world/weatherAt';
import { isOffAir } from './outages';
import { readLatestRain } from './rainGauge';
import type { Site } from './sites';

export const minuteMs = 60_000;
export const hourMs = 60 * minuteMs;

/** How often a site reports, and how long a report takes to arrive. */
export function getPace({ kind, chance }: Site): { intervalMs: number; delayMs: number } {
  const minutes =
    { ad: 30, wmo: 60, buoy: 60, ship: 180, madis: 15, pws: 10, airq: 60 }[kind as string] ?? 60;
  // From 2 to 11 whole minutes, fixed for each site: a chance of 0.5 gives 6.5, rounded to 7.
  return { intervalMs: minutes * minuteMs, delayMs: Math.round(2 + chance * 9) * minuteMs };
}

/** Time of the newest report that has arrived. */
export function findLatestReport(site: Site, now: number): number {
  const { intervalMs, delayMs } = getPace(site);
  // With an hourly pace and a delay of 7 minutes, 12:40 gives 12:00, but 12:05 still gives 11:00.
  let ts = Math.floor((now - delayMs) / intervalMs) * intervalMs;
  while (isOffAir(site, ts)) ts -= intervalMs;
  return ts;
}

export const observe = ({ lat, lon }: Site, ts: number): Weather => weatherAt({ lat, lon, ts });

const oneDecimal = (value: number) => Math.round(value * 10) / 10;

/** Newest values of a weather station, in the units of its record. */
export function readStation(site: Site, now: number) {
  const ts = findLatestReport(site, now);
  const weather = observe(site, ts);
  // Stations that tell sums may have none at `ts`; the search then goes back hour by hour, so this
  // amount can be older than `diff` says.
  const rain = readLatestRain(site, ts, weather.rain);
  return {
    id: site.id,
    type: site.kind,
    name: site.name,
    lat: site.lat,
    lon: site.lon,
    elevation: site.elevation,
    diff: Math.round((now - ts) / minuteMs),
    temp: oneDecimal(weather.temperature - 273.15),
    dew_point: oneDecimal(weather.dewPoint - 273.15),
    rh: Math.round(weather.humidity * 100),
    wind: oneDecimal(weather.windSpeed),
    gust: oneDecimal(weather.gust),
    dir: Math.round(weather.windDirection / 10) * 10,
    qnh: Math.round(weather.pressure / 100),
    precip: rain?.amount ?? null,
    precip_time: rain?.hours ?? 1,
    wx_icon: site.kind === 'ad' || site.kind === 'wmo' ? describePresentWeather(weather) || null : null,
  };
}
