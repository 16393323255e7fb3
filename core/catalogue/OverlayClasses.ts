import { levelsData } from '../foundation/page/rootScope';
import { store } from '../foundation/settings/store';
import { t, writeLabel, type TextKey } from '../foundation/texts/trans';
import { template, wave2obj, wind2obj, windDir2html } from '../foundation/utils';
import { colors } from './colors';
import { layers } from './layers';
import { metrics } from './metrics';
import {
  convertWithUnitSpan,
  createSubtextHTML,
  createValueHTML,
  Overlay,
  type DirectionFormatter,
  type OverlayOptions,
  type Reading,
  unitSpan,
} from './Overlay';

type Values = readonly number[];

/** Values: the wind vector in m/s. */
export class WindOverlay extends Overlay {
  override readonly hidePickerElevation = true;

  override read(values: Values): Reading {
    const { wind, dir } = wind2obj(values);
    return { ...super.read([wind]), direction: dir, from: dir };
  }

  override createPickerHTML(values: Values, formatDirection: DirectionFormatter): string {
    const { write, direction } = this.read(values);
    const name = `${windDir2html(wind2obj(values))}${formatDirection(direction!)}`;
    return createValueHTML(`${write(...unitSpan)}<i title="Wind direction from true north">${name}</i>`);
  }
}

/** Values: the wind at the upper end of the chosen heights, which is drawn beneath the areas of danger. */
export class FlightDangersOverlay extends WindOverlay {
  override read(values: Values): Reading {
    const { levels = [] } = layers.highAltitudeWind;
    const chosen = store.get('level');
    const [, height] = levelsData[levels.includes(chosen) ? chosen : levels[0]!][1].split(' ');
    return { ...super.read(values), name: template(t.WIND_AT, { level: height! }) };
  }

  override createPickerHTML(values: Values, formatDirection: DirectionFormatter): string {
    return super.createPickerHTML(values, formatDirection) + createDetailHTML(this.read(values));
  }
}

/** Values: the current's vector in m/s. */
export class CurrentOverlay extends Overlay {
  override readonly hidePickerElevation = true;

  /** A current is named by where it goes. */
  override read(values: Values): Reading {
    const { wind, dir } = wind2obj(values);
    const isValid = wind >= 0 && dir <= 360;
    return { ...super.read([wind]), direction: isValid ? (dir + 180) % 360 : undefined, from: dir };
  }

  override createPickerHTML(values: Values, formatDirection: DirectionFormatter): string {
    const { write, direction } = this.read(values);
    const name = direction === undefined ? '' : formatDirection(direction);
    return createValueHTML(`${write(...unitSpan)}<i title="Direction to">${name}</i>`);
  }
}

/** Values: a vector as long as the period in seconds, then the height in metres. */
export class WaveOverlay extends Overlay {
  override readonly hidePickerElevation = true;

  override initProperties(): Partial<OverlayOptions> {
    return { ...super.initProperties(), overlayColor: colors.waves, overlayMetric: metrics.waves };
  }

  override read(values: Values): Reading {
    const { period, dir, size } = wave2obj(values);
    return { ...super.read([size]), direction: dir, name: t.PERIOD, amount: `${Math.round(period)} s.` };
  }

  override createPickerHTML(values: Values, formatDirection: DirectionFormatter): string {
    const reading = this.read(values);
    const dir = reading.direction!;
    const direction = `<i title="Direction from, true north" data-dir="${dir}">${formatDirection(dir)}</i>`;
    return createValueHTML(reading.write(...unitSpan) + direction) + createDetailHTML(reading);
  }
}

const createDetailHTML = ({ name = '', amount }: Reading) =>
  createSubtextHTML(amount === undefined ? name : `${name} <bdi>${amount}</bdi>`);

/** Value: the class of drought. */
export class AwpOverlay extends Overlay {
  override createPickerHTML([value]: Values): string {
    return `<big>${this.convertValue(value)}</big>`;
  }
}

/** Value: the class of fire danger. */
export class FwiOverlay extends AwpOverlay {}

const inThreeHours = () => `(${template(t.DURATION_HOURS, { hours: 3 })})`;

/** Values: millimetres of precipitation, then the code of its type. */
export class RainPtypeOverlay extends Overlay {
  override readonly hidePickerElevation = true;

  override read([amount, type]: Values): Reading {
    const metric = type === 5 || type === 6 ? metrics.snow : metrics.rain;
    return {
      write: (...aroundUnit) => metric.convertValue(amount, ...aroundUnit),
      name: `${metrics.ptype.convertValue(type!) || t.RAIN} ${inThreeHours()}`,
    };
  }

  override createPickerHTML(values: Values): string {
    const reading = this.read(values);
    return createValueHTML(reading.write(...unitSpan)) + createDetailHTML(reading);
  }
}

