/*
 * Builds the forecast for one place as named columns of equal length over one time axis. For a
 * request it chooses the model, lists the instants, pairs each with the run that answers for it,
 * and samples the weather into surface columns. Waves or pollution then join the same object by
 * walking its `ts` column. The optional blocks come last, because the daily summary reads the
 * finished, rounded columns back. The archive goes through the same surface columns with hourly
 * instants of the past and a separate run for each.
 */
import { createAir, readAir } from './air';
import { readGround } from './ground';
import { levelIdents, type LevelIdent } from './levels';
import { createMinifest, getHasteMs, getProductModel, isInArea, type Model } from './models';
import { getMoment } from './moment';
import { createPollution, readPollen, readPollution, type PollenKind } from './pollution';
import { precipitation } from './precipitation';
import { readWaves, wavePower, type WaveKind, type Waves } from './sea';
import { findSunTimes, getMoonPhase } from './sun';
import { hourMs } from './systems';
import { findMidnight, findOffsetMinutes, findTimeZone, formatOffset, weekdays } from './timeZones';
import { directionFrom, weatherAt, type Weather } from './weatherAt';

/**
 * A nominal day. Local days can last 23 or 25 hours when clocks change, so `buildSummary` looks up
 * midnights instead of adding this.
 */
const dayMs = 24 * hourMs;

/**
 * Null marks a gap, such as waves on land or a missing cloud base, and keeps the columns equally
 * long.
 */
type Column = (number | null)[];
/** Columns of one length by name; `ts` is the time axis. */
export type Columns = Record<string, Column>;

export interface ForecastRequest {
  /** A product such as `ecmwf`, or `default`. */
  product: string;
  lat: number;
  lon: number;
  /**
   * In ms since the epoch. It sets the local midnight where the columns begin and the newest run.
   */
  now: number;
  /** Reference time of the run; the newest one without it. */
  refTs?: number;
  /**
   * Counted from the last local midnight, not from `now`.
   */
  days: number;
  /** Hours between two columns, 1 or 3; models with coarser steps keep theirs. */
  stepHours: number;
  /** The optional blocks that are asked for. */
  include: string[];
}

/**
 * The surface stays in this list; the airgram takes it out for itself.
 */
const profileLevels = levelIdents.filter((ident) => ident !== '100m' && ident !== '10h');
const round = (value: number, digits: number) => Number(value.toFixed(digits));

/** Number of the picture that shows this weather. */
export function findIcon(
  weather: Pick<Weather, 'clouds' | 'fog' | 'lightning' | 'showers'>,
  rainPerHour: number,
  snowShare: number,
): number {
  // The order of the checks is the order of importance: thunder, rain or snow, fog, then plain
  // cloud cover.
  const { clouds, fog, lightning, showers } = weather;
  // Also the offset within a group of three pictures that differ in cloud cover, such as 5 to 7
  // for rain.
  const cover = clouds < 0.4 ? 0 : clouds < 0.78 ? 1 : 2;
  // Lightning without enough rain falls through to the checks below.
  if (lightning > 0.15 && rainPerHour > 0.15)
    return cover < 2 ? 21 : snowShare > 0.7 ? 15 : snowShare > 0.3 ? 16 : 14;
  if (rainPerHour > 0.12) {
    if (snowShare > 0.7) return 8 + cover;
    if (snowShare > 0.3) return 11 + cover;
    // Showers have to bring over 60% of the rain. With 0.5 mm an hour, 0.4 of it from showers, and
    // clouds of 0.6, the picture is 18 + 1 = 19.
    return showers > 0.6 * rainPerHour ? 18 + cover : 5 + cover;
  }
  if (fog > 0.5) return clouds > 0.5 ? 17 : 22;
  return clouds < 0.12 ? 1 : clouds < 0.4 ? 2 : clouds < 0.78 ? 3 : 4;
}

