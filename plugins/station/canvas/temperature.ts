/*
 * Draws the temperature as an area with labelled extremes, or as a pale strip where another
 * quantity has the large graph. The daily maxima are found once and used twice, to keep their
 * times in the resampled curve and to label them. The area hands its scale back, so that forecasts
 * can be drawn on it.
 */
import { colors, metrics, utils } from '@kovraCore';
import { createValueGradient, tempFillColors } from '../../shared/forecast/image-renderers/index';
import { dailyExtremes, plateauExtreme, type Extreme } from '../record/extremes';
import type { Values } from '../record/ObservationResponse';
import { resampleSeries } from '../record/series';
import { dayTitlesPx } from '../record/viewModel';
import { areaUnder, createBandScale, drawStrip, listRuns, strokeCurve, type Chart } from './chart';

const { tsHour } = utils;

/**
 * A steady 280 gives a minimum of 278 and a span widened to 6, so the domain runs from 276 to 282
 * and the line stands at two thirds of the height.
 */
export const createTempScale = (temp: Values, top: number, height: number) =>
  createBandScale(temp, top, height, { leastSpan: 6, below: 2 });

/** The highest of each day, and the lowest between two of them. */
function labelExtremes({ x, labels, model }: Chart, temp: Values, maxima: Extreme[]): void {
  // Three maxima have two gaps, each giving at most one low. Dropping the first maximum makes i
  // the index of the one before. A low within 3.5 hours of any maximum is left out.
  const { ts } = model.obsData;
  const minima = maxima
    .slice(1)
    .flatMap(({ index }, i) => plateauExtreme(maxima[i]!.index, index, ts, temp, true) ?? [])
    .filter((low) => maxima.every((high) => Math.abs(high.ts - low.ts) > 3.5 * tsHour));
  // All these labels have the same rank and the sort is stable, so the maxima, added first, win
  // over the lows they touch.
  for (const { ts, value } of [...maxima, ...minima]) {
    labels.add({
      text: metrics.temp.convertValue(value, undefined, undefined, 1),
      x: x.get(ts),
      y: dayTitlesPx + 11,
      color: colors.temp.colorDark(value, 70),
      pointer: 'down',
    });
  }
}

/** The temperature as an area down to the dew point, or to the bottom. Yields its scale. */
export function drawTempArea(chart: Chart, temp: Values, top: number, height: number, isPlain = false) {
  const { ctx, x, model } = chart;
  const { obsData, segments, daySummaries, avgObsTime, oneHourDetail } = model;
  const y = createTempScale(temp, top, height);
  // The small hours are often warmer than a cold day, but they are not its maximum.
  const maxima = dailyExtremes(daySummaries, obsData.ts, temp, 5 * tsHour);
  // Reports every ten minutes are resampled in steps of 72 minutes, or of 48 with the hourly
  // detail.
  const stepMs = (avgObsTime < 0.8 * tsHour && !oneHourDetail ? 1.2 : 0.8) * tsHour;
  const resample = (values: Values) =>
    resampleSeries(obsData.ts, values, stepMs, segments, { keptTimes: maxima.map(({ ts }) => ts) });
  const curve = resample(temp);
  // The dew point is held at the bottom of the scale before it is moved down by 5 px, so very dry
  // air cannot pull the area far out of its row.
  const dewCurve = !isPlain && obsData.dewPoint && resample(obsData.dewPoint);
  // Shifted, so that saturated air still shows as a ribbon.
  const dewY = { ...y, get: (value: number) => Math.min(y.get(value), top + height) + 5 };
  const fill = createValueGradient(ctx, tempFillColors.getColorGradient(), y.get, 0.85);
  const line = createValueGradient(ctx, colors.temp.getColorGradient(), y.get, 0.55);

  // Each stretch is listed by itself, so its temperature and dew point belong together. Listing
  // all at once would shift the pairs wherever one of the two has no values.
  for (const segment of segments) {
    const [points] = listRuns(x, y, curve, [segment]);
    if (!points) continue;
    const [dewPoints] = dewCurve ? listRuns(x, dewY, dewCurve, [segment]) : [];
    ctx.fillStyle = fill;
    // Where the stretch has no dew point, the area ends at a level bottom.
    ctx.fill(areaUnder(points, dewPoints ?? top + height));
    strokeCurve(ctx, points, line, isPlain ? 2 : 1);
  }
  if (!isPlain) labelExtremes(chart, temp, maxima);
  return y;
}

export function drawTempMiniGradient(chart: Chart, temp: Values, top: number): void {
  const { obsData, segments } = chart.model;
  const hourly = resampleSeries(obsData.ts, temp, tsHour, segments);
  // The negative value lightens, as it is subtracted: a channel of 100 becomes 180, and one of 200
  // stops at 255 in the clamped pixel array.
  drawStrip(chart, hourly, { colors: colors.temp, top: top + 3, height: 18, darken: -80 });
}
