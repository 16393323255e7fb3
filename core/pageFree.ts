// Published as @kovraPageFree: what workers may have of the core. Nothing behind it touches the page.
import './foundation/page/fallbacks';

export { clamp } from './foundation/utils/interpolation';
export { latDegToYUnit, unitXToLonRad, unitYToLatRad } from './foundation/utils/positions';
export * from './render/data-tiles/dataTileBytes';
export {
  canWorkersReadPictures,
  getImageData,
  rawDataToCanvasImageSource,
} from './render/data-tiles/imageFetch';
