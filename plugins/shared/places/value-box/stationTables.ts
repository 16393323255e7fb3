/*
 * Gives the station displays their fixed choices: colours by flight rule, the view switches and
 * the names of station types. Texts are read from `trans.t` at the time of use, so a new language
 * shows only once a caller asks again.
 */
import { trans } from '@kovraCore';
import { glyphs } from '../../ui/glyph/index';

/** Pale colours of the flight rules by their letter, on which dark text stands. */
export const flightRuleColors: Readonly<Record<string, { color: string; label: string } | undefined>> = {
  V: { color: 'rgb(149, 215, 149)', label: 'VFR' },
  I: { color: 'rgb(207, 137, 137)', label: 'IFR' },
  M: { color: 'rgb(175, 175, 236)', label: 'MVFR' },
  L: { color: 'rgb(223, 160, 218)', label: 'LIFR' },
  U: { color: 'transparent', label: '' },
};

export type StationView = 'basic' | 'wind' | 'compare';

interface ViewSwitch {
  view: StationView;
  icon: string;
  text: string;
  /**
   * Left out for `compare`, so whoever shows it needs a fallback.
   */
  shortText?: string;
}

export function stationViewSwitches(): ViewSwitch[] {
  const { t } = trans;
  return [
    { view: 'basic', icon: glyphs.temperature, text: t.STATION_SWITCHER_TEMP, shortText: t.TEMP },
    { view: 'wind', icon: glyphs.windsock, text: t.STATION_SWITCHER_WIND, shortText: t.WIND },
    { view: 'compare', icon: glyphs.compare, text: t.STATION_SWITCHER_OBS_VS_FCST },
  ];
}

/**
 * Destructuring or spreading this object would freeze the texts in the language of that moment.
 */
export const stationTypeLabels = {
  get airq(): string {
    return trans.t.STATION_TYPE_AQI;
  },
  get station(): string {
    return trans.t.STATION_TYPE_WEATHER;
  },
};
