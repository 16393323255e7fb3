import { store } from '../foundation/settings/store';
import { t, writeLabel, type TextKey } from '../foundation/texts/trans';
import { template, wave2obj, wind2obj, windDir2html } from '../foundation/utils';
import { colors } from './colors';
import { metrics } from './metrics';
import {
  convertWithUnitSpan,
  createSubtextHTML,
  createValueHTML,
  Overlay,
  type DirectionFormatter,
  type OverlayOptions,
} from './Overlay';

type Values = readonly number[];

/** Values: the wind vector in m/s. */
export class WindOverlay extends Overlay {
  override readonly hidePickerElevation = true;

  override createPickerHTML(values: Values, formatDirection: DirectionFormatter): string {
    const wind = wind2obj(values);
    const direction = `${windDir2html(wind)}${formatDirection(wind.dir)}`;
    return createValueHTML(
      `${this.convertValue(wind.wind, ' <span>', '</span>')}<i title="Wind direction from true north">${direction}</i>`,
    );
  }
}

/** Values: the current's vector in m/s. */
export class CurrentOverlay extends Overlay {
  override readonly hidePickerElevation = true;

  override createPickerHTML(values: Values, formatDirection: DirectionFormatter): string {
    const current = wind2obj(values);
    const isValid = current.wind >= 0 && current.dir <= 360;
    const direction = isValid ? formatDirection((current.dir + 180) % 360) : '';
    return createValueHTML(
      `${this.convertValue(current.wind, ' <span>', '</span>')}<i title="Direction to">${direction}</i>`,
    );
  }
}

/** Values: a vector as long as the period in seconds, then the height in metres. */
export class WaveOverlay extends Overlay {
  override readonly hidePickerElevation = true;

  override initProperties(): Partial<OverlayOptions> {
    return { ...super.initProperties(), overlayColor: colors.waves, overlayMetric: metrics.waves };
  }

  override createPickerHTML(values: Values, formatDirection: DirectionFormatter): string {
    const { period, dir, size } = wave2obj(values);
    const height = this.convertValue(size, ' <span>', '</span>');
    const direction = `<i title="Direction from, true north" data-dir="${dir}">${formatDirection(dir)}</i>`;
    return (
      createValueHTML(height + direction) +
      createSubtextHTML(`${t.PERIOD} <bdi>${Math.round(period)} s.</bdi>`)
    );
  }
}

/** Value: the class of drought. */
export class AwpOverlay extends Overlay {
  override createPickerHTML([value]: Values): string {
    return `<big>${this.convertValue(value)}</big>`;
  }
}

/** Value: the class of fire danger. */
export class FwiOverlay extends AwpOverlay {}

/** Values: millimetres of precipitation, then the code of its type. */
export class RainPtypeOverlay extends Overlay {
  override readonly hidePickerElevation = true;

  override createPickerHTML([amount, type]: Values): string {
    const isSnow = type === 5 || type === 6;
    const typeName = metrics.ptype.convertValue(type!) || t.RAIN;
    return (
      createValueHTML(convertWithUnitSpan(isSnow ? metrics.snow : metrics.rain, amount)) +
      createSubtextHTML(`${typeName} (${template(t.DURATION_HOURS, { hours: 3 })})`)
    );
  }
}

/** Values: cloud cover in per cent, then millimetres of precipitation. */
export class CloudsOverlay extends Overlay {
  override readonly hidePickerElevation = true;

  override createPickerHTML([cover, precipitation]: Values): string {
    const text = this.overlayMetric?.useConvertValue
      ? this.convertValue(cover, ' ')
      : `${Math.floor(cover!)} %`;
    const rain =
      precipitation! > 0.3
        ? createSubtextHTML(
            `${writeLabel(t.D_PRECI)}<bdi>${metrics.rain.convertValue(precipitation, ' ')}</bdi> (${template(t.DURATION_HOURS, { hours: 3 })})`,
          )
        : '';
    return `<big>${text}</big>${rain}`;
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

  getAirQLabel(index: number): string {
    let label = Math.floor(index / 50);
    if (index > 301) label = 5;
    else if (index > 201) label = 4;
    return t[this.labels[label]!];
  }

  override createPickerHTML([value]: Values): string {
    const index = Math.round(value!);
    return `<big>${index} AQI</big>${createSubtextHTML(this.getAirQLabel(index))}`;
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
    subtext += reflectivity! > 0 ? metrics.radarPType.convertValue(type!) || t.JUST_RAIN : '&nbsp;';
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

  override createPickerHTML(values: Values): string {
    return createRadSatPickerHTML(values, 'satellite');
  }
}
