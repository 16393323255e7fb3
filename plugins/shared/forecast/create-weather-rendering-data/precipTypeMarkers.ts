import type { TextKey } from '@kovraCore';

export interface PrecipTypeMarker {
  /** Value of the column `precipType`, for the kinds that it tells. */
  code?: number;
  symbol: string;
  color: string;
  textColor: string;
  description: TextKey;
}

/** How charts and legends mark the kinds of precipitation that deserve a warning. */
export const precipTypeMarkers = {
  freezingRain: {
    code: 2,
    symbol: '!',
    color: '#e00',
    textColor: '#c00',
    description: 'FZ_RAIN',
  },
  mixedIce: { code: 3, symbol: 'x', color: '#e87000', textColor: '#c06000', description: 'MX_ICE' },
  convective: {
    symbol: '■',
    color: '#bf6aff',
    textColor: '#9040d0',
    description: 'METEOGRAM_CONVECTIVE',
  },
  snow: { symbol: '■', color: '#00a3d4', textColor: '#00a3d4', description: 'SNOW' },
} satisfies Record<string, PrecipTypeMarker>;

export type PrecipTypeName = keyof typeof precipTypeMarkers;