/** Values: cloud cover in per cent, then millimetres of precipitation. */
export class CloudsOverlay extends Overlay {
  override readonly hidePickerElevation = true;

  override read([cover, precipitation]: Values): Reading {
    return {
      write: (...aroundUnit) =>
        this.overlayMetric?.useConvertValue
          ? this.convertValue(cover, ...aroundUnit)
          : `${Math.floor(cover!)} %`,
      amount: precipitation! > 0.3 ? metrics.rain.convertValue(precipitation, ' ') : undefined,
    };
  }

  override createPickerHTML(values: Values): string {
    const { write, amount } = this.read(values);
    const rain = amount && `${writeLabel(t.D_PRECI)}<bdi>${amount}</bdi> ${inThreeHours()}`;
    return `<big>${write(' ')}</big>${rain ? createSubtextHTML(rain) : ''}`;
  }
}

/** Values: depth in cm, then density in kg/m³. The data end at five metres. */
export class SnowCoverOverlay extends Overlay {
  override read([depth = 0, density = 0]: Values): Reading {
    const { snow } = metrics;
    return {
      write: (...aroundUnit) =>
        depth > 490 ? `> ${snow.metric === 'cm' ? '5m' : '16ft'}` : snow.convertValue(depth, ...aroundUnit),
      ...(depth > 0.5 && { name: t.SNOWDENSITY, amount: `${Math.round(density)} kg/m3` }),
    };
  }

  override createPickerHTML(values: Values): string {
    const reading = this.read(values);
    return createValueHTML(reading.write(...unitSpan).replace(/^>/, '&gt;')) + createDetailHTML(reading);
  }
}

/** Value: the air quality index. */
export class AqiOverlay extends Overlay {
  override readonly hidePickerElevation = true;

  readonly labels = [
    'AIRQ_RANGE_GOOD',
    'AIRQ_RANGE_MODERATE',
    'AIRQ_RANGE_UNHEALTHY_SENSITIVE',
    'AIRQ_RANGE_UNHEALTHY',
    'AIRQ_RANGE_VERY_UNHEALTHY',
    'AIRQ_RANGE_HAZARDOUS',
  ] as const satisfies TextKey[];

  /** The same classes as those of the stations. */
  getAirQLabel(index: number): string {
    const label = [50, 100, 150, 200, 300].findIndex((highest) => index <= highest);
    return t[this.labels.at(label)!];
  }

  override read([value]: Values): Reading {
    const index = Math.round(value!);
    return { write: () => `${index} AQI`, name: this.getAirQLabel(index) };
  }

  override createPickerHTML(values: Values): string {
    const reading = this.read(values);
    return `<big>${reading.write('')}</big>${createDetailHTML(reading)}`;
  }
}

/** Values: pixel of the satellite image, type of the radar's precipitation, its reflectivity in dBZ. */
export function createRadSatPickerHTML(
  [pixel, type, reflectivity]: Values,
  kind: 'radar' | 'satellite' = 'radar',
): string {
  const isSatellite = kind === 'satellite';
  if ((isSatellite ? pixel! : reflectivity!) < 0) {
    return `<div class="picker__not-available">${t.DATA_NOT_AVBL}</div>`;
  }
  const value = isSatellite
    ? convertWithUnitSpan(metrics.satellite, pixel)
    : convertWithUnitSpan(metrics.radar, reflectivity);

  const rain = metrics.radar.convertValue(reflectivity, ' ');
  let subtext = isSatellite && reflectivity! >= 0 && rain ? `${rain}&nbsp;` : '';
  const showsType = store.get('radarRenderPType');
  if (showsType) {
    const isKnown = reflectivity! > 0 && type! >= 0;
    subtext += isKnown ? metrics.radarPType.convertValue(type!) || t.JUST_RAIN : '&nbsp;';
  }
  return createValueHTML(value) + (showsType ? '<br>' : '') + createSubtextHTML(subtext);
}

export class RadarOverlay extends Overlay {
  override readonly hidePickerElevation = true;

  override createPickerHTML(values: Values): string {
    return createRadSatPickerHTML(values, 'radar');
  }
}

export class SatelliteOverlay extends Overlay {
  override readonly hidePickerElevation = true;

  /** Only the infrared picture has colours by temperature, and turns grey under those of the radar. */
  override get mapLegend(): Overlay['mapLegend'] {
    const { radar } = metrics;
    if (store.get('satelliteRadarEnabled'))
      return { legend: radar.legend!, color: colors.radar, metric: radar };
    return store.get('satelliteMode') === 'IRBT' ? super.mapLegend : undefined;
  }

  override createPickerHTML(values: Values): string {
    return createRadSatPickerHTML(values, 'satellite');
  }
}