/** The temperature that people feel in wind or damp heat, in K. */
export function feltTemperature({ temperature, windSpeed, humidity }: Weather): number {
  const celsius = temperature - 273.15;
  const kmh = windSpeed * 3.6;
  // Wind chill takes °C and km/h, hence the conversions. At 0 °C and 10 m/s, `chill` is 36 **
  // 0.16, about 1.77, which gives about -7 °C, returned in K.
  if (celsius < 10 && kmh > 5) {
    const chill = kmh ** 0.16;
    return 273.15 + 13.12 + 0.6215 * celsius - 11.37 * chill + 0.3965 * celsius * chill;
  }
  // Here the wind counts in m/s and the vapour pressure in hPa. At 30 °C, humidity 0.5 and 2 m/s
  // the vapour is about 21 hPa, which adds 7 degrees; wind and constant take off 5, so it feels
  // like 32 °C.
  if (celsius > 24) {
    const vapour = humidity * 6.105 * Math.exp((17.27 * celsius) / (237.7 + celsius));
    return temperature + 0.33 * vapour - 0.5 * windSpeed - 4;
  }
  return temperature;
}

/** Rain codes as the columns write them. */
const columnCodes: Record<number, number> = { [precipitation.freezingRain]: 2, [precipitation.mixedIce]: 3 };

/** Share of an interval in which the sun is up, written as the columns do: see `isDay` in the answer. */
function describeDaylight(from: number, to: number): number {
  if (from > 0 && to > 0) return 1;
  if (from <= 0 && to <= 0) return 0;
  // How far into the interval the sun crosses zero, if it moves in a straight line: from -0.1 to
  // 0.3 that is 0.25, and from 0.3 to -0.1 it is 0.75, written as -0.75 because the sun sets. The
  // limits keep a turn apart from 0 and 1, which stand for a whole interval of night or day.
  const turn = round(Math.min(Math.max(Math.abs(from) / (Math.abs(from) + Math.abs(to)), 0.01), 0.99), 2);
  return from > 0 ? -turn : turn;
}

/** Instants of the columns: hours from an older run up to the reference time, then the steps of this run. */
function listTimes({ steps }: Model, refTs: number, from: number, to: number, stepHours: number): number[] {
  // A set, because ranges of steps may share the hour where they meet.
  const times = new Set<number>();
  const add = (ts: number) => {
    // The start belongs to the range, the end does not. Hours count from the epoch, so steps of 3
    // fall on 0, 3, 6 and so on in UTC, whatever the reference time.
    if (ts >= from && ts < to && (ts / hourMs) % stepHours === 0) times.add(ts);
  };
  // Begins at the first full hour, since midnight in some time zones falls on a half hour in UTC.
  // Nothing is added here if the run is older than `from`.
  for (let ts = Math.ceil(from / hourMs) * hourMs; ts < refTs; ts += hourMs) add(ts);
  for (const [step, first, last] of steps) {
    for (let hour = first; hour <= last; hour += step) add(refTs + hour * hourMs);
  }
  return [...times].sort((a, b) => a - b);
}

/**
 * Lists of runs go in step with lists of times: `runs[i]` answers for `times[i]`, so one set of
 * columns can draw on several runs.
 */
interface Run {
  model: Model;
  refTs: number;
}

const runWeather = ({ model, refTs }: Run, lat: number, lon: number, ts: number, level?: LevelIdent) =>
  weatherAt({ lat, lon, ts, level, model: { directory: model.directory, refTs } });

/**
 * Expects `times` in ascending order and a run for each of them. One pass of the loop pushes one
 * value to each column, so a new name needs a push as well.
 */
