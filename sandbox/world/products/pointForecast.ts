import {
  addPollution,
  addWaves,
  airgramFields,
  buildProfile,
  buildSurfaceColumns,
  cloudFields,
  findIcon,
  profileLevels,
  round,
  soundingFields,
  type Columns,
  type ProfileField,
  type Run,
} from './forecastColumns';
import { readGround } from '../ground';
import type { LevelIdent } from '../levels';
import { createMinifest, findUpdate, getProductModel, isInArea, type Model, type RunSteps } from '../models';
import { addLowestLevel, findModelElevation } from './soundings';
import { findSunTimes, getMoonPhase, isSunUp } from '../sun';
import { hourMs } from '../atmosphere/systems';
import { findMidnight, findOffsetMinutes, findTimeZone, formatOffset, weekdays } from '../timeZones';
import { weatherAt } from '../weatherAt';

const dayMs = 24 * hourMs;

export interface ForecastRequest {
  /** A product such as `ecmwf`, or `default`. */
  product: string;
  lat: number;
  lon: number;
  now: number;
  /** Reference time of the run; the newest one without it. */
  refTs?: number;
  days: number;
  /** Hours between two columns, 1 or 3; models with coarser steps keep theirs. */
  stepHours: number;
  /** Keeps these steps to the end, so that the columns of several models match. */
  isEven?: boolean;
  /** The optional blocks that are asked for. */
  include: string[];
}

/** Instants of the columns: first steps of older runs up to the reference time, then the steps of this run. */
function listTimes(steps: RunSteps, refTs: number, from: number, to: number, stepHours: number): number[] {
  const times = new Set<number>();
  const add = (ts: number) => {
    if (ts >= from && ts < to && (ts / hourMs) % stepHours === 0) times.add(ts);
  };
  const stepMs = steps[0]![0] * hourMs;
  for (let ts = Math.ceil(from / stepMs) * stepMs; ts < refTs; ts += stepMs) add(ts);
  for (const [step, first, last] of steps) {
    for (let hour = first; hour <= last; hour += step) add(refTs + hour * hourMs);
  }
  return [...times].sort((a, b) => a - b);
}

