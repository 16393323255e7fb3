/*
 * Puts functions for weather, hazards, news and maps into one object, so that a task can be picked
 * by its key. Entries listed by name alone are imported up front and load with this module. The
 * wrapped ones import their module when first called; later calls in the same thread get it from
 * the module cache. A wrapper always returns a promise, even where the function behind it does
 * not, so its result has to be awaited.
 */
import { buildMeasurements } from '../stations/measurements';
import { judgeRegions } from '../hazards/avalancheDanger';
import { drawAvalancheRegions } from '../hazards/avalancheRegions';
import { findLiveAlerts } from '../hazards/liveAlerts';
import { findStories } from '../news/findStories';
import { findWarnedAreas } from '../hazards/warnedAreas';
import { drawClouds } from '../sky/drawClouds';
import { drawEchoes } from '../sky/drawEchoes';
import { drawRadarFlow, drawSatelliteFlow } from '../sky/drawFlow';
import { findStorms } from '../sky/findStorms';
import { prepareSteering } from './atmosphere/airmass';
import { buildCityForecast } from './products/cityForecast';
import { drawDataTile, readTileRows } from './data-tiles/drawDataTile';
import { drawIsolines } from './products/isolines';
import { buildForecastArchive, buildPointForecast } from './products/pointForecast';
import { buildRouteElevation, buildRouteForecast } from './products/routeForecast';
import { followWind } from './products/trajectories';

/**
 * `typeof import` is erased before the code runs, so the wrappers below can borrow parameter lists
 * from the drawing modules without loading them. An ordinary value import here would load them at
 * once.
 */
type Airports = typeof import('../airports/drawAirport');
type Fields = typeof import('../news/drawField');
type Skies = typeof import('../news/drawSkyPicture');
type Maps = typeof import('../maps/drawBaseMap');
type Cubes = typeof import('../maps/drawCubeFace');
type Landscapes = typeof import('../maps/drawLandscape');
type Webcams = typeof import('../webcams/drawWebcam');

/** What the workers do; arguments and results are plain data. */
export const tasks = {
  buildCityForecast,
  buildForecastArchive,
  buildMeasurements,
  buildPointForecast,
  buildRouteElevation,
  buildRouteForecast,
  drawAvalancheRegions,
  drawClouds,
  drawDataTile,
  drawEchoes,
  drawIsolines,
  findLiveAlerts,
  findStories,
  followWind,
  drawRadarFlow,
  drawSatelliteFlow,
  findStorms,
  findWarnedAreas,
  judgeRegions,
  prepareSteering,
  readTileRows,
  // Pictures need a canvas, which weather should not have to wait for.
  drawAirport: async (...order: Parameters<Airports['drawAirport']>) =>
    (await import('../airports/drawAirport')).drawAirport(...order),
  drawBaseMap: async (...order: Parameters<Maps['drawBaseMap']>) =>
    (await import('../maps/drawBaseMap')).drawBaseMap(...order),
  drawCubeFace: async (...order: Parameters<Cubes['drawCubeFace']>) =>
    (await import('../maps/drawCubeFace')).drawCubeFace(...order),
  drawFieldPicture: async (...order: Parameters<Fields['drawFieldPicture']>) =>
    (await import('../news/drawField')).drawFieldPicture(...order),
  drawFieldVideo: async (...order: Parameters<Fields['drawFieldVideo']>) =>
    (await import('../news/drawField')).drawFieldVideo(...order),
  drawSkyPicture: async (...order: Parameters<Skies['drawSkyPicture']>) =>
    (await import('../news/drawSkyPicture')).drawSkyPicture(...order),
  // Lives in the same module as `drawBaseMap`, so whichever of the two runs first loads it for
  // both.
  drawLandMask: async (...order: Parameters<Maps['drawLandMask']>) =>
    (await import('../maps/drawBaseMap')).drawLandMask(...order),
  drawLandscape: async (...order: Parameters<Landscapes['drawLandscape']>) =>
    (await import('../maps/drawLandscape')).drawLandscape(...order),
  drawWebcam: async (...order: Parameters<Webcams['drawWebcam']>) =>
    (await import('../webcams/drawWebcam')).drawWebcam(...order),
};
/**
 * Derived from the object, so a new task or a changed parameter reaches the users of this type
 * without a second list to keep in step.
 */
export type Tasks = typeof tasks;
