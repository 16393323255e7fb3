import { cityLabels } from '@kovraCore';
import type { Box } from './placeMarkers';

/** Where the names of the map stand on the screen. */
export function measureNames(): Box[] {
  const names = cityLabels.cityLabels.container?.querySelectorAll('.tessera-grid-feature:not(.covered)');
  return [...(names ?? [])].map((name) => name.getBoundingClientRect()).filter(({ width }) => width > 0);
}
