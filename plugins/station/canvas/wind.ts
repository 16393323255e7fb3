/*
 * Draws a station's wind onto a shared chart, either as a thin colour strip or as a taller graph
 * of filled areas. Both functions pair the wind values by index with the times and gusts in
 * `chart.model.obsData`. Both also take their peaks from `windPeakLabels` and hand the texts to
 * `chart.labels`, ranked by speed.
 */
import { Color, metrics, trans, utils } from '@kovraCore';
import { createValueGradient } from '../../shared/forecast/image-renderers/index';
import { additionalColors } from '../../shared/map/additional-colors/index';
import { windPeakLabels } from '../record/extremes';
import type { Values } from '../record/ObservationResponse';
import { resampleSeries } from '../record/series';
import { areaUnder, createBandScale, drawStrip, listRuns, strokeCurve, type Chart } from './chart';

const { tsHour } = utils;
const { windDetail } = additionalColors;

const stationWindFillScale = new Color({
  ident: 'stationWindFill',
  steps: 2048,
  default: [
    [0, 'rgb(105,94,255)'],
    [3, 'rgb(128,116,255)'],
    [4, 'rgb(0,200,254)'],
    [6, 'rgb(0,230,0)'],
    [10, 'rgb(254,174,0)'],
    [19, 'rgb(254,0,150)'],
    [100, 'rgb(151,50,222)'],
  ],
});

/** The wind's colours, with those of the gusts along the upper edge. */
export function drawWindStrip(chart: Chart, wind: Values, top: number): void {
  const { obsData, oneHourDetail } = chart.model;
  const { ts, gust } = obsData;
  drawStrip(chart, { ts, values: wind }, { colors: windDetail, top: top + 6, height: 18 });
  if (gust) {
    // A missing value counts as 0, so a gust of 8 over a wind of 8 stays hidden, while one of 5
    // beside a missing wind shows.
    const isShown = (i: number) => (gust[i] ?? 0) > (wind[i] ?? 0);
    drawStrip(chart, { ts, values: gust }, { colors: windDetail, top: top + 5, height: 5, isShown });
  }
  for (const { ts, value, isGust } of windPeakLabels(obsData, (oneHourDetail ? 4 : 8) * tsHour, 6)) {
    chart.labels.add({
      text: `${trans.writeLabel(isGust ? trans.t.STATION_PEAK_GUST : trans.t.WIND)}${metrics.wind.convertValue(value)}`,
      x: chart.x.get(ts),
      y: top + 5,
      color: windDetail.colorDark(value, 90),
      pointer: 'down',
      rank: value,
    });
  }
}

/** Gusts and wind as areas, with the values of their peaks above them. */
export function drawWindGraph(chart: Chart, wind: Values, top: number, height: number): void {
  const { ctx, x, model, labels } = chart;
  const { obsData, segments, avgObsTime, oneHourDetail } = model;
  const { ts } = obsData;
  // Where no gust is reported, the two areas are one.
  const gust = obsData.gust?.map((speed, i) => (speed && speed > (wind[i] ?? 0) ? speed : wind[i]!));
  // Gusts go into the scale too, so that both areas share it and the higher one still fits.
  const y = createBandScale([...wind, ...(gust ?? [])], top, height - 2, { leastSpan: 5, floor: 0 });
  const peaks = windPeakLabels(obsData, (oneHourDetail ? 2 : 4) * tsHour, 4);
  // Labels are placed from the original reports, so resampling is told which times to keep.
  const keptTimes = peaks.map(({ ts }) => ts);

  const drawArea = (values: Values, alpha: number) => {
    // Reports every 10 minutes are resampled to half-hour steps; hourly ones are drawn as they
    // are.
    const isDense = avgObsTime < 0.5 * tsHour;
    const series = isDense
      ? resampleSeries(ts, values, 0.5 * tsHour, segments, { keptTimes, keepZeros: true })
      : { ts, values };
    const runs = listRuns(x, y, series, segments);
    ctx.fillStyle = createValueGradient(ctx, stationWindFillScale.getColorGradient(), y.get, alpha);
    for (const points of runs) ctx.fill(areaUnder(points, top + height));
    return runs;
  };
  // Gusts go down first, so that the wind's area and curve lie over them.
  if (gust) drawArea(gust, 0.35);
  // The returned runs let the curve follow the very points that were filled, resampled or not.
  for (const points of drawArea(wind, 0.55)) {
    // Dashed above a gust area, solid when the wind stands alone.
    strokeCurve(ctx, points, 'rgba(70,80,100,0.7)', 1, gust ? [6, 2] : []);
  }
  for (const { ts, value } of peaks) {
    const [text, color] = [metrics.wind.convertValue(value), windDetail.colorDark(value, 120)];
    // Clear of the hours above and the arrows below.
    const labelY = utils.clamp(y.get(value) - 1, model.dataTop + 16, top + height - 16);
    labels.add({ text, x: x.get(ts), y: labelY, color, rank: value });
  }
}
