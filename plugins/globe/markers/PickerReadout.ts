import { format, metrics, type Overlay, OverlayClasses, overlays, trans, utils } from '@kovraCore';
import { quarterCode } from '../../shared/map/gl-lib/index';
import type { PickerValues } from './PickerSampler';

/** What the picker tells; all of it is plain text. */
export interface Readout {
  overlay: Overlay;
  values: PickerValues | null;
  title: string;
  /** The value; none where there are no data. */
  text?: string;
  sub?: string;
  /** Where a flow comes from, in degrees, for an arrow. */
  dir?: number;
  dirText?: string;
}

const { t } = trans;
const space = ' ';

/** Behind a word that runs from the right, a number would change places with its unit. */
const isolate = (text: string) => `\u2068${text}\u2069`;

function describe(overlay: Overlay, values: PickerValues): Partial<Readout> {
  const [value, second] = values;
  const { ident } = overlay;
  const formatDirection = format.getDirFunction();
  // The storm tracker shows the wind.
  if (overlay instanceof OverlayClasses.WindOverlay || ident === 'hurricanes') {
    const { wind, dir } = utils.wind2obj(values);
    return { text: metrics.wind.convertValue(wind, space), dir, dirText: formatDirection(dir) };
  }
  if (overlay instanceof OverlayClasses.CurrentOverlay) {
    // A current is named by where it goes.
    const { wind, dir } = utils.wind2obj(values);
    return { text: overlay.convertValue(wind, space), dir, dirText: formatDirection((dir + 180) % 360) };
  }
  if (overlay instanceof OverlayClasses.WaveOverlay) {
    const { size, dir, period } = utils.wave2obj(values);
    const sub = `${t.PERIOD} ${isolate(`${Math.round(period)} s.`)}`;
    return { text: overlay.convertValue(size, space), dirText: formatDirection(dir), sub };
  }

  const text = overlay.convertValue(value, space);
  switch (ident) {
    case 'snowcover':
      return {
        text: value > 490 ? `> ${metrics.snow.metric === 'cm' ? '5m' : '16ft'}` : text,
        sub: value > 0.5 ? `${t.SNOWDENSITY} ${isolate(`${Math.round(second)} kg/m3`)}` : undefined,
      };
    case 'cape':
      return { text, title: `${t.THUNDER} (${t.CAPE})` };
    case 'ptype':
    case 'rain': {
      const code = quarterCode(second);
      const amount = (code === 5 || code === 6 ? metrics.snow : metrics.rain).convertValue(value, space);
      return {
        text: amount,
        ...(code > 0 && {
          title: `${metrics.ptype.convertValue(code) || t.RAIN} (${utils.template(t.DURATION_HOURS, { hours: 3 })})`,
        }),
      };
    }
    case 'clouds':
      return {
        text: `${Math.floor(value)} %`,
        sub: second > 0.3 ? overlays.rain.convertValue(second, space) : undefined,
      };
    case 'uvindex':
      return { text: `${Math.round(value)} - ${text}` };
    default:
      return { text };
  }
}

export const fetchReadout = (overlay: Overlay, values: PickerValues | null): Readout => ({
  overlay,
  values,
  title: overlay.getName(),
  // Warnings are areas, without a value to tell.
  ...(overlay.ident === 'capAlerts' && { text: '', sub: t.D_FCST }),
  ...(values && describe(overlay, values)),
});
