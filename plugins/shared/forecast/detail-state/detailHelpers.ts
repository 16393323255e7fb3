/*
 * Writes a height in both units and requests the model comparison for the place on screen.
 */
import { broadcast, format } from '@kovraCore';
import { get } from 'svelte/store';
import { detailLocationName, detailParams } from './detailState';

/** Such as `1,234m (4,049ft)`. */
export const formatElevation = (metres: number): string =>
  `${format.thousands(Math.round(metres))}m (${format.m2feetFormatted(metres)}ft)`;

export function openModelComparison(): void {
  const shown = get(detailParams);
  // `detailParams` is null until a place is shown, so nothing is sent.
  if (!shown) return;
  const { lat, lon } = shown;
  broadcast.emit('rqstOpen', 'multimodel', { lat, lon, source: 'detail', name: get(detailLocationName) });
}
