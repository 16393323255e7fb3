/*
 * Draws the whole timeline, from the shading of the nights to the rows of the model, each handed
 * to the renderer that fits its key. The ordinary views and the comparison have separate
 * dispatchers; only the latter lays forecasts over the measured data. Places and heights come from
 * the model, and the offsets here divide the room within a row. Texts are collected on the way, so
 * later rows cannot cover them.
 */
import { utils } from '@kovraCore';
import type { PollutantKey } from '../../shared/places/value-box/index';
import type { ModelForecast } from '../compare/loadCompareForecasts';
import { compareLayout, dayTitlesPx, type GraphRow } from '../record/viewModel';
import { drawAqiCurve, drawPollutantStrip } from './airQuality';
import type { Chart } from './chart';
import { drawPrecipBars, drawPressureLine, drawRadiationBars } from './combinedBand';
import { drawForecastCurves, drawForecastWindStrips } from './forecasts';
import { drawFlightCategoryStrip, drawHumidityStrip, drawVisibilityStrip } from './strips';
import { drawTempArea, drawTempMiniGradient } from './temperature';
import { drawWindGraph, drawWindStrip } from './wind';

const { tsDay } = utils;

/** The large areas begin behind the hours, below the labels of the days' extremes. */
const areaTop = dayTitlesPx + 12;

function drawNightShading({ ctx, x, model }: Chart): void {
  const { sunriseTs, sunsetTs } = model.celestial;
  // Without both times no night can be placed, so nothing is shaded.
  if (!sunriseTs || !sunsetTs) return;
  ctx.fillStyle = 'rgb(234,234,245)';
  // One sunrise and one sunset are shifted by whole days. The pass for -1 shades from this sunset
  // to the next sunrise, the one for 0 from the sunset before to this sunrise. Two day summaries
  // thus give three nights.
  for (let daysAgo = -1; daysAgo < model.daySummaries.length; daysAgo++) {
    const from = x.get(sunsetTs - (daysAgo + 1) * tsDay);
    const to = Math.min(x.get(sunriseTs - daysAgo * tsDay), model.width);
    // A night that begins beyond the right edge has its end capped before its start and is
    // skipped.
    if (to > from) ctx.fillRect(from, dayTitlesPx, to - from, model.height);
  }
}

/**
 * The values are taken as present because drawTimeline passes on only rows that are not marked as
 * missing.
 */
function drawRow(chart: Chart, { key, top, height, quantity }: GraphRow): void {
  const { obsData: data, rows } = chart.model;
  // Looks at the keys alone, so a row marked as missing counts too.
  const has = (wanted: string) => rows.some((row) => row.key === wanted);
  switch (key) {
    case 'temp':
      // The area starts at the common top, not at that of its row, and the height is reckoned back
      // from the row's bottom. With a dew point 10 px are kept free, as its curve is drawn 5 px
      // lower.
      return void drawTempArea(chart, data.temp!, areaTop, top + height - areaTop - (data.dewPoint ? 10 : 5));
    case 'compressedTemp':
      return drawTempMiniGradient(chart, data.temp!, top);
    case 'wind':
      return drawWindStrip(chart, data.wind!, top);
    case 'extendedWind':
      return drawWindGraph(chart, data.wind!, areaTop, top + height + 1 - areaTop);
    case 'precip': {
      // Bars that share their band give up its top 10 px: of a height of 50 they get 40.
      const gap = has('pressure') || has('solar_radiation') ? 10 : 0;
      return void drawPrecipBars(chart, data.precip!, top + gap, height - gap);
    }
    case 'solar_radiation':
      return drawRadiationBars(chart, key, top, height);
    case 'uv':
      // Radiation takes precedence; the UV bars are drawn only when it has no row.
      return has('solar_radiation') ? undefined : drawRadiationBars(chart, key, top, height);
    case 'pressure':
      return drawPressureLine(chart, data.pressure!, top + 10, height - 10);
    case 'rh':
      return drawHumidityStrip(chart, data.rh!, top);
    case 'category':
      return drawFlightCategoryStrip(chart, data.category!, top);
    case 'visibility':
      return drawVisibilityStrip(chart, data.visibility!, top);
    case 'aqi':
      return drawAqiCurve(chart, data.aqi!, top + 8, height - 8);
    default:
      // Keys not named above are drawn only if they count as pollutants. The 15 px above the strip
      // hold the labels of its peaks.
      if (quantity.renderAsPollutant) drawPollutantStrip(chart, key as PollutantKey, top + 15);
  }
}

function drawComparedRow(chart: Chart, { key, top, height }: GraphRow, forecasts: ModelForecast[]): void {
  const { obsData: data, dataTop } = chart.model;
  // Forecast temperatures need the scale of the measured ones, so without those neither is drawn.
  if (key === 'temp' && data.temp) {
    const y = drawTempArea(chart, data.temp, top + 8, height - 14, true);
    drawForecastCurves(chart, forecasts, 'temperature', y, dayTitlesPx, top + height);
  } else if (key === 'wind') {
    // The forecast strips have their own colours and place, so they appear even where no wind was
    // measured.
    if (data.wind) drawWindStrip(chart, data.wind, top);
    drawForecastWindStrips(chart, forecasts, dataTop + compareLayout.stripsTop);
  } else if (key === 'precip') {
    const y = drawPrecipBars(chart, data.precip!, top, height - 1);
    drawForecastCurves(chart, forecasts, 'precipAmount', y, top, top + height);
  }
}

export function drawTimeline(chart: Chart, forecasts: ModelForecast[]): void {
  const { rows, view } = chart.model;
  drawNightShading(chart);
  // From the bottom up, so that rain stands before the sunshine and the pressure that share its band.
  for (const row of rows.toReversed()) {
    // The comparison does not look at isMissing, since a row without measured wind still has
    // forecasts to show.
    if (view === 'compare') drawComparedRow(chart, row, forecasts);
    else if (!row.isMissing) drawRow(chart, row);
  }
}
