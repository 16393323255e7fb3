import { logError } from '../foundation/network/errors';
import { store } from '../foundation/settings/store';
import { t, type TextKey } from '../foundation/texts/trans';
import { Metric, rtrnSelf, type MetricOptions, type MetricUnits } from './Metric';

/** Converts through its tables of units and rounds. */
export class NumberedMetric extends Metric {
  /** `back` reads a value given in that unit into the data unit. */
  convertNumber(value: number, precision?: number | null, unit = this.metric, back = false): number {
    const entry = ((back && this.backConv) || this.conv)[unit];
    if (!entry) {
      logError('convertNumber', `Conversion method for ${unit} is not defined!`);
      return 0;
    }
    const scale = 10 ** (precision ?? entry.precision);
    return Math.round(entry.conversion(value) * scale) / scale;
  }
}

/** The value is a class or an index of its own and stays as it is. */
export class DiscreteMetric extends Metric {
  override useConvertValue = true;

  convertNumber(value: number): number {
    return value;
  }
}

export class CloudsMetric extends NumberedMetric {
  override useConvertValue = true;

  protected override describe(
    value: number,
    separator?: string,
    suffix?: string,
    precision?: number,
  ): string {
    if (this.metric !== 'rules') return super.describe(value, separator, suffix, precision);
    return this.getRulesLabel(value) ?? `${Math.round(value)}%`;
  }

  /** The aviation term of a cloud cover in per cent. */
  getRulesLabel(value: number): string | null {
    if (!this.legend || this.legend.isDiscrete) return null;
    const line = this.legend.lines.findLast(([from]) => from <= value);
    return line ? String(line[1]) : null;
  }
}

/** The first entry whose limit is at or above the value gives the text; the last one has no limit. */
const findText = (value: number, steps: readonly (readonly [upTo: number, key: TextKey])[]): string =>
  t[steps.find(([upTo]) => value <= upTo)?.[1] ?? steps.at(-1)![1]];

const precipitationKeys = [
  'RAIN',
  'JUST_RAIN',
  'THUNDER',
  'FZ_RAIN',
  'MX_ICE',
  'SNOW',
  'WET_SN',
  'RA_SN',
  'PELLETS',
  'LIGHT_THUNDER',
  'THUNDER',
  'HEAVY_THUNDER',
] satisfies TextKey[];

export class PtypeMetric extends DiscreteMetric {
  protected override describe(value: number): string {
    const key = precipitationKeys[value];
    return key ? t[key] : '';
  }
}

export class RadarPTypeMetric extends DiscreteMetric {
  protected override describe(value: number): string {
    if (value <= 48) return t.SNOW;
    return value >= 200 ? t.HAIL : t.JUST_RAIN;
  }
}

export class UVIndexMetric extends DiscreteMetric {
  /** The index is a whole number, also between two points of the data. */
  protected override describe(value: number): string {
    const index = Math.round(value);
    if (index === 0) return t.NONE;
    return findText(index, [
      [2, 'UV_LOW'],
      [5, 'UV_MODERATE'],
      [7, 'UV_HIGH'],
      [10, 'UV_VERY_HIGH'],
      [Infinity, 'UV_EXTREME'],
    ]);
  }
}

/** The text of the value's class, for keys that end in the number of the class. */
function getClassText(prefix: string, number: number, lowest: number): string {
  return t[`${prefix}${Math.max(lowest, Math.min(6, number))}` as TextKey];
}

export class DroughtMetric extends DiscreteMetric {
  protected override describe(value: number): string {
    return getClassText('INTERSUCHO_AWP_', Math.round(value) + 1, 0);
  }
}

export class FwiMetric extends DiscreteMetric {
  protected override describe(value: number): string {
    return getClassText('INTERSUCHO_FWI_', Math.round(value), 1);
  }
}

export class FogMetric extends DiscreteMetric {
  protected override describe(value: number): string {
    return findText(value, [
      [0.7, 'NO_FOG'],
      [1, 'FOG'],
      [Infinity, 'FOG_RIME'],
    ]);
  }
}

export class TurbulenceMetric extends NumberedMetric {
  override useConvertValue = true;

