/*
 * Turns the paths of detail, station, airport, route planner, upload and dashboard screens into
 * named groups, and some of those groups into the parameters a plugin opens with. The patterns are
 * built once, at load, the detail one from the product catalogue. Readers take a match's groups,
 * where an absent part is undefined. Dashboards also have the way back, so their pattern, reader
 * and writer must change together.
 */
import type { NumericGradient } from '../../catalogue/Color';
import { colors, type ColorIdent } from '../../catalogue/colors';
import { products } from '../../catalogue/products';
import { isMobileOrTablet, type ProductIdent } from '../../foundation/page/rootScope';
import { escapeRegExp, tsHour } from '../../foundation/utils';
import type { OpenParams } from '../pluginModules';
import type { RouteGroups, RouteQuery } from '../plugin-classes/WindowPlugin';

const isProduct = (ident: string | undefined): ident is ProductIdent =>
  ident !== undefined && Object.hasOwn(products, ident);

/** Longest first: some idents begin with another one. */
const productPattern = Object.keys(products)
  .sort((a, b) => b.length - a.length)
  .map(escapeRegExp)
  .join('|');

/**
 * The decimal point is required: "50.0" matches, "50" does not.
 */
const number = String.raw`-?\d+\.\d+`;

/**
 * Nothing anchors the end, so a shorter product ident tried first would match and leave the rest
 * of a longer one unread.
 */
export const detailRoute = new RegExp(
  `^/(?<lat>${number})/(?<lon>${number})(?:/(?<product>${productPattern}))?` +
    '(?:/(?<display>table|meteogram|airgram|waves|wind|airq))?',
);

export const stationRoute = /\/station\/(?<id>[^/]+)(?:\/(?<view>basic|wind|compare))?/;

export const airportRoute = /^\/(?:airport\/(?<id>\S+)|(?<icao>[a-zA-Z]{4}))$/;

/** The bare `/distance` belongs to the plugin of that name. */
export const routePlannerRoute =
  /^\/(?:route-planner|distance(?=\/?[^/]))\/?(?<view>(?:vfr|ifr|car|boat|airgram|elevation)(?=\/|$))?\/?(?<coords>[^/]+)?(?:\/id:(?<id>\S+))?/;

export const uploadRoute = isMobileOrTablet ? /^\/(?:upload|uploader)\/(?<id>.+)$/ : '/upload/:id';

/**
 * Fixed words come before the catch-all `dashboardId`, which would otherwise take "create" as an
 * ident. The item type has two group names because not every engine accepts one name twice.
 */
export const dashboardsRoute = new RegExp(
  '^/(?:dashboard/(?:' +
    [
      '(?<create>create)',
      '(?<welcome>welcome)',
      'edit/(?<editDashboardId>[^/]+)',
      'add-item/(?<itemType>[^/]+)/(?<itemParams>[^/]+)',
      'add-item/(?<justItemType>[^/]+)',
      '(?<dashboardId>[^/]+)',
    ].join('|') +
    ')|trash/(?<trashOrgId>[^/]+))$',
);

/**
 * Hours become milliseconds: "2,3" gives 7200000 and 10800000. Fields after the spread replace the
 * groups' texts.
 */
export function readDetailRoute(groups: RouteGroups, query: RouteQuery = {}): OpenParams {
  // The part after the first colon; a known product here outranks the path's.
  const model = query.model?.split(':')[1];
  return {
    ...groups,
    lat: Number(groups.lat),
    lon: Number(groups.lon),
    timestamps: query.hrTimestamps?.split(',').map((hours) => Number(hours) * tsHour),
    name: query.name,
    moveToTimestamp: Boolean(query.moveToTimestamp),
    product: isProduct(model) ? model : groups.product,
  };
}

export function readAirportRoute({ id, icao }: RouteGroups): OpenParams {
  return { id: id ?? icao };
}

export function readDashboardsRoute(groups: RouteGroups): OpenParams {
  const { create, dashboardId, editDashboardId, itemParams, justItemType, trashOrgId, welcome } = groups;
  if (welcome) return { mode: 'welcome' };
  if (create) return { mode: 'create' };
  if (editDashboardId) return { mode: 'edit', dashboardId: editDashboardId };
  if (trashOrgId) return { trashOrgId };
  // An unknown type, or a palette without a known overlay, ends at the last return with
  // `dashboardId` undefined.
  const type = groups.itemType ?? justItemType;
  if (type === 'color_palette' && itemParams && Object.hasOwn(colors, itemParams)) {
    let gradient: NumericGradient | undefined;
    const payload = {
      type,
      overlay: itemParams,
      // At the start of the app the user's own colours are still to come: the screen gets those of its opening.
      get gradient() {
        // Computed at the first read, then kept; spreading the payload would already trigger it.
        return (gradient ??= colors[itemParams as ColorIdent].getColorGradient());
      },
    };
    return { mode: 'add_item', payload };
  }
  if (type === 'view' || type === 'upload') return { mode: 'add_item', payload: { type } };
  return { dashboardId };
}

interface DashboardParams {
  mode?: string;
  dashboardId?: string;
  trashOrgId?: string;
  payload?: { type?: string; overlay?: string };
}

export function writeDashboardsUrl(params: OpenParams = {}): string {
  const { dashboardId, mode, payload, trashOrgId } = params as DashboardParams;
  // Must precede the general `mode` case below, which writes an edit address.
  if (mode === 'add_item') {
    if (!payload?.type) return '';
    const overlay = payload.type === 'color_palette' && payload.overlay ? `/${payload.overlay}` : '';
    return `/dashboard/add-item/${payload.type}${overlay}`;
  }
  if (mode === 'create' || mode === 'welcome') return `/dashboard/${mode}`;
  if (mode) return `/dashboard/edit/${dashboardId}`;
  if (trashOrgId) return `/trash/${trashOrgId}`;
  return dashboardId ? `/dashboard/${dashboardId}` : '';
}
