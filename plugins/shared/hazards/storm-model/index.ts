export { boxEdgeVector, type Vector } from './boxes';
export { byteHex, hexToRgbaText, hexToVec4, parseColor, rgbaToHex } from './colors';
export { buildPredictionCone } from './cone';
export {
  normalizeLon,
  normalizePath,
  normalizePoint,
  shiftPath,
  shiftPoint,
  splitPathAtAntimeridian,
  stormPointLatLng,
  unwrapLon,
  unwrapPath,
  type Path,
  type Position,
} from './geoLon';
export { interpolateStormRecord } from './interpolateStormRecord';
export { placeStormLabels, type LabelToPlace, type PlacedLabel } from './placeStormLabels';
export type { TrackLabelKind } from './selectTrackLabels';
export { StormModel, type TrackLabel } from './StormModel';
export { stormCategoryOfSpeed, stormTypeOfSpeed } from './stormScale';
export { creditedModel, stormIconSize, stormIconUrl, stormStyles } from './stormStyles';
export { stormKindText, stormLabelText } from './stormTexts';
