import { drawBaseMap, drawLandMask } from '../maps/drawBaseMap';
import { drawLandscape } from '../maps/drawLandscape';
import { drawWebcam } from '../stations/drawWebcam';
import { buildCityForecast } from './cityForecast';
import { drawDataTile } from './drawDataTile';
import { drawIsolines } from './isolines';
import { buildForecastArchive, buildPointForecast } from './pointForecast';

/** What the workers do; arguments and results are plain data. */
export const tasks = {
  buildCityForecast,
  buildForecastArchive,
  buildPointForecast,
  drawBaseMap,
  drawDataTile,
  drawIsolines,
  drawLandMask,
  drawLandscape,
  drawWebcam,
};
export type Tasks = typeof tasks;
