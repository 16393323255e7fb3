import { servers } from '@kovraCore';
import type { TrackLabelKind } from './selectTrackLabels';

/** How storms look on the flat map and on the globe. Lists of four are bytes and an alpha; dashes are in pixels. */
export const stormStyles = {
  symbolColor: '#DD2222',
  coneColor: '#9D8576',
  coneAlpha: 0.5,
  coneOutlineColor: [255, 255, 255, 0.75],
  coneOutlineDash: [4, 8],
  historyColor: [68, 65, 65, 0.84],
  forecastColor: [255, 255, 255, 0.75],
  forecastDash: [8, 16],
  connectorColor: '#333333',
  connectorOpacity: 0.4,
  /** Pixels by storm type. */
  iconSizes: [12, 12, 30, 31, 32, 33, 34],
} as const;

/** The experimental forecast model, whose tracks are only shown with a credit. */
export const creditedModel = 'weather-next';

const iconColors: Record<TrackLabelKind, string> = { forecast: 'white', history: 'gray', latest: 'red' };

/** Pixels of the icon on a point of the track. */
export const stormIconSize = (category: number): number =>
  stormStyles.iconSizes[category ? category + 1 : 0]!;

export function stormIconUrl(hemisphere: 'nh' | 'sh', kind: TrackLabelKind, category: number): string {
  const color = iconColors[kind];
  const file = category ? `${hemisphere}/labeled/${color}/cat${category}` : `no-cat/${color}`;
  return `${servers.webSite}/img/hurricanes/icons/v2.0/${file}.png`;
}
