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
  return { intervalMs: minutes * minuteMs, delayMs: Math.round(2 + chance * 9) * minuteMs };
}

/** Time of the newest report that has arrived. */
export function findLatestReport(site: Site, now: number): number {
  const { intervalMs, delayMs } = getPace(site);
  let ts = Math.floor((now - delayMs) / intervalMs) * intervalMs;
  while (isOffAir(site, ts)) ts -= intervalMs;
  return ts;
}

export const observe = ({ lat, lon }: Site, ts: number): Weather => weatherAt({ lat, lon, ts });

const oneDecimal = (value: number) => Math.round(value * 10) / 10;

/** Present weather as airports write it, such as `-RA` or `+TSRA`; nothing in dry weather. */
export function describePresentWeather({
  rain,
  snowfall,
  lightning,
  fog,
  visibility,
  temperature,
}: Weather): string {
  const isWet = rain > 0.05;
  if (!isWet) return fog > 0.5 && visibility < 1000 ? 'FG' : visibility < 5000 ? 'BR' : '';
  const strength = rain < 0.8 ? '-' : rain > 4 ? '+' : '';
  const share = snowfall / rain;
  const fall =
    share > 0.6 ? 'SN' : share > 0.2 ? 'RASN' : temperature < 272.5 ? 'FZRA' : rain < 0.15 ? 'DZ' : 'RA';
  return `${strength}${lightning > 0.05 ? 'TS' : ''}${fall}`;
}

/** Ceiling in feet: the base of a cloud cover of more than half the sky. */
function findCeilingFeet({ cloudBase, lowClouds, middleClouds }: Weather): number {
  return cloudBase !== undefined && Math.max(lowClouds, middleClouds) > 0.5 ? cloudBase / 0.3048 : Infinity;
}

export function findFlightCategory(weather: Weather): 'V' | 'M' | 'I' | 'L' {
  const ceiling = findCeilingFeet(weather);
  const miles = weather.visibility / 1609;
  if (ceiling < 500 || miles < 1) return 'L';
  if (ceiling < 1000 || miles < 3) return 'I';
  return ceiling <= 3000 || miles <= 5 ? 'M' : 'V';
}

const two = (value: number) => String(Math.round(value)).padStart(2, '0');

/** The report of an airport in the form that pilots read. */
export function writeMetar(icao: string, weather: Weather, ts: number): string {
  const time = new Date(ts);
  const knots = weather.windSpeed * 1.944;
  const gust = weather.gust * 1.944;
  const direction = String((Math.round(weather.windDirection / 10) * 10 || 360) % 361).padStart(3, '0');
  const wind =
    knots < 1 ? '00000KT' : `${direction}${two(knots)}${gust > knots + 10 ? `G${two(gust)}` : ''}KT`;
  const metres =
    weather.visibility >= 9999 ? 9999 : Math.max(Math.floor(weather.visibility / 100) * 100, 100);
  const base =
    weather.cloudBase === undefined ? undefined : Math.max(Math.round(weather.cloudBase / 30.48), 1);
  const cover = Math.max(weather.lowClouds, weather.middleClouds);
  const amount = cover > 0.9 ? 'OVC' : cover > 0.6 ? 'BKN' : cover > 0.35 ? 'SCT' : 'FEW';
  const clouds =
    base === undefined || cover < 0.1
      ? 'NSC'
      : `${amount}${String(base).padStart(3, '0')}${weather.lightning > 0.05 ? 'CB' : ''}`;
  const celsius = (kelvin: number) => {
    const value = Math.round(kelvin - 273.15);
    return `${value < 0 ? 'M' : ''}${two(Math.abs(value))}`;
  };
  return [
    icao,
    `${two(time.getUTCDate())}${two(time.getUTCHours())}${two(time.getUTCMinutes())}Z`,
    wind,
    ...(metres === 9999 && clouds === 'NSC' && !describePresentWeather(weather)
      ? ['CAVOK']
      : [String(metres).padStart(4, '0'), describePresentWeather(weather), clouds]),
    `${celsius(weather.temperature)}/${celsius(weather.dewPoint)}`,
    `Q${String(Math.round(weather.pressure / 100)).padStart(4, '0')}`,
  ]
    .filter(Boolean)
    .join(' ')
    .concat('=');
}

/** Newest values of a weather station, in the units of its record. */
export function readStation(site: Site, now: number) {
  const ts = findLatestReport(site, now);
  const weather = observe(site, ts);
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