function buildSurfaceColumns(runs: Run[], times: number[], lat: number, lon: number, zone: string): Columns {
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
    // The first column has none before it and borrows the distance to the second. A single column
    // gives NaN there, which `|| 1` turns into one hour.
    const hours = i ? (ts - times[i - 1]!) / hourMs : (times[1]! - ts) / hourMs || 1;
    const weather = runWeather(run, lat, lon, ts);
    // The column stands for the time since the one before it.
    let [rain, showers, snow] = [0, 0, 0];
    // Samples lie in the middle of equal parts, and rates times hours give amounts. For 6 hours
    // there are three samples, 1, 3 and 5 hours before `ts`, and each counts for 2 hours.
    const parts = Math.min(hours, 3);
    for (let part = 0; part < parts; part++) {
      const within = runWeather(run, lat, lon, ts - ((part + 0.5) * hours * hourMs) / parts);
      rain += (within.rain * hours) / parts;
      showers += (within.showers * hours) / parts;
      snow += (within.snowfall * hours) / parts;
    }
    // Looked up per column, so that the local hour follows a change of the clocks within the
    // forecast.
    const offsetMs = findOffsetMinutes(zone, ts) * 60_000;
    // Just the sun's height at the start of the interval is taken from this air, so the model's
    // haste does not matter.
    const before = getMoment(ts - hours * hourMs);
    const air = createAir();
    readAir(before, lat, lon, air);
    columns.ts.push(ts);
    columns.hour.push(Math.floor((ts + offsetMs) / hourMs) % 24);
    columns.isDay.push(describeDaylight(air.sun, weather.sun));
    columns.moonPhase.push(getMoonPhase(ts));
    // `findIcon` wants rain per hour, not the amount of the interval. The clouds, fog and
    // lightning are those at `ts` itself. The check for rain avoids 0 / 0.
    columns.icon.push(findIcon(weather, rain / hours, rain > 0 ? snow / rain : 0));
    columns.temperature.push(round(weather.temperature, 2));
    columns.feelTemperature.push(round(feltTemperature(weather), 2));
    columns.dewPoint.push(round(weather.dewPoint, 2));
    columns.rh.push(Math.round(weather.humidity * 100));
    columns.wind.push(round(weather.windSpeed, 2));
    columns.windGust.push(round(weather.gust, 2));
    // The remainder comes after rounding, because 359.7 rounds to 360 and has to become 0.
    columns.windDir.push(Math.round(weather.windDirection) % 360);
    columns.precipAmount.push(round(rain, 2));
    columns.precipSnowAmount.push(round(snow, 2));
    columns.precipConvectiveAmount.push(round(showers, 2));
    // Up to 0.05 mm counts as dry. Freezing rain and mixed ice at `ts` go before the share of
    // snow: otherwise 2 mm with 1.2 mm of snow gives 5, and with 0.8 mm gives 1.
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
 * One buffer that `readWaves` fills again for each kind; its numbers have to be pushed before the
 * next call.
 */
const waves: Waves = { height: 0, period: 0, east: 0, north: 0 };

/** Adds the sea's waves, or nothing but gaps on land. */
function addWaves(columns: Columns, { model, refTs }: Run, lat: number, lon: number) {
  const ground = readGround(lat, lon);
  const air = createAir();
  // Each kind with the stem of its column names.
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
    // The haste belongs to the run, so waves stay in step with the wind of the same model. One run
    // serves all columns here, since only models of the kind `weather` are continued by another.
    const moment = getMoment(ts!, getHasteMs(model, refTs, ts!));
    readAir(moment, lat, lon, air);
    for (const [kind, name] of kinds) {
      readWaves(air, ground, moment, kind, waves);
      // The same limit decides about `sst` and `atSea`, so the answers agree on what is land.
      const inland = ground.coast > 0.97;
      columns[name]!.push(inland ? null : round(waves.height, 2));
      columns[`${name}Dir`]!.push(inland ? null : Math.round(directionFrom(waves.east, waves.north)) % 360);
      columns[`${name}Period`]!.push(inland ? null : round(waves.period, 1));
      if (kind === 'waves') columns.wavesPower.push(inland ? null : round(wavePower(waves), 1));
      // Copies the direction pushed just above, so it has to come after that push.
      if (kind === 'swell1') columns.swellDir.push(columns.swell1Dir!.at(-1)!);
    }
  }
}

