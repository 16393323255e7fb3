/*
 * Holds the table through which raw data values become readable ones. An entry is an object of a
 * metric class that is told its default units, a conversion with a `precision` for each unit and,
 * where there are any, the way back, a legend and links to related metrics; the satellite and the
 * `PrecipMetric` entries hand over no conversions. The small functions before the table supply the
 * arithmetic that several entries share, while the classes choose the unit, round and write the
 * text. The objects are shared by the whole app, so a unit chosen on one of them holds everywhere.
 */
import { rtrnSelf } from './Metric';
import {
  CloudsMetric,
  DroughtMetric,
  FogMetric,
  FwiMetric,
  IcingMetric,
  NumberedMetric,
  PrecipMetric,
  PtypeMetric,
  RadarPTypeMetric,
  SatelliteMetric,
  TurbulenceMetric,
  UVIndexMetric,
} from './MetricClasses';

/**
 * One step of arithmetic between the unit of the data and a unit for the user, in either
 * direction: entries in `conv` lead to the user's unit, those in `backConv` to the data's.
 * Rounding is mostly left to the `precision` beside the conversion, where a negative number rounds
 * before the decimal point. For example, an altitude of 1234 m becomes 4049 ft here, and the
 * precision of -2 makes that 4000. A conversion must depend on its argument alone, as the same
 * function may serve several units and metrics.
 */
type Conversion = (value: number) => number;

/**
 * Takes the factor first and returns the function that waits for the value, so that the table can
 * name a conversion without writing one out. With 1.943844 a wind of 15 m/s gives 29.16, shown as
 * 29 kt; with 3.6 it gives 54 km/h. The result is not rounded here, because the same factor is
 * used with different precisions: knots have none of their decimals for wind but one for currents.
 */
const times =
  (factor: number): Conversion =>
  (value) =>
    value * factor;
/**
 * The counterpart of `times`, for units larger than that of the data and for the way back. Where a
 * unit has both directions, give both the same constant, or a value will drift when it is
 * converted and read again. Wind shows the pair at work: 15 m/s are shown as 29 kt, and 29 /
 * 1.943844 is 14.92, which rounds to 15 again. Pressure has it the other way round, with the
 * division in `conv`: 101325 Pa / 100 gives 1013.25, shown as 1013 hPa. A divisor of zero would
 * turn values into Infinity.
 */
const dividedBy =
  (divisor: number): Conversion =>
  (value) =>
    value / divisor;

/** Wind speeds in m/s at which the next Beaufort force begins. */
const beaufortLimits = [0.3, 1.5, 3.3, 5.5, 8, 10.8, 13.9, 17.2, 20.7, 24.5, 28.4, 32.6];

/**
 * Turns a speed into a force by its place among the limits, since the index of the first limit
 * above the speed is the force itself. This works only while `beaufortLimits` rises steadily and
 * begins with the end of force 0. The result is a whole number already, so the precision of 0
 * beside it in the table changes nothing.
 */
function toBeaufort(metresPerSecond: number): number {
  // The comparison is strict, so a speed that equals a limit belongs to the higher force: 0.29 m/s
  // is force 0, while 0.3 is not below the first limit but below 1.5, which makes it force 1. For
  // 15 m/s the first greater limit is 17.2 at index 7, hence force 7. Negative speeds are below
  // the first limit and count as force 0.
  const force = beaufortLimits.findIndex((limit) => metresPerSecond < limit);
  // No limit is greater from 32.6 m/s on, and `findIndex` then answers -1. The number of limits,
  // 12, is the highest force, so it follows the list if that should change. NaN is below no limit
  // either and would come out as 12 too, so missing values have to be sorted out before the
  // conversion.
  return force === -1 ? beaufortLimits.length : force;
}

/**
 * Answers with the speed at which the given force ends and the next one begins, not with its
 * middle or its start: force 0 gives 0.3 m/s, force 1 gives 1.5 and force 7 gives 17.2. A force
 * covers a span of speeds, so the speed that was once converted cannot be recovered from it. The
 * table rounds the result to whole m/s, which makes 2 of the 1.5.
 */
