/*
 * Reads the visible bounds and zoom from the live map at each call, and asks its engine to draw
 * again.
 */
import { map } from '@kovraCore';
import type { View } from './composites/tileGeometry';

/** What the app's map shows just now. */
export function getView(): View {
  // Mercator y grows southwards, so the least y is the top.
  const { min, max } = map.map.getMercatorBounds();
  return { left: min.x, top: min.y, right: max.x, bottom: max.y, zoomEngine: map.map.engineMap.getZoom() };
}

export const repaint = (): void => map.map.engineMap.triggerRepaint();