const pollens: PollenKind[] = ['Alder', 'Birch', 'Grass', 'Mugwort', 'Olive', 'Ragweed'];

function addPollution(columns: Columns, lat: number, lon: number) {
  const ground = readGround(lat, lon);
  const air = createAir();
  const pollution = createPollution();
  // In the order of the values listed in the loop below, which are matched to these names by
  // position.
  const names = ['aqiUs', 'pm2p5', 'pm10', 'no2', 'go3', 'chemsDustsm', 'chemsSo2sm', 'chemsCosc'];
  for (const name of [...names, ...pollens.map((kind) => `pollen${kind}`)]) columns[name] = [];
  for (const ts of columns.ts!) {
    const moment = getMoment(ts!);
    readAir(moment, lat, lon, air);
    readPollution(air, ground, moment, pollution);
    const { index, pm2p5, pm10, no2, ozone, dust, so2, carbonMonoxide } = pollution;
    // The index, which comes first, is rounded to a whole number, the rest to two digits.
    [index, pm2p5, pm10, no2, ozone, dust, so2, carbonMonoxide].forEach((value, i) =>
      columns[names[i]!]!.push(round(value, i ? 2 : 0)),
    );
    for (const kind of pollens)
      columns[`pollen${kind}`]!.push(Math.round(readPollen(air, ground, moment, kind)));
  }
}

/**
 * The reader also rounds, so `buildProfile` stores what it gets.
 */
type ProfileField = readonly [prefix: string, read: (weather: Weather) => number];

const cloudFields: ProfileField[] = [
  ['cloud', ({ cloudsAtLevel }) => Math.round(cloudsAtLevel * 100)],
  ['gh', ({ height }) => Math.round(height)],
];
const airgramFields: ProfileField[] = [
  ['temp', ({ temperature }) => round(temperature, 2)],
  ['wind', ({ windSpeed }) => round(windSpeed, 2)],
  ['windDir', ({ windDirection }) => Math.round(windDirection) % 360],
  ['gh', ({ height }) => Math.round(height)],
];
const soundingFields: ProfileField[] = [
  ['temp', ({ temperature }) => round(temperature, 2)],
  ['dewpoint', ({ dewPoint }) => round(dewPoint, 2)],
  ['gh', ({ height }) => Math.round(height)],
  ['rh', ({ humidity }) => Math.round(humidity * 100)],
  ['wind_u', ({ windEast }) => round(windEast, 2)],
  ['wind_v', ({ windNorth }) => round(windNorth, 2)],
  ['clouds', ({ cloudsAtLevel }) => Math.round(cloudsAtLevel * 100)],
];

/** Columns for each level and field, such as `temp-850h`. */
function buildProfile(
  runs: Run[],
  times: number[],
  lat: number,
  lon: number,
  fields: ProfileField[],
  levels: LevelIdent[],
): Columns {
  // This is the caller's array, not a copy; changing it later would change the block too.
  const columns: Columns = { ts: times };
  for (const level of levels) {
    for (const [prefix] of fields) columns[`${prefix}-${level}`] = [];
    times.forEach((ts, i) => {
      // One look-up serves all fields of a level, as it costs far more than reading them.
      const weather = runWeather(runs[i]!, lat, lon, ts, level);
      for (const [prefix, read] of fields) columns[`${prefix}-${level}`]!.push(read(weather));
    });
  }
  return columns;
}

/**
 * Cuts the ascending time axis into local days. The first and last day may hold fewer columns than
 * the others.
 */