function fromBeaufort(force: number): number {
  // Fractions are cut off first, so 3.7 counts as force 3 and gives 5.5 m/s. The index is then
  // held between 0 and 11: a negative force gives 0.3, and force 12, which has no upper limit,
  // gives 32.6 just as force 11 does. Thanks to these bounds the `!` holds for every number except
  // NaN, which passes through `Math.min` and `Math.max` unchanged and must not get here.
  return beaufortLimits[Math.max(0, Math.min(beaufortLimits.length - 1, Math.floor(force)))]!;
}

/** From radar reflectivity in dBZ to rain in mm/h, after Marshall and Palmer. */
const toRainRate: Conversion = (reflectivity) => (10 ** (reflectivity / 10) * 0.005) ** 0.625;
/**
 * Undoes `toRainRate` step by step: 1.6 is 1 / 0.625, and dividing by 0.005 cancels the
 * multiplication there, so the constants of both functions may only be changed together. For 12
 * mm/h the power is 53.3, divided by 0.005 it is about 10660, and ten times its logarithm is
 * 40.28, shown as 40.3 dBZ. No rain at all has no finite reflectivity: 0 gives -Infinity, and a
 * negative rate gives NaN. Inches have to be multiplied by 25.4 before they come here; 0.45 in/h
 * are 11.43 mm/h and lead to 39.94 dBZ.
 */
const fromRainRate: Conversion = (millimetresPerHour) => 10 * Math.log10(millimetresPerHour ** 1.6 / 0.005);

/**
 * One object for `efiWind`, `efiTemp` and `efiRain`, so a change to it reaches all three. Their
 * data run from -1 to 1, and the legends go on naming their lines by these raw values; only the
 * number shown is a percentage, such as -35 for -0.35. `Math.round` also removes what binary
 * fractions leave behind: 0.29 * 100 is slightly less than 29. The three have no `backConv`, so a
 * percentage cannot be turned into an index again.
 */
const indexAsPercent = { '%': { conversion: (index: number) => Math.round(index * 100), precision: 0 } };

