export { fixDetailDefaults, proposeDetailDefaults } from './detailDefaults';
export {
  detailColumnWidth,
  displaySupportsExtended,
  getDetailDisplayModes,
  getDetailRangeOptions,
  getDetailStepOptions,
  isMeteogramDisplay,
  productSupportsDisplay,
  type DetailDisplay,
  type DetailDisplayMode,
} from './detailDisplayModes';
export { detailRowSets } from './detailRowSets';
export { isOutOfModelBounds } from './isOutOfModelBounds';
