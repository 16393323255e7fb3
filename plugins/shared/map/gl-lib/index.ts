export { createUnitToGrad, NoDataMark, type ColorGradDef } from './ColorGradDef';
export { Data2d, LoadState, type Pixels } from './Data2d';
export {
  channelsOfKind,
  quarterCode,
  tileSize,
  type PickerData,
  type TileDecoding,
  type TileKind,
} from './decodeWeatherTile';
export { Texture2D, type TexturePars } from './Texture2D';
export { TextureManager } from './TextureManager';
