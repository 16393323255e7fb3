/*
 * Turns readings of weather, sea and air at one place into named arrays that share a time axis.
 * `buildSurfaceColumns` lays down `ts` and the basic columns; `addWaves` and `addPollution` then
 * extend that same object in place and walk its `ts`, so they have to come after it.
 * `buildProfile` makes a separate set for heights, driven by lists of fields. Both builders take
 * `runs` and `times` as parallel arrays, entry `i` of one belonging to entry `i` of the other, so
 * a single table can join several model runs.
 */
import { createAir, readAir } from '../atmosphere/air';
import { readGround } from '../ground';
import { levelIdents, type LevelIdent } from '../levels';
import { getHasteMs, type Model } from '../models';
import { getMoment } from '../moment';
import { createPollution, readPollen, readPollution, type PollenKind } from '../atmosphere/pollution';
import { precipitation } from '../atmosphere/precipitation';
import { readWaves, wavePower, type WaveKind, type Waves } from '../sea';
import { getMoonPhase, isSunUp } from '../sun';
import { hourMs } from '../atmosphere/systems';
import { findOffsetMinutes } from '../timeZones';
import { directionFrom, weatherAt, type Weather } from '../weatherAt';

/**
 * A null is a gap: the quantity does not exist there, as with waves on land, which differs from a
 * zero.
 */
type Column = (number | null)[];
/** Columns of one length by name; `ts` is the time axis. */
export type Columns = Record<string, Column>;

export const profileLevels = levelIdents.filter((ident) => ident !== '100m' && ident !== '10h');
/**
 * Gives back a number and not text, so trailing zeros vanish: 281.50 becomes 281.5.
 */
export const round = (value: number, digits: number) => Number(value.toFixed(digits));

/** Number of the picture that shows this weather. */
export function findIcon(
  weather: Pick<Weather, 'clouds' | 'fog' | 'lightning' | 'showers'>,
  rainPerHour: number,
  snowShare: number,
): number {
  const { clouds, fog, lightning, showers } = weather;
  // The cover is added to the first number of a group of three pictures. With clouds 0.8, 0.5 mm
  // an hour, showers 0.1 and no snow, cover is 2 and showers stay below 0.3, so the result is 5 +
  // 2 = 7.
  const cover = clouds < 0.4 ? 0 : clouds < 0.78 ? 1 : 2;
  // Thunder is tested before plain rain, as its rain would satisfy the next condition too.
  // Lightning without enough rain falls through to the dry pictures.
  if (lightning > 0.15 && rainPerHour > 0.15)
    return cover < 2 ? 21 : snowShare > 0.7 ? 15 : snowShare > 0.3 ? 16 : 14;
  if (rainPerHour > 0.12) {
    if (snowShare > 0.7) return 8 + cover;
    if (snowShare > 0.3) return 11 + cover;
    return showers > 0.6 * rainPerHour ? 18 + cover : 5 + cover;
  }
  // Reached only when it is nearly dry, so rain takes precedence over fog.
  if (fog > 0.5) return clouds > 0.5 ? 17 : 22;
  return clouds < 0.12 ? 1 : clouds < 0.4 ? 2 : clouds < 0.78 ? 3 : 4;
}

/** The temperature that people feel in wind or damp heat, in K. */
function feltTemperature({ temperature, windSpeed, humidity }: Weather): number {
  const celsius = temperature - 273.15;
  const kmh = windSpeed * 3.6;
  // Wind chill is worked out in °C and km/h, hence the conversions. At 0 °C and 10 m/s, `kmh` is
  // 36 and `chill` about 1.774, which gives roughly -7 °C, or 266.1 K.
  if (celsius < 10 && kmh > 5) {
    const chill = kmh ** 0.16;
    return 273.15 + 13.12 + 0.6215 * celsius - 11.37 * chill + 0.3965 * celsius * chill;
  }
  if (celsius > 24) {
    // Vapour pressure in hPa; `humidity` is a share from 0 to 1. At 30 °C, 0.6 and 2 m/s it is
    // about 25.4, which adds 8.4 and loses 1 and 4: some 3.4 K warmer than the air.
    const vapour = humidity * 6.105 * Math.exp((17.27 * celsius) / (237.7 + celsius));
    return temperature + 0.33 * vapour - 0.5 * windSpeed - 4;
  }
  return temperature;
}

