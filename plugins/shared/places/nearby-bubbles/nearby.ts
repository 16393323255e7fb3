import type { LatLon } from '@kovraCore';

/** A place, and the caller's load that it belongs to. */
export interface NearbyParams extends LatLon {
  syncCounter: number;
}

export interface NearbyWarning {
  severity: string;
  type: string;
}
