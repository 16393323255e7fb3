import { hashNumber } from '../world/noise';
import { hourMs } from '../world/atmosphere/systems';
import { kelvin, lapse } from '../world/atmosphere/temperatures';
import { weatherAt } from '../world/weatherAt';

export type ProblemType =
  | 'new_snow'
  | 'wind_slab'
  | 'persistent_weak_layers'
  | 'wet_snow'
  | 'gliding_snow'
  | 'cornices'
  | 'no_distinct_avalanche_problem';

/** Levels from 1 to 5 below and above the region's threshold. */
export interface Danger {
  low: number;
  high: number;
}

/** A day in a region that has snow. */
export interface AvalancheDay {
  morning: Danger;
  /** Only where the day's warmth raises the danger. */
  afternoon?: Danger;
  problems: ProblemType[];
  /** cm: all that lies, and what has come in two days. */
  snowDepth: number;
  newSnow: number;
  /** m/s, and degrees from which it blows. */
  wind: number;
  windDirection: number;
}

const leastSnowCm = 8;
/** Hours from noon UTC at which the weather is read. */
const hours = [-42, -30, -18, -6, 0, 6];

const toLevel = (score: number) => Math.min(Math.max(Math.round(score), 1), 5);

function judgeRegion(summit: { lat: number; lon: number }, noon: number): AvalancheDay | undefined {
  const today = weatherAt({ ...summit, ts: noon });
  if (today.snowDepth < leastSnowCm) return undefined;
  const weathers = hours.map((hour) => weatherAt({ ...summit, ts: noon + hour * hourMs }));
  const mean = (read: (weather: typeof today) => number, some = weathers) =>
    some.reduce((sum, weather) => sum + read(weather), 0) / some.length;

  // A millimetre of water makes a centimetre of snow.
  const newSnow = 48 * mean(({ snowfall }) => snowfall);
  const wind = mean(({ windSpeed }) => windSpeed);
  const warmest = Math.max(...weathers.slice(-4).map(({ temperature }) => temperature)) - kelvin;
  const warming = warmest + kelvin - mean(({ temperature }) => temperature, weathers.slice(0, 2));
  // Weak layers last for weeks, over whole massifs.
  const weakness = hashNumber(
    Math.floor(noon / (14 * 24 * hourMs)),
    Math.floor(summit.lat),
    Math.floor(summit.lon / 2),
  );

  const loads = {
    new_snow: Math.min(Math.sqrt(newSnow) / 3.6, 2.6),
    wind_slab: Math.min(Math.max(wind - 3, 0) / 7, 1.3),
    persistent_weak_layers: weakness > 0.6 ? 0.7 : 0,
  };
  const score = 1 + loads.new_snow + loads.wind_slab + loads.persistent_weak_layers;
  const morning = { low: toLevel(score - 0.35 - 0.5 * loads.wind_slab), high: toLevel(score) };
  // The slopes that thaw first lie well below the summit.
  const thaws = warmest + 600 * lapse > 0 && warming > 1;
  const wetLevel = Math.min(morning.low + 1, 4);
  const hasWetSnow = thaws && wetLevel > morning.low;

  const problems = (Object.keys(loads) as (keyof typeof loads)[])
    .filter((type) => loads[type] > 0.45)
    .sort((a, b) => loads[b] - loads[a]) as ProblemType[];
  if (hasWetSnow) problems.push('wet_snow');
  if (warmest > -6 && today.snowDepth > 50) problems.push('gliding_snow');
  if (wind > 11) problems.push('cornices');
  return {
    morning,
    afternoon: hasWetSnow ? { low: wetLevel, high: Math.max(morning.high, wetLevel) } : undefined,
    problems: problems.length ? problems : ['no_distinct_avalanche_problem'],
    snowDepth: Math.round(today.snowDepth),
    newSnow: Math.round(newSnow),
    wind: Math.round(wind),
    windDirection: today.windDirection,
  };
}

/** The danger of a date at each summit, from new snow, wind and warming; nothing where too little snow lies. */
export const judgeRegions = (
  summits: { lat: number; lon: number }[],
  date: string,
): (AvalancheDay | undefined)[] => summits.map((summit) => judgeRegion(summit, Date.parse(`${date}T12:00Z`)));
