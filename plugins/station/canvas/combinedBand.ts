/*
 * Draws the bars of precipitation and radiation and the line of the pressure, which can share one
 * band of the timeline. Bars are measured from 0 and leave room above the tallest, while the
 * pressure floats on a scale centred on its own range. The precipitation hands its scale back so
 * that forecast curves can be laid on the same one. Texts go to the shared label collection, where
 * their rank settles which of them survive.
 */
import { metrics, trans, utils } from '@kovraCore';
import { dailyExtremes, listExtremes, pressureHighsAndLows } from '../record/extremes';
import type { Values } from '../record/ObservationResponse';
import { resampleSeries, seriesMax } from '../record/series';
import { createBandScale, drawBars, listRuns, strokeCurve, type Chart } from './chart';

const { tsHour } = utils;

/** Room for the label of the tallest bar. */
const labelPx = 10;
const standardPressure = 101_325;

const rainColors = { bar: '#0040ff', text: '#0033cc' };
const snowColors = { bar: '#00dede', text: '#007f86' };
const showerColors = { bar: '#b332a4', text: '#93228a' };

/** `least` keeps a drizzle, or a dim day, from filling the band. */
const createBarScale = (values: Values, least: number, top: number, height: number) =>
  utils.scaleLinear({
    domain: [0, Math.max(seriesMax(values), least)],
    range: [top + height, top + labelPx],
  });

/** Yields its scale. An airport's bars tell how hard it falls and what, not how much. */
export function drawPrecipBars(chart: Chart, precip: Values, top: number, height: number): utils.Scale {
  const { type, obsData } = chart.model;
  const { ts, precipTime, weathercode } = obsData;
  const y = createBarScale(precip, 1, top, height);
  // Weather codes count only for the type 'ad'; elsewhere the bars take the rain colours. Snow is
  // tested first, so 'SHSN' gets the snow colours and not those of a shower.
  const getColors = (i: number) => {
    const code = (type === 'ad' && weathercode?.[i]) || '';
    return code.includes('SN') ? snowColors : /TS|SH/.test(code) ? showerColors : rainColors;
  };
  drawBars(chart, y, { ts, values: precip }, 5, (i) => getColors(i).bar);

  // Missing amounts become 0 instead of being dropped, so an index still points at the same report
  // in all the arrays.
  const amounts = precip.map((amount) => amount ?? 0);
  const peaks = new Set(listExtremes(ts, amounts, 6 * tsHour).map(({ index }) => index));
  const largest = seriesMax(amounts);
  amounts.forEach((amount, i) => {
    const hours = precipTime?.[i] ?? 1;
    // A label goes to a peak, or to a total of several hours that reaches a fifth of the largest
    // amount. If the largest is 10, a three-hour total of 2 is labelled, one of 1.9 only when it
    // is a peak.
    if (!amount || !(peaks.has(i) || (hours > 1 && amount >= 0.2 * largest))) return;
    // An amount that converts to 0 in the reader's unit keeps its bar but gets no text.
    if (type !== 'ad' && !metrics.rain.convertNumber(amount)) return;
    const code = weathercode?.[i] ?? '';
    // The pattern stops at the first kind of precipitation: '-SHRA BR' gives '-SHRA' and 'RASN'
    // gives 'RA'. A code without any of them is written whole.
    const text =
      type === 'ad'
        ? (/[+-]?[A-Z]*?(RA|SN|DZ)/.exec(code)?.[0] ?? code)
        : metrics.rain.convertValue(amount) + (hours > 1 ? `/${hours}h` : '');
    const color = getColors(i).text;
    // The added 1 puts these texts before the unranked ones of pressure and radiation, which count
    // as 0.
    chart.labels.add({ text, x: chart.x.get(ts[i]!), y: y.get(amount), color, rank: 1 + amount });
  });
  return y;
}

/**
 * Pressures from 101300 to 101500 span 200, so the scale is widened to 101100 up to 101700 and the
 * line stays in the middle third of the band.
 */
export function drawPressureLine(chart: Chart, pressure: Values, top: number, height: number): void {
  const { ctx, x, model, labels } = chart;
  const y = createBandScale(pressure, top, height - 1, { leastSpan: 600 });
  const curve = resampleSeries(model.obsData.ts, pressure, 1.5 * tsHour, model.segments);
  for (const points of listRuns(x, y, curve, model.segments)) {
    strokeCurve(ctx, points, 'rgb(177,140,170)', 1.5);
  }
  const { t } = trans;
  // The extremes are sought on the resampled curve, so the labels belong to the line that is
  // drawn.
  for (const { ts, value } of pressureHighsAndLows(curve.ts, curve.values, utils.tsDay, standardPressure)) {
    const name = value > standardPressure ? t.STATION_PRESSURE_HIGH : t.STATION_PRESSURE_LOW;
    const text = `${trans.writeLabel(name)}${metrics.pressure.convertNumber(value)} ${metrics.pressure.metric}`;
    labels.add({ text, x: x.get(ts), y: top - 1, color: 'rgb(135,75,124)' });
  }
}

export function drawRadiationBars(chart: Chart, key: 'solar_radiation' | 'uv', top: number, height: number) {
  const { obsData, daySummaries } = chart.model;
  const { ts, [key]: values = [] } = obsData;
  // With radiation of at most 40 W/m², the domain still reaches 100 and the tallest bar takes 40
  // percent of the room for bars.
  const [least, unit] = key === 'uv' ? [1, 'UVI'] : [100, 'W/m²'];
  const y = createBarScale(values, least, top, height);
  drawBars(chart, y, { ts, values }, 2, () => '#e5da0c');
  for (const { ts: time, value } of dailyExtremes(daySummaries, ts, values)) {
    if (value <= 0) continue;
    chart.labels.add({ text: `${value}${unit}`, x: chart.x.get(time), y: y.get(value), color: '#7d7200' });
  }
}
