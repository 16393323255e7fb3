import { format, type Overlay, OverlayClasses, overlays, trans } from '@kovraCore';
import { quarterCode } from '../../shared/map/gl-lib/index';
import type { PickerValues } from './PickerSampler';

/** What the picker tells; all of it is plain text. */
export interface Readout {
  overlay: Overlay;
  /** None while they load. */
  values: PickerValues | null | undefined;
  title: string;
  /** The value; none where there are no data. */
  text?: string;
  sub?: string;
  /** Where a flow comes from, in degrees, for an arrow. */
  dir?: number;
  dirText?: string;
}

const { t } = trans;

/** Behind a word that runs from the right, a number would change places with its unit. */
const isolate = (text: string) => `\u2068${text}\u2069`;

function describe(overlay: Overlay, [value, second, third]: PickerValues): Partial<Readout> {
  const { ident } = overlay;
  const isRain = overlay instanceof OverlayClasses.RainPtypeOverlay;
  const code = isRain ? quarterCode(second) : second;
  // The storm tracker shows the wind.
  const reading = (ident === 'hurricanes' ? overlays.wind : overlay).read([value, code, third]);
  const { direction, from, name, amount } = reading;
  const readout = {
    text: reading.write(' '),
    dir: from,
    dirText: direction === undefined ? undefined : format.getDirFunction()(direction),
  };
  if (isRain) return code > 0 ? { ...readout, title: name } : readout;
  if (ident === 'cape') return { ...readout, title: `${t.THUNDER} (${t.CAPE})` };
  if (ident === 'uvindex') {
    // The class is that of the number beside it.
    const index = Math.round(value);
    return { ...readout, text: `${index} - ${overlay.convertValue(index)}` };
  }
  return { ...readout, sub: name && amount ? `${name} ${isolate(amount)}` : (name ?? amount) };
}

export const fetchReadout = (overlay: Overlay, values: PickerValues | null | undefined): Readout => ({
  overlay,
  values,
  title: overlay.getName(),
  // Warnings are areas, without a value to tell.
  ...(overlay.ident === 'capAlerts' && { text: '', sub: t.D_FCST }),
  ...(values && describe(overlay, values)),
});
