import type { ObsData } from './ObservationResponse';

const qualifiers = { '-': 'light', '+': 'heavy', VC: 'in the vicinity', RE: 'recent' };

const phenomena = {
  MI: 'shallow',
  PR: 'Partial',
  DR: 'low drifting',
  BL: 'blowing',
  FZ: 'freezing',
  BC: 'patches',
  SH: 'shower',
  TS: 'thunderstorm',
  XX: 'violent',
  RA: 'rain',
  DZ: 'drizzle',
  SN: 'snow',
  SG: 'snow grains',
  IC: 'ice crystals',
  PL: 'ice pellets',
  GR: 'hail',
  GS: 'small hail',
  UP: 'unknown precipitation',
  FG: 'fog',
  VA: 'volcanic ash',
  BR: 'mist',
  HZ: 'haze',
  DU: 'widespread dust',
  FU: 'smoke',
  SA: 'sand',
  PY: 'spray',
  SQ: 'squall',
  PO: 'dust or sand whirls',
  DS: 'duststorm',
  SS: 'sandstorm',
  FC: 'funnel cloud',
};

const presentWeatherWords: Record<string, string> = { ...qualifiers, ...phenomena };
const firstGroup = new RegExp(`^([+-])?(VC)?(RE)?((?:${Object.keys(phenomena).join('|')}){1,6})`);

/** `-SHRA` gives "light shower rain". */
export function describePresentWeather(code: string): string | null {
  const [, intensity, vicinity, recent, kinds] = firstGroup.exec(code.replaceAll(',', '')) ?? [];
  if (!kinds) return null;
  return [intensity, recent, ...kinds.match(/../g)!, vicinity]
    .flatMap((part) => (part ? presentWeatherWords[part] : []))
    .join(' ');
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
