/*
 * Draws an air quality record: the index as a filled curve, and a pollutant as a strip coloured by
 * its own index but labelled with its concentrations. Both rely on the helpers of the chart
 * module, and the labels are only collected here, to be written after everything else. The index
 * scale also serves the mini graph, so a change to it alters both pictures.
 */
import { colors, utils } from '@kovraCore';
import { createValueGradient } from '../../shared/forecast/image-renderers/index';
import type { PollutantKey } from '../../shared/places/value-box/index';
import { listExtremes } from '../record/extremes';
import type { Values } from '../record/ObservationResponse';
import { resampleSeries } from '../record/series';
import { areaUnder, createBandScale, drawStrip, listRuns, strokeCurve, type Chart } from './chart';

const { tsHour } = utils;
const peaksApartMs = 12 * tsHour;

/**
 * Indices from 10 to 14 give a minimum of 8, a span widened to 20 and a domain from 1 to 21.
 */
export const createAqiScale = (aqi: Values, top: number, height: number) =>
  createBandScale(aqi, top, height, { leastSpan: 20, below: 2 });

export function drawAqiCurve({ ctx, x, model }: Chart, aqi: Values, top: number, height: number): void {
  const { obsData, segments, avgObsTime } = model;
  const { ts } = obsData;
  const y = createAqiScale(aqi, top, height);
  const keptTimes = listExtremes(ts, aqi, peaksApartMs).map((peak) => peak.ts);
  // Dense reports go through an hourly resampling that is told the times of the peaks and to keep
  // zeros, since an index of 0 is a reading. Sparser ones are drawn as they came.
  const series =
    avgObsTime < 0.75 * tsHour
      ? resampleSeries(ts, aqi, tsHour, segments, { keptTimes, keepZeros: true })
      : { ts, values: aqi };
  const stops = colors.aqi.getColorGradient();
  ctx.fillStyle = createValueGradient(ctx, stops, y.get, 0.35);
  for (const points of listRuns(x, y, series, segments)) {
    ctx.fill(areaUnder(points, top + height));
    strokeCurve(ctx, points, createValueGradient(ctx, stops, y.get, 0.8), 1);
  }
}

/** A thin band in the colours of the pollutant's own index, with its highest concentrations above. */
export function drawPollutantStrip(chart: Chart, key: PollutantKey, top: number): void {
  const { ts, [key]: concentrations = [], [`${key}_aqi` as const]: indices = [] } = chart.model.obsData;
  drawStrip(chart, { ts, values: indices }, { colors: colors.aqi, top, height: 7 });
  for (const { ts: time, value, index } of listExtremes(ts, concentrations, peaksApartMs)) {
    // Without an index there is no colour for the label, so the peak goes unlabelled; an index of
    // 0 passes.
    if (indices[index] == null) continue;
    const [text, color] = [`${Math.round(value)}µg/m³`, colors.aqi.colorDark(indices[index], 100)];
    chart.labels.add({ text, x: chart.x.get(time), y: top - 1, color, pointer: 'down', rank: value });
  }
}