/** The days of the columns at `times`. What a day is like follows from all its hours, also those without a column. */
function buildSummary(times: number[], hours: Columns, zone: string, now: number) {
  const days = [];
  for (let index = 0; index < times.length;) {
    const timestamp = findMidnight(zone, times[index]!);
    const next = findMidnight(zone, timestamp + 1.5 * dayMs);
    const end = times.findIndex((ts) => ts >= next);
    const segments = (end < 0 ? times.length : end) - index;
    const isInDay = hours.ts!.map((ts) => ts! >= timestamp && ts! < next);
    const inDay = (name: string) => hours[name]!.filter((_, i) => isInDay[i]) as number[];
    const rain = inDay('precipAmount').reduce((sum, value) => sum + value, 0);
    const snow = inDay('precipSnowAmount').reduce((sum, value) => sum + value, 0);
    const cover = inDay('clouds');
    const clouds = cover.reduce((sum, value) => sum + value, 0) / cover.length / 100;
    const wet = rain > 1 ? Math.max(rain / 12, 0.15) : 0;
    const lightning = inDay('icon').filter((icon) => icon === 14 || icon === 21).length > 1 ? 1 : 0;
    const local = new Date(timestamp + findOffsetMinutes(zone, timestamp + dayMs / 2) * 60_000 + dayMs / 2);
    const ahead = Math.max(timestamp - now, 0) / dayMs;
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

export function buildCelestial(lat: number, lon: number, zone: string, now: number) {
  const offset = findOffsetMinutes(zone, now);
  const { sunrise, sunset, dusk } = findSunTimes(lat, lon, findMidnight(zone, now));
  const clock = (ts: number | undefined) =>
    ts && new Date(ts + findOffsetMinutes(zone, ts) * 60_000).toISOString().slice(11, 16);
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
  const { product, lat, lon, now, days, stepHours, isEven, include } = request;
  const model = getProductModel(product);
  if (!model || !isInArea(model, lat, lon)) return undefined;
  const refTs = request.refTs ?? Date.parse(createMinifest(model, now).ref);
  const zone = findTimeZone(lat, lon);
  const start = findMidnight(zone, now);
  // The clocks may go forward on one of the days.
  const end = Math.min(start + days * dayMs, findMidnight(zone, start + (days + 0.5) * dayMs));

  const own: Run = { model, refTs };
  const listSteps = ({ steps }: Model): RunSteps => (isEven ? [[1, 0, steps.at(-1)![2]]] : steps);
  const times = listTimes(listSteps(model), refTs, start, end, stepHours);
  const runs = times.map(() => own);
  // Short runs go on with the global model.
  const followUp = model.area && model.kind === 'weather' ? getProductModel('ecmwf')! : undefined;
  const mergedModelStartIndex = times.length;
  if (followUp) {
    const run: Run = { model: followUp, refTs: Date.parse(createMinifest(followUp, now).ref) };
    const rest = listTimes(listSteps(followUp), run.refTs, (times.at(-1) ?? start - 1) + 1, end, stepHours);
    times.push(...rest);
    runs.push(...rest.map(() => run));
  }
  if (!times.length) return undefined;
  const isMerged = times.length > mergedModelStartIndex && mergedModelStartIndex > 0;

  /** Columns for all hours of the days, each from the run of the next column. */
  const buildHours = () => {
    const { model, refTs } = runs.at(-1)!;
    const hours = listTimes([[1, 0, model.steps.at(-1)![2]]], refTs, start, end, 1);
    const runAt = (ts: number) => runs[times.findIndex((column) => column >= ts)] ?? runs.at(-1)!;
    return buildSurfaceColumns(hours.map(runAt), hours, lat, lon, zone);
  };

  const data = buildSurfaceColumns(runs, times, lat, lon, zone);
  if (model.kind === 'waves') addWaves(data, own, lat, lon);
  if (model.kind === 'air') addPollution(data, lat, lon);

  const { elevation, coast } = readGround(lat, lon);
  const lastTs = refTs + model.steps.at(-1)![2] * hourMs;
  const firstWeather = weatherAt({ lat, lon, ts: now });
  const profile = (fields: ProfileField[], levels: LevelIdent[] = profileLevels) =>
    buildProfile(runs, times, lat, lon, fields, levels);
  const blocks = {
    header: () => ({
      model: product,
      refTime: new Date(refTs).toISOString(),
      update: findUpdate(model, refTs),
      availableLevels: profileLevels,
      elevation: Math.round(elevation),
      modelElevation: Math.round(findModelElevation(model, lat, lon)),
      daysAvail: Math.ceil((Math.max(lastTs, isMerged ? times.at(-1)! : 0) - start) / dayMs),
      sst: coast < 0.97 ? round(firstWeather.seaTemperature, 2) : undefined,
      merged: isMerged
        ? { mergedModelStartIndex, mergedModelName: 'ECMWF', mergedModel: 'ecmwf' }
        : undefined,
    }),
    celestial: () => buildCelestial(lat, lon, zone, now),
    summary: () => buildSummary(times, buildHours(), zone, now),
    // A column tells of the hours before it, too.
    now: () => {
      const { rain, snowfall, temperature, windSpeed } = firstWeather;
      return {
        icon: findIcon(firstWeather, rain, rain > 0 ? snowfall / rain : 0),
        moonPhase: getMoonPhase(now),
        temperature: round(temperature, 2),
        wind: round(windSpeed, 2),
        isDay: isSunUp(lat, lon, now),
      };
    },
    meteogram: () => profile(cloudFields),
    airgram: () =>
      profile(
        airgramFields,
        profileLevels.filter((ident) => ident !== 'surface'),
      ),
    sounding: () => addLowestLevel(profile(soundingFields)),
  };
  const answer: Record<string, unknown> = { data };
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
  // It reaches a little ahead, so that a station's newest report lies inside it.
  const aheadHours = 3;
  const first = (Math.floor(now / hourMs) - archiveHours) * hourMs;
  const times = Array.from({ length: archiveHours + aheadHours + 1 }, (_, i) => first + i * hourMs);
  const runs = times.map((ts): Run => ({ model, refTs: ts - 12 * hourMs }));
  return { data: buildSurfaceColumns(runs, times, lat, lon, findTimeZone(lat, lon)) };
}
