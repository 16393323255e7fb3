import type {
  ForecastHeader,
  RenderingOptions,
  WeatherRenderingData,
} from '../create-weather-rendering-data/index';

/** What a forecast table shows. */
export interface TableParams {
  /** Idents of `forecastRows`, from the top down. */
  rows: string[];
  /** Those that the data was prepared with. */
  options: RenderingOptions;
  dataPayload: WeatherRenderingData;
  /** `getRowsHeight` of the rows. */
  tableHeight: number;
  header: Pick<ForecastHeader, 'availableLevels' | 'elevation'>;
}
