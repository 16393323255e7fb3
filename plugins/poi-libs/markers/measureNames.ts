import { cityLabels } from '@kovraCore';
import type { Box } from './placeMarkers';

/** Where the names of the map stand on the screen. */
export const measureNames = (): Box[] => cityLabels.cityLabels.measureNames();
