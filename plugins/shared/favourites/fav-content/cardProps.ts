import type { Retryable } from '../../state/latest-load/index';

export type CardStatus = 'loading' | 'ok' | 'error';

export type ReportCard = (status: CardStatus, load?: Retryable) => void;

/** Where the back button of the screen that a card opens leads. */
export interface BackLink {
  pluginName: string;
  label?: string;
  params?: unknown;
}

/** The fields of a favourite, the user's own or one that is shared on a dashboard. */
export interface FavContentProps {
  favType: string;
  lat?: number | string;
  lon?: number | string;
  title?: string;
  icao?: string;
  stationId?: string;
  webcamId?: number | string;
  /** The planner's view, a slash and the points. */
  route?: string;
  favId?: string;
  updated?: number;
  hideAlerts?: boolean;
  backLink?: BackLink;
  /** A card shows no failure itself. `load` tries again what has failed. */
  onLoaded?: ReportCard;
}
