import { rootScope } from '@kovraCore';
import type { RouteView } from '../../shared/routes/route-line/index';

export type FlyingView = 'vfr' | 'ifr';

export const isFlyingView = (view: RouteView): view is FlyingView => view === 'vfr' || view === 'ifr';

export const hasWindBarbsSetting = (view: RouteView): boolean => view === 'boat' || view === 'airgram';

/** Pixels by which cross-sections are higher where there is room. */
export const extraHeight = rootScope.isMobile ? 0 : 20;

/** Height in pixels of each view's chart, and of the room that waits for it. */
export const loadingHeights: Record<RouteView, number> = {
  elevation: 150,
  boat: 185,
  vfr: 240 + extraHeight,
  ifr: 234 + extraHeight,
  airgram: 250 + extraHeight,
};
