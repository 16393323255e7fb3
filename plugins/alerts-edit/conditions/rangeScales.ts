import { metrics, overlays, trans, utils } from '@kovraCore';
import type { Range } from '../../shared/alerts/alert-record/index';
import { followUnits } from '../../shared/state/live-metric/index';

/** How a range is edited. Values are in the stored unit, texts in the user's. */
export interface RangeScale {
  /** Evenly spread over the track and labelled; between two of them it is linear. */
  ticks: number[];
  step?: number;
  /** What is stored of a range that is being chosen, where that is not as it is. */
  complete?: (range: Range) => Range;
  writeValue: (value: number) => string;
  /** Yields markup. */
  describe: (range: Range) => string;
}

function inUnitOf(
  ident: 'temp' | 'wind' | 'waves' | 'rain' | 'snowAccu',
  ticks: number[],
  getText: () => string,
  getDecimals: (unit: string) => number = () => 0,
): RangeScale {
  const overlay = overlays[ident];
  const convert = (value: number) => {
    followUnits();
    const decimals = getDecimals(overlay.metric);
    // Through a number, so that there is no "-0".
    return Number(overlay.convertNumber(value).toFixed(decimals)).toFixed(decimals);
  };
  // The mark keeps the sign before its letter in text that runs from the right.
  const writeUnit = () => overlay.metric.replace('°', '\u200e°');
  return {
    ticks,
    writeValue: (value) => `${Number(convert(value))}${overlay.metric}`,
    describe: ({ from, to }) =>
      utils.templateHtml(getText(), { min: convert(from), max: convert(to), metric: writeUnit() }),
  };
}

const windTicks = [0, 5, 10, 40];

/** In Beaufort a wind from force 8 to 9 begins where force 8 does, and ends just below force 10. */
function completeForces(range: Range): Range {
  const { wind } = metrics;
  if (wind.metric !== 'bft') return range;
  const [from, to] = [wind.convertNumber(range.from), wind.convertNumber(range.to)];
  const findEnd = (force: number) => wind.convertNumber(force, 1, 'bft', true);
  return {
    from: from === 0 ? 0 : findEnd(from - 1),
    to: to === 12 ? windTicks.at(-1)! : Number((findEnd(to) - 0.01).toFixed(2)),
  };
}

export const rangeScales = {
  temperature: inUnitOf(
    'temp',
    [213, 253, 273, 283, 303, 333],
    () => `${trans.t.ALERT_TEMP_FROM} {{metric}}`,
  ),
  wind: {
    ...inUnitOf('wind', windTicks, () => `${trans.t.ALERT_WIND} {{metric}}`),
    complete: completeForces,
  },
  swell: inUnitOf(
    'waves',
    [0, 0.5, 2, 5],
    () => `${trans.t.ALERT_SWELL} {{metric}}`,
    () => 1,
  ),
  rainfall: inUnitOf(
    'rain',
    [0, 5, 25, 50, 100],
    () => trans.t.ALERT_RAIN2,
    (unit) => (unit === 'in' ? 1 : 0),
  ),
  freshSnow: inUnitOf('snowAccu', [0, 25, 50, 100, 500], () => trans.t.ALERT_SNOW2),
  aqi: {
    ticks: [0, 50, 100, 200, 300, 500],
    step: 1,
    writeValue: String,
    describe: (range) => utils.templateHtml(trans.t.ALERT_AQI_RANGE, { ...range }),
  },
  days: {
    ticks: [1, 3, 5, 7, 9, 11, 13, 15],
    step: 1,
    writeValue: String,
    describe: ({ from, to }) =>
      utils.templateHtml(from === to ? trans.t.ALERT_PART_RANGE_SHORT : trans.t.ALERT_PART_RANGE_LONG, {
        value: from,
        min: from,
        max: to,
      }),
  },
} satisfies Record<string, RangeScale>;