  protected override describe(value: number): string {
    if (value >= 79) return t.TURBULENCE_EXTREME2;
    if (value >= 44) return t.TURBULENCE_SEVERE2;
    if (value >= 20) return t.TURBULENCE_MODERATE2;
    return value >= 15 ? t.TURBULENCE_LIGHT2 : '--';
  }
}

export class IcingMetric extends DiscreteMetric {
  protected override describe(value: number): string {
    if (value >= 55) return t.ICING_SEVERE2;
    if (value >= 35) return t.ICING_MODERATE2;
    if (value >= 30) return t.ICING_LIGHT2;
    return value >= 25 ? t.ICING_TRACE2 : '--';
  }
}

/** Amounts of water in millimetres; snow follows into the same system of units. */
export class PrecipMetric extends NumberedMetric {
  override initProperties(): void {
    super.initProperties();
    this.defaults = ['mm', 'in'];
    this.nativeSync = true;
    this.cohesion = { snow: { in: 'in', mm: 'cm' } };
    this.conv = {
      mm: { conversion: rtrnSelf, precision: 1 },
      in: { conversion: (millimetres) => millimetres * 0.0394, precision: 2 },
    };
    this.backConv = {
      mm: { conversion: rtrnSelf, precision: 1 },
      in: { conversion: (inches) => inches * 25.4, precision: 2 },
    };
  }
}

interface SatelliteTemperatures {
  tempAtMinPixelKelvin: number;
  tempAtMaxPixelKelvin: number;
  /** Kelvin for each step of the pixel value. */
  tempDeltaScale: number;
}

/** Brightness temperature behind a pixel of the infrared image; dark pixels are warm. */
export class SatelliteMetric extends NumberedMetric {
  readonly _defaultTempParams: SatelliteTemperatures;

  constructor(options: MetricOptions) {
    super(options);
    this._defaultTempParams = createTemperatures(321.75, 182.75);
  }

  /** The images on screen may have been made for a range of their own. */
  get tempParams(): SatelliteTemperatures {
    const calendar = store.get('satelliteCalendar');
    if (!calendar) return this._defaultTempParams;
    const { tempAtMinPixelKelvin, tempAtMaxPixelKelvin } = this._defaultTempParams;
    return createTemperatures(calendar.tMax ?? tempAtMinPixelKelvin, calendar.tMin ?? tempAtMaxPixelKelvin);
  }

  override initProperties(): void {
    super.initProperties();
    this.defaults = ['K', '°C', '°F'];
    this.conv = this.createUnits((pixel, factor, offset) => {
      const { tempDeltaScale, tempAtMinPixelKelvin } = this.tempParams;
      return (tempDeltaScale * pixel + tempAtMinPixelKelvin) * factor - offset;
    });
    this.backConv = this.createUnits((temperature, factor, offset) => {
      const { tempDeltaScale, tempAtMinPixelKelvin } = this.tempParams;
      return ((temperature + offset) / factor - tempAtMinPixelKelvin) / tempDeltaScale;
    });
    this.legend = {
      description: ['K', '°C', '°F'],
      lines: [
        [150, 240, -33, -28],
        [168, 230, -43, -45],
        [186, 220, -53, -63],
        [205, 210, -63, -82],
        [223, 200, -73, -99],
      ],
    };
  }

  /** `convert` gets what turns kelvins into the unit: a factor, then an offset to take away. */
  private createUnits(convert: (value: number, factor: number, offset: number) => number): MetricUnits {
    const unit = (factor: number, offset: number) => ({
      conversion: (value: number) => Math.round(convert(value, factor, offset)),
      precision: 0,
      na: '',
    });
    return { K: unit(1, 0), '°C': unit(1, 273.15), '°F': unit(9 / 5, 459.67) };
  }
}

function createTemperatures(
  tempAtMinPixelKelvin: number,
  tempAtMaxPixelKelvin: number,
): SatelliteTemperatures {
  const tempDeltaScale = (tempAtMaxPixelKelvin - tempAtMinPixelKelvin) / 255;
  return { tempAtMinPixelKelvin, tempAtMaxPixelKelvin, tempDeltaScale };
}
