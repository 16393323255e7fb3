export {
  defaultOverlayOrder,
  overlayFilterGroups,
  overlayMenuCategories,
  topOverlays,
} from './overlayGroups';
export {
  allOverlayMenuItems,
  completeOverlayList,
  favOverlays,
  overlayMenuItem,
  overlayMenuItems,
  sortedFavOverlays,
  type OverlayMenuItem,
} from './overlayMenuItems';
export { matchWordStart } from './matchWordStart';
export { searchOverlays } from './searchOverlays';