function buildSummary(columns: Columns, zone: string, now: number) {
  const times = columns.ts as number[];
  const days = [];
  for (let index = 0; index < times.length;) {
    const timestamp = findMidnight(zone, times[index]!);
    // 36 hours after midnight is well inside the next day, whether this one lasts 23, 24 or 25
    // hours, and its midnight is then looked up.
    const next = findMidnight(zone, timestamp + 1.5 * dayMs);
    // Without a later midnight among the times, the last day takes all that remain. The column at
    // `index` lies before `next`, so a day has at least one and the loop moves on.
    const end = times.findIndex((ts) => ts >= next);
    const segments = (end < 0 ? times.length : end) - index;
    const inDay = (name: string) => columns[name]!.slice(index, index + segments) as number[];
    const rain = inDay('precipAmount').reduce((sum, value) => sum + value, 0);
    const snow = inDay('precipSnowAmount').reduce((sum, value) => sum + value, 0);
    const clouds = inDay('clouds').reduce((sum, value) => sum + value, 0) / segments / 100;
    // Up to 1 mm leaves the day dry. More is spread over 12 hours, but counts as at least 0.15,
    // above the limit for rain in `findIcon`: 6 mm give 0.5, and 1.2 mm give 0.15 instead of 0.1.
    const wet = rain > 1 ? Math.max(rain / 12, 0.15) : 0;
    // A single column with thunder does not mark the whole day.
    const lightning = inDay('icon').filter((icon) => icon === 14 || icon === 21).length > 1 ? 1 : 0;
    // Local noon shifted to UTC, so that the UTC getters return the local date and weekday.
    const local = new Date(timestamp + findOffsetMinutes(zone, timestamp + dayMs / 2) * 60_000 + dayMs / 2);
    const ahead = Math.max(timestamp - now, 0) / dayMs;
    // Predictability drops by 6.5 a day and by a further amount that depends on the date and
    // reaches its full size after three days. Four days ahead on the 12th it is 96 - 26 - 4.8,
    // rounded to 65; it stays at 22 or more.
    days.push({
      timestamp,
      index,
      segments,
      day: local.getUTCDate(),
      weekday: weekdays[local.getUTCDay()]!,
      icon: findIcon({ clouds, fog: 0, lightning, showers: 0 }, wet, rain > 0 ? snow / rain : 0),
      tempMax: Math.max(...inDay('temperature')),
      tempMin: Math.min(...inDay('temperature')),
      predictability: Math.round(
        Math.max(96 - ahead * 6.5 - 10 * ((local.getUTCDate() * 7) % 10) * 0.12 * Math.min(ahead / 3, 1), 22),
      ),
    });
    index += segments;
  }
  return days;
}

function buildCelestial(lat: number, lon: number, zone: string, now: number) {
  const offset = findOffsetMinutes(zone, now);
  const { sunrise, sunset, dusk } = findSunTimes(lat, lon, findMidnight(zone, now));
  // The offset is added before formatting in UTC, so the cut-out HH:MM is local time. An instant
  // that is undefined stays so.
  const clock = (ts: number | undefined) => ts && new Date(ts + offset * 60_000).toISOString().slice(11, 16);
  const { coast } = readGround(lat, lon);
  return {
    TZname: zone,
    TZoffset: offset / 60,
    TZoffsetMin: offset,
    TZoffsetFormatted: formatOffset(offset),
    sunrise: clock(sunrise),
    sunset: clock(sunset),
    dusk: clock(dusk),
    sunriseTs: sunrise,
    sunsetTs: sunset,
    duskTs: dusk,
    atSea: coast > 0.97 ? 1 : round(coast, 2),
  };
}