/** Rain codes as the columns write them. */
const columnCodes: Record<number, number> = { [precipitation.freezingRain]: 2, [precipitation.mixedIce]: 3 };

/**
 * 1 by day and 0 by night. A column with the sunset in it gets minus the share before it, one with the sunrise the
 * share before that. Of one that begins and ends alike, the middle tells.
 */
function describeDaylight(lat: number, lon: number, start: number, end: number): number {
  const isDayFirst = isSunUp(lat, lon, start);
  // A winter day can begin and end inside one column of 3 hours. Both ends are dark then, and the
  // middle is what reveals the light.
  if (isSunUp(lat, lon, end) === isDayFirst) return Number(isSunUp(lat, lon, (start + end) / 2));
  let [before, after] = [start, end];
  // Halves the span until the change of light is known to a minute. `before` keeps the state of
  // the start throughout, `after` that of the end.
  while (after - before > 60_000) {
    const middle = (before + after) / 2;
    if (isSunUp(lat, lon, middle) === isDayFirst) before = middle;
    else after = middle;
  }
  // The limits keep the share apart from 0 and 1, which mean a whole night or day. In a column
  // from 6 to 9 o'clock, a sunrise at 7:30 gives 0.5 and a sunset then gives -0.5.
  const turn = round(Math.min(Math.max((before - start) / (end - start), 0.01), 0.99), 2);
  return isDayFirst ? -turn : turn;
}

export interface Run {
  model: Model;
  refTs: number;
}

/**
 * Surface values, sums and profiles all read through here, so what they show for a column comes
 * from the same model and reference time.
 */
export const runWeather = ({ model, refTs }: Run, lat: number, lon: number, ts: number, level?: LevelIdent) =>
  weatherAt({ lat, lon, ts, level, model: { directory: model.directory, refTs } });

/** Millimetres of the hours before `ts`: all of it, the part from showers and the part that falls as snow. */
export function sumPrecipitation(run: Run, lat: number, lon: number, ts: number, hours: number) {
  const sums = { rain: 0, showers: 0, snow: 0 };
  // Samples the middle of each hour and counts its hourly rate for the full hour. For 3 hours it
  // reads 0.5, 1.5 and 2.5 hours before `ts`.
  for (let ago = 0.5; ago < hours; ago++) {
    const within = runWeather(run, lat, lon, ts - ago * hourMs);
    sums.rain += within.rain;
    sums.showers += within.showers;
    sums.snow += within.snowfall;
  }
  return sums;
}

