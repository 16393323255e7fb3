/*
 * Draws the small graph: a fading area for the air quality index, or one for the temperature with
 * a strip of wind below it. An 'airq' record stops after its area and has no wind row. The scales
 * come from the modules of the large graph, so both treat flat series alike.
 */
import { utils, type Color } from '@kovraCore';
import {
  aqiFillColors,
  createValueGradient,
  tempFillColors,
} from '../../shared/forecast/image-renderers/index';
import { additionalColors } from '../../shared/map/additional-colors/index';
import type { Values } from '../record/ObservationResponse';
import { lastTimestamp, resampleSeries } from '../record/series';
import { createAqiScale } from './airQuality';
import { areaUnder, drawStrip, listRuns, type Chart } from './chart';
import { createTempScale } from './temperature';

const { tsHour } = utils;
const areaTop = 18;
const windTop = 57;
const windPx = 6;

/** An area that fades out downwards, faint enough for the days' titles to stand on it. */
function drawGradientFade(
  { ctx, x, model }: Chart,
  values: Values,
  y: utils.Scale,
  fill: Color,
  bottom: number,
) {
  // An index of 0 is a valid reading and has to stay in the curve.
  const keepZeros = model.type === 'airq';
  const series = resampleSeries(model.obsData.ts, values, 3 * tsHour, model.segments, { keepZeros });
  ctx.fillStyle = createValueGradient(ctx, fill.getColorGradient(), y.get, 0.5);
  for (const points of listRuns(x, y, series, model.segments)) ctx.fill(areaUnder(points, bottom));
  // Only the opacity of these stops matters, as they erase: nothing goes at the top, and 15
  // percent of the ink is left at the bottom.
  const fade = ctx.createLinearGradient(0, areaTop, 0, bottom);
  fade.addColorStop(0, 'rgba(255,255,255,0)');
  fade.addColorStop(1, 'rgba(255,255,255,0.85)');
  // Restoring brings back the normal drawing mode; without it the wind strip and the labels would
  // erase instead of paint.
  ctx.save();
  ctx.globalCompositeOperation = 'destination-out';
  ctx.fillStyle = fade;
  ctx.fillRect(0, areaTop, x.get(model.end), bottom - areaTop);
  ctx.restore();
}

export function drawMiniGraph(chart: Chart): void {
  const { ctx, x, model } = chart;
  const { ts, temp, wind, aqi } = model.obsData;
  if (model.type === 'airq') {
    if (aqi) drawGradientFade(chart, aqi, createAqiScale(aqi, areaTop, 60), aqiFillColors, areaTop + 60);
    return;
  }
  if (temp) {
    drawGradientFade(chart, temp, createTempScale(temp, areaTop, windTop - areaTop), tempFillColors, windTop);
  }
  if (wind) {
    // Calm air is a reading too, so zeros are kept and get the colour of no wind.
    const means = resampleSeries(ts, wind, 2 * tsHour, model.segments, { keepZeros: true });
    drawStrip(chart, means, { colors: additionalColors.windDetail, top: windTop, height: windPx });
  } else {
    // Without wind data a grey bar, up to the last report, holds the place of the strip.
    ctx.fillStyle = 'rgb(128,128,128)';
    ctx.fillRect(0, windTop, x.get(lastTimestamp(model.obsData)), windPx);
  }
}
