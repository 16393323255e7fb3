import { trans } from '@kovraCore';
import { glyphs } from '../../ui/glyph/index';

/** The ways of travelling for which the route planner shows a route, with their glyphs. */
export const routeViews = {
  elevation: glyphs.mountains,
  boat: glyphs.boat,
  vfr: glyphs.helicopter,
  ifr: glyphs.airplane,
  airgram: glyphs.wind,
};

export type RouteView = keyof typeof routeViews;

export function getViewLabel(view: RouteView): string {
  const { ELEVATION, DST_BOAT } = trans.t;
  return { elevation: ELEVATION, boat: DST_BOAT, vfr: 'VFR', ifr: 'IFR', airgram: 'Airgram' }[view];
}
