/*
 * Lays forecasts over the measured data, as dashed curves or as stacked wind strips. Both are
 * drawn inside a clip that ends at the last report. The curves use the scale their caller got from
 * the measured series, so the two can be compared by height.
 */
import type { utils } from '@kovraCore';
import { additionalColors } from '../../shared/map/additional-colors/index';
import type { ModelForecast } from '../compare/loadCompareForecasts';
import { modelColors } from '../compare/modelColors';
import { lastTimestamp } from '../record/series';
import { compareLayout } from '../record/viewModel';
import { drawStrip, listRuns, strokeCurve, type Chart } from './chart';

/**
 * Forecasts are not cut at the gaps of the record, so one endless segment takes them whole.
 */
const always = [{ start: -Infinity, end: Infinity }];

/** Forecasts are shown only as far as there is something to compare them with. */
function clipToObserved({ ctx, x, model }: Chart, top: number, bottom: number, draw: () => void): void {
  // Saving and restoring confines the clip, and the opacity set while drawing, to the forecasts;
  // otherwise later rows would be cut off and faint.
  ctx.save();
  ctx.beginPath();
  ctx.rect(0, top, x.get(lastTimestamp(model.obsData)), bottom - top);
  ctx.clip();
  draw();
  ctx.restore();
}

/** Dashed curves on the scale of what was measured. */
export function drawForecastCurves(
  chart: Chart,
  forecasts: ModelForecast[],
  key: 'temperature' | 'precipAmount',
  y: utils.Scale,
  top: number,
  bottom: number,
): void {
  const { ctx, x } = chart;
  clipToObserved(chart, top, bottom, () => {
    ctx.globalAlpha = 0.6;
    for (const { product, data } of forecasts) {
      const [color, values] = [modelColors[product], data[key]];
      // One segment yields at most one run, so the first is enough. Missing values leave no
      // points, and the curve is skipped.
      const [points] = values ? listRuns(x, y, { ts: data.ts, values }, always) : [];
      if (color && points) strokeCurve(ctx, points, color, 1.2, key === 'temperature' ? [5, 2] : [4, 5]);
    }
  });
}

export function drawForecastWindStrips(chart: Chart, forecasts: ModelForecast[], top: number): void {
  clipToObserved(chart, top, chart.model.height, () => {
    forecasts.forEach(({ data: { ts, wind = [] } }, i) => {
      // The place follows from the position in the list, so a forecast without wind leaves its
      // strip empty and the others do not move up.
      const band = { top: top + i * compareLayout.stripPx, height: 12 };
      drawStrip(
        chart,
        { ts, values: wind },
        { ...band, colors: additionalColors.windDetail, segments: always },
      );
    });
  });
}
