import { metrics, products, store, trans, utils } from '@kovraCore';
import { additionalColors } from '../../shared/map/additional-colors/index';
import {
  readNumber,
  type ForecastColumns,
  type ModelForecast,
} from '../../shared/forecast/create-weather-rendering-data/index';
import { nearestTimestampIndex } from '../../shared/forecast/forecast-table/index';

/** An arrow that blows from its side of the compass to the place in the middle. */
export interface CompassArrow {
  ident: string;
  label: string;
  /** Where it comes from, in degrees clockwise from north. */
  from: number;
  text: string;
  lengthPx: number;
  /** Colours of the outer end and of the head. */
  colors: [outer: string, head: string];
}

const [shortestPx, longestPx] = [20, 80];
const wavesArrowPx = 63;

const waveArrows = [
  { ident: 'wind', name: 'WIND', color: '#83f4ff' },
  { ident: 'swell2', name: 'SWELL2', color: '#00ec39' },
  { ident: 'swell1', name: 'SWELL', color: '#ffc165' },
] as const;

/** Wind and swells of the column that the table selects for a time. */
export function createWavesArrows(data: ForecastColumns, time: number): CompassArrow[] {
  const column = nearestTimestampIndex(data.ts, time);
  const read = (name: string) => readNumber(data[name], column);
  return waveArrows.flatMap(({ ident, name, color }) => {
    const value = read(ident);
    const from = read(`${ident}Dir`);
    if (value === null || from === null) return [];
    // A flat sea comes from nowhere, though the models name a side.
    if (ident !== 'wind' && metrics.waves.convertNumber(value) === 0) return [];
    const text =
      ident === 'wind'
        ? metrics.wind.convertValue(value)
        : `${metrics.waves.convertValue(value)}, ${Math.round(read(`${ident}Period`) ?? 0)}s`;
    const label = trans.t[name].toLocaleUpperCase(store.get('usedLang'));
    return { ident, label, from, text, lengthPx: wavesArrowPx, colors: [color, color] as [string, string] };
  });
}

/** The wind of each model; the strongest of these hours has the longest arrow. */
export function createWindArrows(forecasts: readonly ModelForecast[], time: number): CompassArrow[] {
  const ts = forecasts[0]?.fcst.data.ts ?? [];
  const column = nearestTimestampIndex(ts, time);
  const winds = forecasts.flatMap(({ fcst }) =>
    (fcst.data.wind ?? []).slice(Math.max(column - 3, 0), column + 3).map((wind) => wind ?? 0),
  );
  const strongest = Math.max(0, ...winds);
  const { windDetail } = additionalColors;
  return forecasts.flatMap(({ model, fcst: { data } }) => {
    const wind = readNumber(data.wind, column);
    const from = readNumber(data.windDir, column);
    if (wind === null || from === null) return [];
    const gust = readNumber(data.windGust, column) ?? 1.1 * wind;
    const share = strongest ? wind / strongest : 0;
    const lengthPx = utils.clamp(share * longestPx, shortestPx, longestPx);
    const hasGust = lengthPx > 34 && gust > 1.2 * wind;
    const speed = metrics.wind.convertNumber(wind);
    return {
      ident: model,
      label: products[model].modelName ?? model,
      from,
      text: hasGust ? `${speed} G:${metrics.wind.convertNumber(gust)}` : String(speed),
      lengthPx,
      colors: [windDetail.color(gust), windDetail.color(wind)] as [string, string],
    };
  });
}