export function buildSurfaceColumns(
  runs: Run[],
  times: number[],
  lat: number,
  lon: number,
  zone: string,
): Columns {
  // The literal types of these names let the compiler check each `columns.x.push` below. A name
  // added here needs its own push in the loop, or its column stays empty.
  const names = [
    'ts',
    'hour',
    'isDay',
    'moonPhase',
    'icon',
    'temperature',
    'feelTemperature',
    'dewPoint',
    'rh',
    'wind',
    'windGust',
    'windDir',
    'precipAmount',
    'precipSnowAmount',
    'precipConvectiveAmount',
    'precipType',
    'cloudBase',
    'pressure',
    'clouds',
    'visibility',
    'uvIndex',
  ] as const;
  const columns = Object.fromEntries(names.map((name) => [name, [] as Column])) as Record<
    (typeof names)[number],
    Column
  >;
  times.forEach((ts, i) => {
    const run = runs[i]!;
    // The first column has no predecessor and borrows the distance to the next. With a single time
    // that distance is NaN, and `|| 1` makes it one hour.
    const hours = i ? (ts - times[i - 1]!) / hourMs : (times[1]! - ts) / hourMs || 1;
    const weather = runWeather(run, lat, lon, ts);
    // The column stands for the time since the one before it.
    const { rain, showers, snow } = sumPrecipitation(run, lat, lon, ts, hours);
    // Looked up for each column, because the clocks may change between two of them.
    const offsetMs = findOffsetMinutes(zone, ts) * 60_000;
    // Tables draw a column from a round hour of the local clock on.
    const start = ts - ((ts + offsetMs) % (hours * hourMs));
    columns.ts.push(ts);
    columns.hour.push(Math.floor((ts + offsetMs) / hourMs) % 24);
    // Daylight covers the span that is drawn, not the hours before `ts` that the rain covers. At
    // UTC+1 a 3-hour column at 12:00 UTC is 13:00 local, so its span runs from 12:00 to 15:00
    // local.
    columns.isDay.push(describeDaylight(lat, lon, start, start + hours * hourMs));
    columns.moonPhase.push(getMoonPhase(ts));
    // The icon wants rain per hour: 6 mm in 3 hours counts as 2. Clouds, fog, lightning and
    // showers are those of the instant. A dry column gets a snow share of 0 rather than 0 / 0.
    columns.icon.push(findIcon(weather, rain / hours, rain > 0 ? snow / rain : 0));
    columns.temperature.push(round(weather.temperature, 2));
    columns.feelTemperature.push(round(feltTemperature(weather), 2));
    columns.dewPoint.push(round(weather.dewPoint, 2));
    columns.rh.push(Math.round(weather.humidity * 100));
    columns.wind.push(round(weather.windSpeed, 2));
    columns.windGust.push(round(weather.gust, 2));
    // 359.6 rounds to 360, which the remainder turns into 0.
    columns.windDir.push(Math.round(weather.windDirection) % 360);
    columns.precipAmount.push(round(rain, 2));
    columns.precipSnowAmount.push(round(snow, 2));
    columns.precipConvectiveAmount.push(round(showers, 2));
    // Up to 0.05 mm counts as dry. Freezing rain and mixed ice go by the code at the instant;
    // otherwise snow has to make up more than half of the column's sum to give 5.
    columns.precipType.push(
      rain > 0.05 ? (columnCodes[weather.precipitationCode] ?? (snow > rain / 2 ? 5 : 1)) : 0,
    );
    columns.cloudBase.push(weather.cloudBase === undefined ? null : Math.round(weather.cloudBase));
    columns.pressure.push(Math.round(weather.pressure));
    columns.clouds.push(Math.round(weather.clouds * 100));
    columns.visibility.push(Math.round(weather.visibility));
    columns.uvIndex.push(round(weather.uvIndex, 1));
  });
  return columns;
}

/**
 * Scratch object that `readWaves` overwrites for each kind, so its values must be copied out
 * before the next call.
 */
const waves: Waves = { height: 0, period: 0, east: 0, north: 0 };

/** Adds the sea's waves, or nothing but gaps on land. */
export function addWaves(columns: Columns, { model, refTs }: Run, lat: number, lon: number) {
  const ground = readGround(lat, lon);
  const air = createAir();
  const kinds: [WaveKind, string][] = [
    ['waves', 'waves'],
    ['wwaves', 'wwaves'],
    ['swell1', 'swell1'],
    ['swell2', 'swell2'],
    ['swell3', 'swell3'],
  ];
  for (const [, name] of kinds) for (const part of ['', 'Dir', 'Period']) columns[name + part] = [];
  columns.swellDir = [];
  columns.wavesPower = [];
  for (const ts of columns.ts!) {
    const moment = getMoment(ts!, getHasteMs(model, refTs, ts!));
    readAir(moment, lat, lon, air);
    for (const [kind, name] of kinds) {
      readWaves(air, ground, moment, kind, waves);
      // Above 0.97 the place counts as land. Gaps are still pushed, since every column must stay
      // as long as `ts`.
      const inland = ground.coast > 0.97;
      columns[name]!.push(inland ? null : round(waves.height, 2));
      columns[`${name}Dir`]!.push(inland ? null : Math.round(directionFrom(waves.east, waves.north)) % 360);
      columns[`${name}Period`]!.push(inland ? null : round(waves.period, 1));
      if (kind === 'waves') columns.wavesPower.push(inland ? null : round(wavePower(waves), 1));
      // Copies the direction pushed just above, so this has to follow that push.
      if (kind === 'swell1') columns.swellDir.push(columns.swell1Dir!.at(-1)!);
    }
  }
}

