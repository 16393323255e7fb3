import { Color, colors, metrics, trans, utils, type Metric, type TextKey } from '@kovraCore';

/** How one measured quantity is named, converted and drawn. */
export interface Quantity {
  readonly name?: string;
  metric?: Metric;
  /** The metric's ident, where it is not the quantity's key. */
  metricName?: string;
  /** The unit of a quantity without a metric. */
  metricText?: string;
  color?: Color;
  /** The height of the quantity's row in a graph, in px: with data, and without. */
  height?: number;
  minHeight?: number;
  /** The only view, and the only kind of station, that has the row. */
  useInType?: 'basic' | 'wind';
  useInStationType?: string;
  useInLegend?: boolean;
  /** The series that it shows, where that is not named like its key. */
  obsDataProperty?: string;
  /** Shares one band of the graph with the others of its kind. */
  combinedGraph?: boolean;
  renderAsPollutant?: boolean;
  /** Yields markup. */
  convertValue?: (value: number | null) => string;
}

/** The name is looked up when it is read: its texts may arrive after this module, and the language may change. */
const named = (key: TextKey, fields: Omit<Quantity, 'name'>): Quantity => ({
  ...fields,
  get name() {
    return trans.t[key];
  },
});

const tableOf = <Key extends string>(rows: Record<Key, Quantity>) => rows;

export const rhColorScale = new Color({
  // Users' own colours are kept by ident, and those for the map's humidity count here too.
  ident: 'rh',
  steps: 1024,
  default: [
    [0, 'rgb(235,180,161)'],
    [40, 'rgb(209,192,136)'],
    [80, 'rgb(158,235,146)'],
    [90, 'rgb(125,214,221)'],
    [97, 'rgb(154,179,214)'],
    [100, 'rgb(210,161,214)'],
  ],
});

export const timeRowQuantities = tableOf({
  days: { height: 28, useInLegend: true },
  hour: named('STATION_LEGEND_TIME', { height: 20, useInLegend: true }),
  hourZulu: { height: 18 },
  ts: {},
});

const large = { height: 60, minHeight: 40, useInLegend: true };
const small = { height: 30, minHeight: 20, useInLegend: true };
const combined = { height: 40, useInLegend: true, combinedGraph: true };

/** In the order of a weather station's rows. */
export const observationQuantities = tableOf({
  ...timeRowQuantities,
  temp: named('TEMP', { ...large, useInType: 'basic', metric: metrics.temp, color: colors.temp }),
  extendedWind: named('WIND', { ...large, useInType: 'wind', obsDataProperty: 'wind', metric: metrics.wind }),
  dewPoint: named('DEW_POINT', { metric: metrics.temp }),
  wind: named('WIND', { ...small, useInType: 'basic', metric: metrics.wind, color: colors.wind }),
  windDir: named('WIND_DIR', {
    convertValue: (dir) =>
      utils.isValidNumber(dir) ? `${utils.windDir2html({ dir, wind: 1 })}${dir}°` : 'var',
  }),
  gust: named('GUST', { metric: metrics.wind }),
  compressedTemp: named('TEMP', {
    ...small,
    useInType: 'wind',
    obsDataProperty: 'temp',
    metric: metrics.temp,
  }),
  precip: named('JUST_RAIN', { ...combined, metricName: 'rain', metric: metrics.rain }),
  solar_radiation: named('STATION_LEGEND_SOLAR_RADIATION', { ...combined, metricText: 'W/m²' }),
  uv: named('UVINDEX', combined),
  pressure: named('PRESS', { ...combined, metric: metrics.pressure, color: colors.pressure }),
  rh: named('RH', { height: 15, useInLegend: true, metric: metrics.rh, color: rhColorScale }),
  category: named('STATION_LEGEND_FLIGHT_RULES', { height: 25, useInLegend: true, metricText: 'm' }),
  visibility: named('VISIBILITY', {
    height: 18,
    useInLegend: true,
    useInStationType: 'wmo',
    metricText: 'km',
    color: colors.visibility,
  }),
  precipTime: {},
  weathercode: {},
});

const pollutant = (key: TextKey, metricText: string) =>
  named(key, { height: 27, useInLegend: true, renderAsPollutant: true, metricText });

const pollutants = {
  pm25: pollutant('STATION_LEGEND_PM25', 'PM25'),
  pm10: pollutant('STATION_LEGEND_PM10', 'PM10'),
  so2: pollutant('STATION_LEGEND_SULPHUR', 'SO₂'),
  bc: pollutant('STATION_LEGEND_CARBON', 'BC'),
  co: pollutant('STATION_LEGEND_CARBON_CO', 'CO'),
  co2: pollutant('STATION_LEGEND_CO2', 'CO₂'),
  no: pollutant('STATION_LEGEND_NO', 'NO'),
  no2: pollutant('STATION_LEGEND_NO2', 'NO₂'),
  nox: pollutant('STATION_LEGEND_NOX', 'NOₓ'),
  o3: pollutant('GO3', 'O₃'),
};

export type PollutantKey = keyof typeof pollutants;

export const pollutantQuantityKeys = Object.keys(pollutants) as PollutantKey[];

/** In the order of an air quality sensor's rows. */
export const airQualityQuantities = tableOf({
  ...timeRowQuantities,
  aqi: named('STATION_LEGEND_AIRQ', { height: 60, useInLegend: true }),
  ...pollutants,
  pollutant: {},
});