/** Every quantity with its units. Making one declares its store key, so this module must load before settings are merged. */
export const metrics = {
  temp: new NumberedMetric({
    ident: 'temp',
    defaults: ['°C', '°F'],
    nativeSync: true,
    conv: {
      '°C': { conversion: (kelvin) => kelvin - 273.15, precision: 0 },
      '°F': { conversion: (kelvin) => (kelvin * 9) / 5 - 459.67, precision: 0 },
    },
    backConv: {
      '°C': { conversion: (celsius) => celsius + 273.15, precision: 0 },
      '°F': { conversion: (fahrenheit) => ((fahrenheit + 459.67) * 5) / 9, precision: 0 },
    },
    legend: {
      description: ['°C', '°F'],
      lines: [
        [252, -20, -5],
        [262, -10, 15],
        [272, 0, 30],
        [282, 10, 50],
        [292, 20, 70],
        [302, 30, 85],
        [313, 40, 100],
      ],
    },
  }),
  wind: new NumberedMetric({
    ident: 'wind',
    defaults: ['kt'],
    nativeSync: true,
    conv: {
      kt: { conversion: times(1.943844), precision: 0 },
      bft: { conversion: toBeaufort, precision: 0 },
      'm/s': { conversion: rtrnSelf, precision: 0 },
      'km/h': { conversion: times(3.6), precision: 0 },
      mph: { conversion: times(2.236936), precision: 0 },
    },
    backConv: {
      kt: { conversion: dividedBy(1.943844), precision: 0 },
      bft: { conversion: fromBeaufort, precision: 0 },
      'm/s': { conversion: rtrnSelf, precision: 0 },
      'km/h': { conversion: dividedBy(3.6), precision: 0 },
      mph: { conversion: dividedBy(2.236936), precision: 0 },
    },
    legend: {
      description: ['kt', 'bft', 'm/s', 'mph', 'km/h'],
      lines: [
        [0, 0, 0, 0, 0, 0],
        [3, 5, 2, 3, 6, 10],
        [5, 10, 3, 5, 10, 20],
        [10, 20, 5, 10, 20, 35],
        [15, 30, 7, 15, 35, 55],
        [20, 40, 8, 20, 45, 70],
        [30, 60, 11, 30, 70, 100],
      ],
    },
  }),
  rh: new NumberedMetric({
    ident: 'rh',
    defaults: ['%'],
    conv: { '%': { conversion: rtrnSelf, precision: 0 } },
    legend: {
      description: ['%'],
      lines: [
        [30, 30],
        [50, 50],
        [80, 80],
        [90, 90],
        [100, 100],
      ],
    },
  }),
  clouds: new CloudsMetric({
    ident: 'clouds',
    defaults: ['rules'],
    conv: { rules: { conversion: rtrnSelf, precision: 0 }, '%': { conversion: rtrnSelf, precision: 0 } },
    legend: {
      description: ['rules', '%'],
      lines: [
        [0, 'SKC', 0],
        [25, 'FEW', 25],
        [50, 'SCT', 50],
        [70, 'BKN', 70],
        [100, 'OVC', 100],
      ],
    },
  }),
  pressure: new NumberedMetric({
    ident: 'pressure',
    defaults: ['hPa', 'inHg'],
    nativeSync: true,
    conv: {
      hPa: { conversion: dividedBy(100), precision: 0 },
      mmHg: { conversion: dividedBy(133.322387415), precision: 0 },
      inHg: { conversion: dividedBy(3386.389), precision: 2 },
    },
    backConv: {
      hPa: { conversion: times(100), precision: 0 },
      mmHg: { conversion: times(133.322387415), precision: 0 },
      inHg: { conversion: times(3386.389), precision: 2 },
    },
    legend: {
      description: ['hPa', 'inHg', 'mmHg'],
      lines: [
        [99000, 990, 29.2, 742],
        [100000, 1000, 29.6, 750],
        [101000, 1010, 29.8, 757],
        [102000, 1020, 30.1, 765],
        [103000, 1030, 30.4, 772],
      ],
    },
  }),
  rain: new PrecipMetric({
    ident: 'rain',
    legend: {
      description: ['mm', 'in'],
      lines: [
        [1.5, 1.5, '.06'],
        [2, 2, '.08'],
        [3, 3, '.11'],
        [7, 7, '.24'],
        [10, 10, '.39'],
        [20, 20, '.78'],
        [30, 30, 1.2],
      ],
    },
  }),
  snow: new NumberedMetric({
    ident: 'snow',
    defaults: ['cm', 'in'],
    nativeSync: true,
    cohesion: { rain: { in: 'in', cm: 'mm' } },
    conv: { cm: { conversion: rtrnSelf, precision: 1 }, in: { conversion: times(0.39), precision: 1 } },
    backConv: {
      cm: { conversion: rtrnSelf, precision: 1 },
      in: { conversion: dividedBy(0.39), precision: 1 },
    },
    legend: {
      description: ['cm', 'in'],
      lines: [
        [2, 2, '.8'],
        [5, 5, 2],
        [10, 10, 4],
        [50, 50, 20],
        [100, '1m', '3ft'],
        [300, '3m', '9ft'],
      ],
    },
  }),
  cape: new NumberedMetric({
    ident: 'cape',
    defaults: ['J/kg'],
    conv: { 'J/kg': { conversion: rtrnSelf, precision: 0 } },
    legend: {
      description: ['J/kg'],
      lines: [
        [0, 0],
        [500, 500],
        [1500, 1500],
        [2500, 2500],
        [5000, 5000],
      ],
    },
  }),
  gtco3: new NumberedMetric({
    ident: 'gtco3',
    defaults: ['DU'],
    conv: { DU: { conversion: rtrnSelf, precision: 0 } },
    legend: {
      description: ['DU'],
      lines: [
        [150, 150],
        [220, 220],
        [280, 280],
        [330, 330],
        [400, 400],
      ],
    },
  }),
  aod550: new NumberedMetric({
    ident: 'aod550',
    defaults: ['AOD'],
    conv: { AOD: { conversion: rtrnSelf, precision: 3 } },
    legend: {
      description: ['AOD'],
      lines: [
        [0, 0],
        [0.25, 0.25],
        [0.5, 0.5],
        [1, 1],
        [2, 2],
        [4, 4],
      ],
    },
  }),
  pm2p5: new NumberedMetric({
    ident: 'pm2p5',
    defaults: ['µg/m³'],
    conv: { 'µg/m³': { conversion: rtrnSelf, precision: 0 } },
    legend: {
      description: ['µg/m³'],
      lines: [
        [0, 0],
        [10, 10],
        [20, 20],
        [100, 100],
        [1000, 1000],
      ],
    },
  }),
  no2: new NumberedMetric({
    ident: 'no2',
    defaults: ['µg/m³'],
    conv: { 'µg/m³': { conversion: rtrnSelf, precision: 2 } },
    legend: {
      description: ['µg/m³'],
      lines: [
        [0, 0],
        [1, 1],
        [5, 5],
        [25, 25],
        [100, 100],
      ],
    },
  }),
  tcso2: new NumberedMetric({
    ident: 'tcso2',
    defaults: ['mg/m²'],
    conv: { 'mg/m²': { conversion: rtrnSelf, precision: 2 } },
    legend: {
      description: ['mg/m²'],
      lines: [
        [0, 0],
        [1, 1],
        [5, 5],
        [25, 25],
        [100, 100],
      ],
    },
  }),
  go3: new NumberedMetric({
    ident: 'go3',
    defaults: ['µg/m³'],
    conv: { 'µg/m³': { conversion: rtrnSelf, precision: 2 } },
    legend: {
      description: ['µg/m³'],
      lines: [
        [0, 0],
        [10, 10],
        [20, 20],
        [100, 100],
        [1000, 1000],
      ],
    },
  }),
  altitude: new NumberedMetric({
    ident: 'altitude',
    defaults: ['m', 'ft'],
    conv: {
      m: { conversion: rtrnSelf, precision: -2 },
      ft: { conversion: (metres) => Math.round(metres * 3.28084), precision: -2 },
    },
    backConv: {
      m: { conversion: rtrnSelf, precision: -2 },
      ft: { conversion: (feet) => Math.round(feet / 3.28084), precision: -2 },
    },
    legend: {
      description: ['m', 'ft'],
      lines: [
        [0, 0, 0],
        [1000, 1000, 3000],
        [1500, 1500, 5000],
        [5000, '5k', 'FL150'],
        [9000, '9k', 'FL300'],
      ],
    },
  }),
  elevation: new NumberedMetric({
    ident: 'elevation',
    defaults: ['m', 'ft'],
    conv: {
      m: { conversion: rtrnSelf, precision: 0 },
      ft: { conversion: (metres) => Math.round(metres * 3.28084), precision: 0 },
    },
    backConv: {
      m: { conversion: rtrnSelf, precision: 0 },
      ft: { conversion: (feet) => Math.round(feet / 3.28), precision: 0 },
    },
  }),
  distance: new NumberedMetric({
    ident: 'distance',
    defaults: ['km', 'mi'],
    nativeSync: true,
    conv: {
      km: { conversion: dividedBy(1000), precision: 1 },
      mi: { conversion: dividedBy(1609.344), precision: 1 },
      NM: { conversion: dividedBy(1852), precision: 1 },
    },
    backConv: {
      km: { conversion: times(1000), precision: 1 },
      mi: { conversion: times(1609.344), precision: 1 },
      NM: { conversion: times(1852), precision: 1 },
    },
  }),
  speed: new NumberedMetric({
    ident: 'speed',
    defaults: ['kt'],
    conv: {
      'km/h': { conversion: times(3.6), precision: 0 },
      mph: { conversion: times(2.236936), precision: 0 },
      kt: { conversion: times(1.943844), precision: 0 },
      'm/s': { conversion: rtrnSelf, precision: 0 },
    },
    backConv: {
      'km/h': { conversion: dividedBy(3.6), precision: 12 },
      mph: { conversion: dividedBy(2.236936), precision: 12 },
      kt: { conversion: dividedBy(1.943844), precision: 12 },
      'm/s': { conversion: rtrnSelf, precision: 12 },
    },
  }),
  waves: new NumberedMetric({
    ident: 'waves',
    defaults: ['m', 'ft'],
    conv: { m: { conversion: rtrnSelf, precision: 1 }, ft: { conversion: times(3.28084), precision: 0 } },
    legend: {
      description: ['m', 'ft'],
      lines: [
        [0.5, 0.5, 1.6],
        [1, 1, 3.3],
        [1.5, 1.5, 5],
        [2, 2, 6.6],
        [6, 6, 20],
        [9, 9, 30],
      ],
    },
  }),
  currents: new NumberedMetric({
    ident: 'currents',
    defaults: ['kt'],
    separator: ' ',
    conv: {
      kt: { conversion: times(1.943844), precision: 1 },
      'm/s': { conversion: rtrnSelf, precision: 2 },
      'km/h': { conversion: times(3.6), precision: 1 },
      mph: { conversion: times(2.236936), precision: 1 },
    },
    legend: {
      description: ['kt', 'm/s', 'mph', 'km/h'],
      lines: [
        [0, 0, 0, 0, 0],
        [0.2, 0.4, 0.2, 0.4, 0.7],
        [0.4, 0.8, 0.4, 0.9, 1.4],
        [0.8, 1.6, 0.8, 1.8, 2.9],
        [1, 2, 1, 2.2, 3.6],
        [1.6, 3.2, 1.6, 3.6, 5.8],
      ],
    },
  }),
  visibility: new NumberedMetric({
    ident: 'visibility',
    defaults: ['km', 'sm'],
    conv: {
      rules: { conversion: dividedBy(1000), precision: 1, label: 'km' },
      km: { conversion: dividedBy(1000), precision: 1 },
      sm: { conversion: times(0.00062137), precision: 1 },
    },
    legend: {
      description: ['rules', 'km', 'sm'],
      lines: [
        [0, 'LIFR', '.8', '.5'],
        [3000, 'IFR', 2.7, 1.5],
        [7000, 'MVFR', 6, 4],
        [16000, 'VFR', 16, 10],
      ],
    },
  }),
  visibilityNoRules: new NumberedMetric({
    ident: 'visibilityNoRules',
    defaults: ['km', 'sm'],
    conv: {
      km: { conversion: dividedBy(1000), precision: 1 },
      sm: { conversion: times(0.00062137), precision: 1 },
    },
    legend: {
      description: ['km', 'sm'],
      lines: [
        [0, '.8', '.5'],
        [3000, 2.7, 1.5],
        [7000, 6, 4],
        [16000, 16, 10],
      ],
    },
  }),
  so2: new NumberedMetric({
    ident: 'so2',
    defaults: ['µg/m³'],
    conv: { 'µg/m³': { conversion: rtrnSelf, precision: 2 } },
    legend: {
      description: ['µg/m³'],
      lines: [
        [0, 0],
        [1, 1],
        [5, 5],
        [10, 10],
        [80, 80],
      ],
    },
  }),
  dust: new NumberedMetric({
    ident: 'dust',
    defaults: ['µg/m³'],
    conv: { 'µg/m³': { conversion: rtrnSelf, precision: 1 } },
    legend: {
      description: ['µg/m³'],
      lines: [
        [0, 0],
        [50, 50],
        [100, 100],
        [500, 500],
        [800, 800],
      ],
    },
  }),
  cosc: new NumberedMetric({
    ident: 'cosc',
    defaults: ['ppbv'],
    conv: { ppbv: { conversion: rtrnSelf, precision: 0 } },
    legend: {
      description: ['ppbv'],
      lines: [
        [0, 0],
        [50, 50],
        [100, 100],
        [500, 500],
        [1200, 1200],
      ],
    },
  }),
  radar: new NumberedMetric({
    ident: 'radar',
    defaults: ['dBZ', 'mm/h'],
    conv: {
      dBZ: { conversion: rtrnSelf, precision: 0 },
      'mm/h': { conversion: toRainRate, precision: 1 },
      'in/h': { conversion: (reflectivity) => toRainRate(reflectivity) / 25.4, precision: 2 },
    },
    backConv: {
      dBZ: { conversion: rtrnSelf, precision: 0 },
      'mm/h': { conversion: fromRainRate, precision: 1 },
      'in/h': { conversion: (inchesPerHour) => fromRainRate(inchesPerHour * 25.4), precision: 2 },
    },
    legend: {
      description: ['dBZ', 'mm/h', 'in/h'],
      lines: [
        [0, 0, 0, 0],
        [20, 20, 0.6, 0.02],
        [30, 30, 3, 0.1],
        [40, 40, 12, 0.5],
        [50, 50, 50, 2],
        [60, 60, 200, 8],
      ],
    },
  }),
  satellite: new SatelliteMetric({ ident: 'satellite' }),
  ptype: new PtypeMetric({
    ident: 'ptype',
    defaults: ['ptype'],
    conv: { ptype: { conversion: rtrnSelf, precision: 0, label: '' } },
    legend: {
      isDiscrete: true,
      labels: [
        ['JUST_RAIN', 'rgb(0,153,182)'],
        ['FZ_RAIN', 'rgb(144,0,150)'],
        ['MX_ICE', 'rgb(81,12,15)'],
        ['SNOW', 'rgb(178,178,178)'],
        ['WET_SN', 'rgb(86,148,86)'],
        ['RA_SN', 'rgb(149,161,9)'],
      ],
    },
  }),
  radarPType: new RadarPTypeMetric({
    ident: 'radarPType',
    defaults: ['ptype'],
    conv: { ptype: { conversion: rtrnSelf, precision: 0, label: '' } },
  }),
  gh: new NumberedMetric({
    ident: 'gh',
    defaults: ['m'],
    conv: { m: { conversion: rtrnSelf, precision: 0 } },
  }),
  fog: new FogMetric({
    ident: 'fog',
    defaults: ['type'],
    conv: { type: { conversion: rtrnSelf, precision: 0 } },
    legend: {
      isDiscrete: true,
      hasEqualItemsWidth: true,
      labels: [
        ['FOG', 'rgb(198,198,198)'],
        ['FOG_RIME', 'rgb(201,201,255)'],
      ],
    },
  }),
  lightDensity: new NumberedMetric({
    ident: 'lightDensity',
    defaults: ['l/km²'],
    conv: { 'l/km²': { conversion: rtrnSelf, precision: 2 } },
    legend: {
      description: ['l/km²'],
      lines: [
        [0, 0],
        [0.025, '.025'],
        [0.1, '.1'],
        [1, 1],
        [10, 10],
        [20, 20],
      ],
    },
  }),
  efiWind: new NumberedMetric({
    ident: 'efiWind',
    defaults: ['%'],
    conv: indexAsPercent,
    legend: {
      description: ['%'],
      lines: [
        [-1, 'unusually'],
        [-0.75, 'calm'],
        [0.25, ''],
        [0.75, 'extreme'],
        [1, 'wind'],
      ],
      ends: ['EFI_CALM', 'EFI_WIND'],
    },
  }),
  efiTemp: new NumberedMetric({
    ident: 'efiTemp',
    defaults: ['%'],
    conv: indexAsPercent,
    legend: {
      description: ['%'],
      lines: [
        [-1, 'extreme'],
        [-0.75, 'cold'],
        [-0.25, ''],
        [0.25, ''],
        [0.75, 'extreme'],
        [1, 'warm'],
      ],
      ends: ['EFI_COLD', 'EFI_WARMTH'],
    },
  }),
  efiRain: new NumberedMetric({
    ident: 'efiRain',
    defaults: ['%'],
    conv: indexAsPercent,
    legend: {
      description: ['%'],
      lines: [
        [-1, 'very dry'],
        [0, ''],
        [0.1, ''],
        [0.75, 'extreme'],
        [1, 'precip.'],
      ],
      ends: ['EFI_DRY', 'EFI_PRECIPITATION'],
    },
  }),
  drought: new DroughtMetric({
    ident: 'drought',
    defaults: ['drought'],
    conv: { drought: { conversion: rtrnSelf, precision: 0 } },
    legend: {
      isDiscrete: true,
      labels: [
        ['INTERSUCHO_AWP_1', 'rgb(241,223,120)'],
        ['INTERSUCHO_AWP_2', 'rgb(236,184,50)'],
        ['INTERSUCHO_AWP_3', 'rgb(221,144,13)'],
        ['INTERSUCHO_AWP_4', 'rgb(194,95,0)'],
        ['INTERSUCHO_AWP_5', 'rgb(158,34,12)'],
        ['INTERSUCHO_AWP_6', 'rgb(120,0,19)'],
      ],
    },
  }),
  moistureAnom40: new PrecipMetric({
    ident: 'moistureAnom40',
    legend: {
      description: ['mm', 'in'],
      lines: [
        [-60, -60, -2.36],
        [-30, -30, -1.18],
        [0, 0, 0],
        [30, 30, 1.18],
        [60, 60, 2.36],
      ],
    },
  }),
  moistureAnom100: new PrecipMetric({
    ident: 'moistureAnom100',
    legend: {
      description: ['mm', 'in'],
      lines: [
        [-100, -100, -3.94],
        [-60, -60, -2.36],
        [-30, -30, -1.18],
        [0, 0, 0],
        [30, 30, 1.18],
        [60, 60, 2.36],
        [100, 100, 3.94],
      ],
    },
  }),
  fwi: new FwiMetric({
    ident: 'fwi',
    defaults: ['fwi'],
    conv: { fwi: { conversion: rtrnSelf, precision: 0 } },
    legend: {
      isDiscrete: true,
      labels: [
        ['INTERSUCHO_FWI_1', 'rgb(75,168,64)'],
        ['INTERSUCHO_FWI_2', 'rgb(234,232,63)'],
        ['INTERSUCHO_FWI_3', 'rgb(236,142,65)'],
        ['INTERSUCHO_FWI_4', 'rgb(220,60,48)'],
        ['INTERSUCHO_FWI_5', 'rgb(162,37,30)'],
        ['INTERSUCHO_FWI_6', 'rgb(131,42,109)'],
      ],
    },
  }),
  dfm10h: new NumberedMetric({
    ident: 'dfm10h',
    defaults: ['%'],
    conv: { '%': { conversion: rtrnSelf, precision: 0 } },
    legend: {
      description: ['%'],
      lines: [
        [0, 0],
        [4, 4],
        [8, 8],
        [10, 10],
        [30, 30],
        [40, 40],
      ],
    },
  }),
  solarpower: new NumberedMetric({
    ident: 'solarpower',
    defaults: ['W/m²'],
    conv: { 'W/m²': { conversion: rtrnSelf, precision: 0 } },
    legend: {
      description: ['W/m²'],
      lines: [
        [0, 0],
        [250, 250],
        [500, 500],
        [750, 750],
        [1000, 1000],
      ],
    },
  }),
  wavePower: new NumberedMetric({
    ident: 'wavePower',
    defaults: ['kW/m'],
    conv: { 'kW/m': { conversion: rtrnSelf, precision: 0 } },
    legend: {
      description: ['kW/m'],
      lines: [
        [0, 0],
        [5, 5],
        [10, 10],
        [15, 15],
        [20, 20],
        [300, 300],
      ],
    },
  }),
  uvindex: new UVIndexMetric({
    ident: 'uvindex',
    defaults: ['uvindex'],
    conv: { uvindex: { conversion: rtrnSelf, precision: 0 } },
    legend: {
      isDiscrete: true,
      hasEqualItemsWidth: true,
      labels: [
        ['UV_LOW', 'rgb(41,148,26)'],
        ['UV_MODERATE', 'rgb(235,224,0)'],
        ['UV_HIGH', 'rgb(222,120,0)'],
        ['UV_VERY_HIGH', 'rgb(210,30,0)'],
        ['UV_EXTREME', 'rgb(162,83,144)'],
      ],
    },
  }),
  turbulence: new TurbulenceMetric({
    ident: 'turbulence',
    defaults: ['EDR'],
    conv: { EDR: { conversion: rtrnSelf, precision: 0 } },
    legend: {
      isDiscrete: true,
      hasEqualItemsWidth: true,
      labels: [
        ['TURBULENCE_LIGHT2', 'rgb(152,228,216)'],
        ['TURBULENCE_MODERATE2', 'rgb(130,174,46)'],
        ['TURBULENCE_SEVERE2', 'rgb(172,89,0)'],
        ['TURBULENCE_EXTREME2', 'rgb(154,13,81)'],
      ],
    },
  }),
  icing: new IcingMetric({
    ident: 'icing',
    defaults: ['%'],
    conv: { '%': { conversion: rtrnSelf, precision: 0 } },
    legend: {
      isDiscrete: true,
      hasEqualItemsWidth: true,
      labels: [
        ['ICING_TRACE2', 'rgb(141,212,239)'],
        ['ICING_LIGHT2', 'rgb(89,176,228)'],
        ['ICING_MODERATE2', 'rgb(57,129,207)'],
        ['ICING_SEVERE2', 'rgb(55,68,186)'],
      ],
    },
  }),
  area: new NumberedMetric({
    ident: 'area',
    defaults: ['km²', 'acres'],
    conv: {
      'km²': { conversion: rtrnSelf, precision: 1 },
      acres: { conversion: times(247.105), precision: 0 },
    },
  }),
  aqi: new NumberedMetric({
    ident: 'aqi',
    defaults: ['AQI'],
    conv: { AQI: { conversion: rtrnSelf, precision: 0 } },
    legend: {
      isDiscrete: true,
      hasEqualItemsWidth: true,
      labels: [
        ['AIRQ_RANGE_GOOD', 'rgb(20,140,20)'],
        ['AIRQ_RANGE_MODERATE', 'rgb(188,188,38)'],
        ['AIRQ_RANGE_UNHEALTHY', 'rgb(201,131,60)'],
        ['AIRQ_RANGE_HAZARDOUS', 'rgb(186,47,87)'],
      ],
    },
  }),
  pollen: new NumberedMetric({
    ident: 'pollen',
    defaults: ['gr./m³'],
    conv: { 'gr./m³': { conversion: rtrnSelf, precision: 0 } },
  }),
  fallback: new NumberedMetric({
    ident: 'fallback',
    defaults: ['fallback'],
    conv: { fallback: { conversion: rtrnSelf, precision: 0 } },
  }),
  period: new NumberedMetric({
    ident: 'period',
    defaults: ['s.'],
    conv: { 's.': { conversion: rtrnSelf, precision: 1 } },
  }),
  highAltitudeWind: new NumberedMetric({
    ident: 'highAltitudeWind',
    defaults: ['kt'],
    conv: { kt: { conversion: times(1.943844), precision: 0 } },
    legend: {
      description: ['kt'],
      lines: [
        [3, 5],
        [8, 15],
        [15, 30],
        [30, 60],
        [50, 100],
        [75, 150],
        [100, 200],
      ],
    },
  }),
};

/**
 * Taken from the keys of the table, so a new entry extends the type and a removed one makes its
 * remaining uses fail to compile. This needs the inferred type of `metrics`: annotated as a record
 * with string keys, the table would accept any text here. Each entry repeats its key as `ident`,
 * and the two must stay equal, because announcements of a changed unit carry the ident while
 * lookups such as `metrics[ident]` use the key.
 */
export type MetricIdent = keyof typeof metrics;