const pollens: PollenKind[] = ['Alder', 'Birch', 'Grass', 'Mugwort', 'Olive', 'Ragweed'];

export function addPollution(columns: Columns, lat: number, lon: number) {
  const ground = readGround(lat, lon);
  const air = createAir();
  const pollution = createPollution();
  // In the same order as the values taken from `pollution` below, which are matched by position.
  // The first, the index, is rounded to a whole number and the others to two digits.
  const names = ['aqiUs', 'pm2p5', 'pm10', 'no2', 'go3', 'chemsDustsm', 'chemsSo2sm', 'chemsCosc'];
  for (const name of [...names, ...pollens.map((kind) => `pollen${kind}`)]) columns[name] = [];
  for (const ts of columns.ts!) {
    // No run is involved here, unlike with the waves: the moment depends on the instant alone.
    const moment = getMoment(ts!);
    readAir(moment, lat, lon, air);
    readPollution(air, ground, moment, pollution);
    const { index, pm2p5, pm10, no2, ozone, dust, so2, carbonMonoxide } = pollution;
    [index, pm2p5, pm10, no2, ozone, dust, so2, carbonMonoxide].forEach((value, i) =>
      columns[names[i]!]!.push(round(value, i ? 2 : 0)),
    );
    for (const kind of pollens)
      columns[`pollen${kind}`]!.push(Math.round(readPollen(air, ground, moment, kind)));
  }
}

/**
 * The prefix becomes the first part of the column's name, and `read` picks and rounds the value.
 */
export type ProfileField = readonly [prefix: string, read: (weather: Weather) => number];

export const cloudFields: ProfileField[] = [
  ['cloud', ({ cloudsAtLevel }) => Math.round(cloudsAtLevel * 100)],
  ['gh', ({ height }) => Math.round(height)],
];
export const airgramFields: ProfileField[] = [
  ['temp', ({ temperature }) => round(temperature, 2)],
  ['wind', ({ windSpeed }) => round(windSpeed, 2)],
  ['windDir', ({ windDirection }) => Math.round(windDirection) % 360],
  ['gh', ({ height }) => Math.round(height)],
];
/**
 * Wind is given here as east and north components, where the airgram has speed and direction.
 */
export const soundingFields: ProfileField[] = [
  ['temp', ({ temperature }) => round(temperature, 2)],
  ['dewpoint', ({ dewPoint }) => round(dewPoint, 2)],
  ['gh', ({ height }) => Math.round(height)],
  ['rh', ({ humidity }) => Math.round(humidity * 100)],
  ['wind_u', ({ windEast }) => round(windEast, 2)],
  ['wind_v', ({ windNorth }) => round(windNorth, 2)],
  ['clouds', ({ cloudsAtLevel }) => Math.round(cloudsAtLevel * 100)],
];

/** Columns for each level and field, such as `temp-850h`. */
export function buildProfile(
  runs: Run[],
  times: number[],
  lat: number,
  lon: number,
  fields: ProfileField[],
  levels: LevelIdent[],
): Columns {
  // `ts` is the caller's own array, not a copy; changing it later would shift the axis of the
  // profile.
  const columns: Columns = { ts: times };
  for (const level of levels) {
    for (const [prefix] of fields) columns[`${prefix}-${level}`] = [];
    times.forEach((ts, i) => {
      // One reading for each level and instant serves all fields.
      const weather = runWeather(runs[i]!, lat, lon, ts, level);
      for (const [prefix, read] of fields) columns[`${prefix}-${level}`]!.push(read(weather));
    });
  }
  return columns;
}
