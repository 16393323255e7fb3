import {
  createWeatherRenderingData,
  scaleTablePx,
  type PointForecastResponse,
  type WeatherRenderingData,
} from '../shared/forecast/create-weather-rendering-data/index';
import { detailColumnWidth } from '../shared/forecast/detail-utils/index';
import type { DetailParams } from './DetailParams';

export function createTableData(
  response: PointForecastResponse,
  { display, step, days }: DetailParams,
): WeatherRenderingData {
  const dataType = display === 'table' || display === 'wind' ? 'forecast' : display;
  return createWeatherRenderingData(response, dataType, {
    display,
    step,
    days,
    tdWidth: display === 'airq' && step === 3 ? scaleTablePx(40) : detailColumnWidth,
    compressAfterDays: days > 7 ? 7 : undefined,
  });
}
