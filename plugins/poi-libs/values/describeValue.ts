import { colors, metrics, OverlayClasses, overlays, utils, type OverlayIdent } from '@kovraCore';

/** The weather at a place in a few characters. */
export interface ValueLabel {
  text: string;
  /** Markup of the wind's arrow; empty for what has no direction. */
  arrow: string;
  /** A dark tone of the overlay's colour for the value. */
  color: string;
}

const darkening = 20;
const leastPrecipitationMm = 0.1;
/** Codes of the types of precipitation that is measured as snow. */
const snowTypes = [5, 6];
/** What metrics of dangers write where there is none. */
const nothing = '--';
const inPercent: readonly OverlayIdent[] = ['clouds', 'rh'];
const inDegrees: readonly OverlayIdent[] = ['temp', 'dewpoint'];

/** The same value as the picker's, from the same decoded channels; nothing where there is nothing to tell. */
export function describeValue(ident: OverlayIdent, values: readonly number[]): ValueLabel | null {
  const overlay = overlays[ident];
  const { overlayMetric: metric, overlayColor, poiCities } = overlay;
  if (!metric || poiCities !== 'full') return null;

  if (overlay instanceof OverlayClasses.WindOverlay) {
    const wind = utils.wind2obj(values);
    return {
      text: String(overlay.convertNumber(wind.wind, 0)),
      arrow: utils.windDir2html(wind),
      color: overlayColor.colorDark(wind.wind, darkening),
    };
  }

  const isPrecipitation = overlay instanceof OverlayClasses.RainPtypeOverlay;
  if (isPrecipitation && !(values[0]! >= leastPrecipitationMm)) return null;
  const value = values[ident === 'ptype' ? 1 : 0]!;
  // The map colours clouds by their rain.
  const color = (ident === 'clouds' ? colors.clouds : overlayColor).colorDark(value, darkening);
  const isSnow = ident === 'rain' && snowTypes.includes(values[1]!);
  const text = isSnow ? String(metrics.snow.convertNumber(value)) : writeNumber(ident, value);
  // A trace is nothing in inches.
  return text === nothing || (isPrecipitation && text === '0') ? null : { text, arrow: '', color };
}

function writeNumber(ident: OverlayIdent, value: number): string {
  const overlay = overlays[ident];
  if (overlay.overlayMetric?.useConvertValue) return overlay.convertValue(value);
  if (inPercent.includes(ident)) return `${Math.floor(value)}%`;
  const number = String(overlay.convertNumber(value));
  return inDegrees.includes(ident) ? `${number}°` : number;
}
