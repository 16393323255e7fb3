import { colors, overlays, trans, utils, type Color, type Metric, type Overlay } from '@kovraCore';
import type { DropDownValue } from '../shared/ui/drop-down/index';

/** Each scale with the overlay on which it is edited: the first one that has it. */
const overlaysByScale = new Map<Color, Overlay>([
  ...Object.values<Overlay>(overlays)
    .toReversed()
    .map((overlay) => [overlay.overlayColor, overlay] as const),
  [colors.rainClouds, overlays.clouds],
  [colors.ptype, overlays.ptype],
]);
overlaysByScale.delete(colors.justGray);
overlaysByScale.delete(colors.fallback);

/** Their values are classes, of which only the colours can change. */
const metricsWithFixedStops = ['ptype', 'fog', 'uvindex'];
/** Units too coarse to tell stops apart. */
const coarseUnits = ['bft', 'rules'];

export const findOverlayOf = (scale: Color): Overlay | undefined => overlaysByScale.get(scale);

export function isOffered(scale: Color): boolean {
  const overlay = findOverlayOf(scale);
  const legend = overlay?.alternativeLegend ?? overlay?.overlayMetric?.legend;
  return legend !== undefined && !legend.isDiscrete;
}

/** The choices of the selector, with the scale that is being edited even where it is not offered. */
export function listScales(selected: Color): DropDownValue[] {
  return [...overlaysByScale]
    .filter(([scale]) => scale === selected || isOffered(scale))
    .map(([scale, overlay]) => {
      const name = overlay.fullname ?? overlay.getMenuName();
      return {
        key: scale.ident,
        value: scale.hasCustomColor() ? utils.template(trans.t.COLORS_MODIFIED, { name }) : name,
      };
    })
    .sort((first, second) => first.value.localeCompare(second.value));
}

export const hasFixedStops = (metric: Metric): boolean => metricsWithFixedStops.includes(metric.ident);

/** The unit in which stops are shown and typed. */
export function findStopUnit({ metric: selected, legend }: Metric): string {
  if (!coarseUnits.includes(selected) || !legend || legend.isDiscrete) return selected;
  return legend.description.find((unit) => !coarseUnits.includes(unit)) ?? selected;
}

/** "1,013" is what the app writes for a thousand and thirteen; every other comma is that of decimals. */
const groupedNumber = /^-?[1-9]\d{0,2}(?:,\d{3})+(?:\.\d*)?$/;

function readNumber(text: string): number {
  const written = text.trim().replace('−', '-');
  if (!written) return NaN;
  return Number(groupedNumber.test(written) ? written.replaceAll(',', '') : written.replace(',', '.'));
}

/** A typed value in the unit of the data; undefined for what is no number. */
export function readStopValue(
  text: string,
  metric: Metric,
  { min, max }: { min: number; max: number },
): number | undefined {
  const typed = readNumber(text);
  const unit = findStopUnit(metric);
  let value: number;
  if (metric.backConv?.[unit]) value = metric.convertNumber(typed, 4, unit, true);
  else {
    // Two points of the conversion give its way back; a scale of one stop has only one.
    const end = max === min ? min + 1 : max;
    const [shownMin, shownEnd] = [min, end].map((edge) => metric.convertNumber(edge, 8, unit)) as [
      number,
      number,
    ];
    value = min + ((end - min) * (typed - shownMin)) / (shownEnd - shownMin);
  }
  return Number.isFinite(value) ? value : undefined;
}
