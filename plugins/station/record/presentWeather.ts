import { describeWeatherGroup, weatherGroup } from '../../shared/places/present-weather/index';
import type { ObsData } from './ObservationResponse';

const firstGroup = new RegExp(`^${weatherGroup}`);

/** In words; null for a code that tells of no weather. */
export function describePresentWeather(code: string): string | null {
  const parts = firstGroup.exec(code.replaceAll(',', ''))?.slice(1);
  return parts ? describeWeatherGroup(parts) : null;
}

/** Leaves what happens at the station now. */
export const stripRecentAndVicinity = (code: string): string => code.replace(/(RE|VC)\S*/g, '');

const intensities: [RegExp, number][] = [
  [/-.*DZ/, 0.25],
  [/DZ/, 0.5],
  [/\+.*(RA|SN)/, 3],
  [/-.*(RA|SN)/, 1],
  [/RA|SN/, 2],
];

/** How hard it rains or snows, from 0 to 3: airports tell no amounts. */
export const metarPrecipClasses = ({ weathercode = [] }: ObsData): number[] =>
  weathercode.map((code) => {
    const present = stripRecentAndVicinity(code ?? '');
    return intensities.find(([pattern]) => pattern.test(present))?.[1] ?? 0;
  });

/** The number of the weather icon. */
export function abbrev2icon(code: string): number | undefined {
  const present = stripRecentAndVicinity(code);
  const [isFrozen, isLiquid] = [/PL|SN|SG|IC/.test(present), /RA|DZ/.test(present)];
  if (present.includes('TS')) return isFrozen ? (isLiquid ? 16 : 15) : 14;
  if (isFrozen) return isLiquid ? 13 : 10;
  if (isLiquid) return 7;
  return present.includes('FG') ? 17 : undefined;
}

/** One icon for each window of time with weather to show; the first window lies around `firstTs`. */
export function listWeatherIcons({ ts, weathercode = [] }: ObsData, firstTs: number, windowMs: number) {
  const windows = [{ end: firstTs + windowMs / 2, codes: '' }];
  ts.forEach((time, i) => {
    if (time >= windows.at(-1)!.end) windows.push({ end: time + windowMs, codes: '' });
    windows.at(-1)!.codes += ` ${weathercode[i] ?? ''}`;
  });
  return windows.flatMap(({ end, codes }) => {
    const icon = abbrev2icon(codes);
    return icon ? { ts: Math.min(end - windowMs / 2, ts.at(-1)!), icon } : [];
  });
}