/** The forecast for a place, or nothing outside the model's area. */
export function buildPointForecast(request: ForecastRequest) {
  const { product, lat, lon, now, days, stepHours, include } = request;
  const model = getProductModel(product);
  if (!model || !isInArea(model, lat, lon)) return undefined;
  const newest = createMinifest(model, now);
  const refTs = request.refTs ?? Date.parse(newest.ref);
  const zone = findTimeZone(lat, lon);
  const start = findMidnight(zone, now);
  const end = start + days * dayMs;

  const own: Run = { model, refTs };
  const times = listTimes(model, refTs, start, end, stepHours);
  const runs = times.map(() => own);
  // Short runs go on with the global model.
  const followUp = model.area && model.kind === 'weather' ? getProductModel('ecmwf')! : undefined;
  // Taken before the follow-up is appended, so it is the index of that model's first column.
  const mergedModelStartIndex = times.length;
  if (followUp) {
    const run: Run = { model: followUp, refTs: Date.parse(createMinifest(followUp, now).ref) };
    // Starts 1 ms after the last instant of the own run, so that this one is not repeated; if
    // there is none, it starts at `start`.
    const rest = listTimes(followUp, run.refTs, (times.at(-1) ?? start - 1) + 1, end, stepHours);
    times.push(...rest);
    runs.push(...rest.map(() => run));
  }
  if (!times.length) return undefined;
  // True only if both models gave columns.
  const isMerged = times.length > mergedModelStartIndex && mergedModelStartIndex > 0;

  const data = buildSurfaceColumns(runs, times, lat, lon, zone);
  if (model.kind === 'waves') addWaves(data, own, lat, lon);
  if (model.kind === 'air') addPollution(data, lat, lon);

  const { elevation, coast } = readGround(lat, lon);
  // Relies on the last range of steps being the one that reaches furthest.
  const lastTs = refTs + model.steps.at(-1)![2] * hourMs;
  const firstWeather = weatherAt({ lat, lon, ts: now });
  const profile = (fields: ProfileField[], levels: LevelIdent[] = profileLevels) =>
    buildProfile(runs, times, lat, lon, fields, levels);
  // Functions, so that only the blocks asked for are worked out; a profile samples the weather
  // once per level and instant.
  const blocks = {
    header: () => ({
      model: product,
      refTime: new Date(refTs).toISOString(),
      update: newest.update,
      availableLevels: profileLevels,
      elevation: Math.round(elevation),
      modelElevation: Math.round(elevation),
      daysAvail: Math.ceil((Math.max(lastTs, isMerged ? times.at(-1)! : 0) - start) / dayMs),
      sst: coast < 0.97 ? round(firstWeather.seaTemperature, 2) : undefined,
      merged: isMerged
        ? { mergedModelStartIndex, mergedModelName: 'ECMWF', mergedModel: 'ecmwf' }
        : undefined,
    }),
    celestial: () => buildCelestial(lat, lon, zone, now),
    summary: () => buildSummary(data, zone, now),
    meteogram: () => profile(cloudFields),
    airgram: () =>
      profile(
        airgramFields,
        profileLevels.filter((ident) => ident !== 'surface'),
      ),
    sounding: () => profile(soundingFields),
  };
  const answer: Record<string, unknown> = { data };
  // Names in `include` that match no block are passed over.
  for (const [name, build] of Object.entries(blocks)) if (include.includes(name)) answer[name] = build();
  return answer;
}

/** What a model had forecast for the last hours, in the columns that comparisons with stations read. */
export function buildForecastArchive(
  product: string,
  lat: number,
  lon: number,
  now: number,
  archiveHours: number,
) {
  const model = getProductModel(product);
  if (!model || !isInArea(model, lat, lon)) return undefined;
  const last = Math.floor(now / hourMs) * hourMs;
  // Both ends count: 24 hours give 25 columns, the last at the latest full hour.
  const times = Array.from({ length: archiveHours + 1 }, (_, i) => last - (archiveHours - i) * hourMs);
  // Each column has its own run, 12 hours older than itself, so the lead is the same throughout.
  const runs = times.map((ts): Run => ({ model, refTs: ts - 12 * hourMs }));
  return { data: buildSurfaceColumns(runs, times, lat, lon, findTimeZone(lat, lon)) };
}
