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
  DS: 'dust storm',
  SS: 'sand storm',
  FC: 'funnel cloud',
};

/** In English, whatever the language, like all of a decoded report. */
export const weatherWords: Readonly<Record<string, string>> = {
  '-': 'light',
  '+': 'heavy',
  VC: 'in the vicinity',
  RE: 'recent',
  ...phenomena,
};

/** The source of a pattern for a group such as `-SHRA`, with the captures that `describeWeatherGroup` takes. */
export const weatherGroup = `([+-])?(VC)?(RE)?((?:${Object.keys(phenomena).join('|')}){1,6})`;

/** `-SHRA` gives "light shower rain". */
export function describeWeatherGroup([intensity, vicinity, recent, codes = '']: readonly (
  string | undefined
)[]): string {
  return [intensity, recent, ...(codes.match(/../g) ?? []), vicinity]
    .flatMap((code) => (code && weatherWords[code]) || [])
    .join(' ');
}
