import {
  mergeWindComparison,
  type ModelForecast,
  type PointForecastResponse,
  type WeatherRenderingData,
} from '../shared/forecast/create-weather-rendering-data/index';

export interface ComparedWinds {
  /** The main model's forecast, whose columns all rows share. */
  main: WeatherRenderingData;
  /** What the rows of the single models show. */
  forecasts: ModelForecast[];
}

/** Brings the winds of other models onto the columns of the main one. */
export function compareWinds(
  main: ModelForecast,
  others: readonly ModelForecast[],
  createData: (response: PointForecastResponse) => WeatherRenderingData,
): ComparedWinds {
  const { celestial, data, summary: mainSummary } = main.fcst;
  const { forecasts, summary } = mergeWindComparison(data, [main, ...others], mainSummary);
  const rendered = forecasts.map(({ model, fcst }) => ({
    model,
    fcst,
    shown: createData({ ...fcst, celestial, summary }),
  }));
  return {
    main: rendered[0]!.shown,
    forecasts: rendered.map(({ model, fcst, shown }) => ({
      model,
      fcst: { ...fcst, data: shown.data, summary: shown.summary },
    })),
  };
}
