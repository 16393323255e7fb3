import { getDefaultProduct } from '../../catalogue/models';
import { broadcast } from '../../foundation/events/broadcast';
import { logPage } from '../../foundation/reports/log';
import {
  isMobileOrTablet,
  levels,
  overlays,
  products,
  type IsolinesType,
  type LevelIdent,
  type OverlayIdent,
  type PoiIdent,
  type ProductIdent,
} from '../../foundation/page/rootScope';
import { store } from '../../foundation/settings/store';
import type { LatLon } from '../../foundation/settings/StoreValues';
import { isLoggedIn } from '../../foundation/user/userState';
import { $, parseQueryString, parseSeoUrl, str2latLon } from '../../foundation/utils';
import type { OpenParams } from '../pluginModules';
import type { PluginName } from '../plugins';
import { keepPath } from './location';
import { matchRoute } from './routes';
import { noteScreens } from '../course';
import { takeRun } from '../runRecord';
import { getChosenTime, outlastPause, showPresent } from '../../render/control/fitting';
import { resume } from '../wayBack';
import type { RouteGroups, RouteQuery } from '../plugin-classes/WindowPlugin';

export interface SharedCoords extends LatLon {
  zoom: number;
}

export interface ParsedSearch {
  sharedCoords: SharedCoords | null;
  pickerCoords: LatLon | null;
  product: ProductIdent | null;
  overlay: OverlayIdent | null;
  hideStartupWeather: boolean;
}

export interface Route {
  ident: PluginName;
  params?: OpenParams;
}

interface RoutedPlugin {
  ident: PluginName;
  router?: string | RegExp;
  onRouteMatch?: (groups: RouteGroups, query?: RouteQuery) => OpenParams;
}

export interface RouterOptions {
  plugins: Readonly<Record<string, RoutedPlugin | undefined>>;
  /** Resolves with the plugins that the user has installed. */
  loadExternalPlugins?: () => Promise<readonly RoutedPlugin[]>;
}

/** What the address said at the start; later changes of it are not read. */
export let sharedCoords: SharedCoords | null = null;
export let parsedOverlay: OverlayIdent | null = null;
export let parsedProduct: ProductIdent | null = null;
export let hideStartupWeather = false;
/** It named what the user came for: a screen, a view of the map or a notification. A reload names the last view. */
export let hasDestination = false;

let plugins: RouterOptions['plugins'] = {};
let loadExternalPlugins: NonNullable<RouterOptions['loadExternalPlugins']> = () => Promise.resolve([]);

const shortestPath = 4;
const longestMeaninglessSearch = 8;
/** What started the app, such as a notification, stands at the end of a link. */
const launchPattern = /,(launchedBy:[^\s&]+)$/;

const isIdentOf = <Ident extends string>(idents: readonly Ident[], text: string | null): text is Ident =>
  (idents as readonly (string | null)[]).includes(text);

/** The link is somebody's view of the map: what this user starts with stays. After a reload the address still has it. */
const forThisRun = { doNotStore: true };

/** More than any view of the map has: each may change the store. */
const mostTokens = 100;

/** Reads the map's state from comma-separated tokens; what the store holds of it is set at once. */
export function parseSearch(text: string | undefined): ParsedSearch {
  const parsed: ParsedSearch = {
    sharedCoords: null,
    pickerCoords: null,
    product: null,
    overlay: null,
    hideStartupWeather: false,
  };
  const tokens = text ? text.split(',', mostTokens) : [];
  for (let i = 0; i < tokens.length; i += 1) {
    const token = tokens[i]!;
    const [lat, lon, zoom] = tokens.slice(i, i + 3);
    if ([lat, lon].every((part) => part && /^-?\d+\.\d+$/.test(part)) && /^\d+$/.test(zoom ?? '')) {
      parsed.sharedCoords = { lat: Number(lat), lon: Number(lon), zoom: Number(zoom) };
      i += 2;
      continue;
    }
    readToken(token, parsed);
  }
  return parsed;
}

function readToken(token: string, parsed: ParsedSearch): void {
  if (isIdentOf(products, token)) parsed.product = token;
  if (isIdentOf(overlays, token)) parsed.overlay = token;
  if (isIdentOf(levels, token)) store.set('level', token as LevelIdent);

  const time = /^(\d{4})-?(\d{2})-?(\d{2})-?(\d{2})$/.exec(token)?.slice(1).map(Number);
  if (time) store.set('timestamp', Date.UTC(time[0]!, time[1]! - 1, time[2], time[3]));

  const [, key, value] = /^(m|i|p|launchedBy|d):(.+)$/.exec(token) ?? [];
  if (key === 'm' && /^[a-zA-Z0-9]{5,}$/.test(value!)) parsed.pickerCoords = str2latLon(value!);
  if (key === 'd' && value!.startsWith('picker')) parsed.pickerCoords = parsed.sharedCoords;
  if (key === 'i' && /^[a-z0-9]{2,}$/.test(value!)) {
    store.set('isolinesType', value as IsolinesType, forThisRun);
    store.set('isolinesOn', true, forThisRun);
  }
  if (key === 'p' && /^[a-z0-9]{3,}$/.test(value!)) {
    // Whoever is signed out has no favourites to show.
    const pois = value === 'favs' && !isLoggedIn() ? 'empty' : value;
    store.set('pois', pois as PoiIdent, forThisRun);
  }
  if (key === 'launchedBy') {
    parsed.hideStartupWeather = true;
    logPage('appOpening', value);
  }
}

async function resolveExternalRoute(path: string): Promise<Route> {
  for (const { ident, router } of await loadExternalPlugins()) {
    try {
      const match = router && matchRoute(router, path);
      if (match) return { ident, params: match.groups };
    } catch (error) {
      console.error(`The plugin ${ident} has a route that can't be read: ${String(router)}`, error);
    }
  }
  return { ident: 'external-plugins' };
}

/** The plugin that a path means; one from outside is known only once those have loaded. */
export function resolveRoute(
  path: string,
  source?: string,
  query?: RouteQuery,
): Route | null | Promise<Route> {
  if (!path) return null;
  if (/^\/plugin\/./.test(path)) return resolveExternalRoute(path);
  for (const plugin of Object.values(plugins)) {
    const match = plugin?.router && matchRoute(plugin.router, path);
    if (!match) continue;
    const params = match.groups && plugin.onRouteMatch?.(match.groups, query);
    return { ident: plugin.ident, params: params && { ...params, source } };
  }
  return null;
}

interface Address {
  path: string;
  search: string;
  overlay: string | null;
}

/** Splits the page's fragment and drops what is there for search engines and campaigns only. */
export function readUrlPathAndSearch(fragment: string): Address {
  let [path = '', search = ''] = fragment.replace(/^#/, '').split('?');
  if (path.length < shortestPath) path = '';
  const launch = launchPattern.exec(search) ?? launchPattern.exec(path);
  if (launch) {
    path = path.replace(launchPattern, '');
    search = search.replace(launchPattern, '');
    // In front of a query it must not become part of the first name.
    const separator = /^[^,&]+=/.test(search) ? '&' : ',';
    search = search ? launch[1] + separator + search : launch[1]!;
  }
  const { purl, overlay } = parseSeoUrl(path);
  const meaningful = search
    .split('&')
    .filter((part) => !part.startsWith('utm_'))
    .join('&');
  if (!/[^&=]=[^&]/.test(meaningful) && meaningful.length <= longestMeaninglessSearch) search = '';
  return { path: purl.length < shortestPath ? '' : purl, search, overlay };
}

/** Reads the page's address, and opens the screen that it names once the core has started. */
export function init(options: RouterOptions): void {
  plugins = options.plugins;
  loadExternalPlugins = options.loadExternalPlugins ?? loadExternalPlugins;

  const address = readUrlPathAndSearch(location.hash);
  const query = parseQueryString(address.search);
  const parsed = parseSearch(address.search.split('&')[0]);
  const route = resolveRoute(address.path, 'url', query);
  const isReload = Boolean(globalThis.history?.state);
  const left = takeRun();
  const isBuiltIn = route !== null && 'ident' in route;
  /** Until the account has told of a plugin from outside, the gallery has its address. */
  const isStoodInFor = !isBuiltIn && left?.addressed === 'external-plugins';
  /** The user had opened or closed a screen since the address was written, or its path leads others elsewhere. */
  const isOld = (ident: string) => left !== undefined && left.addressed !== ident && !isStoodInFor;
  const chosen = getChosenTime();
  const hasPassed = !left && outlastPause(chosen, Infinity) === null;
  // Nobody knows for how long the user was away. The hour in the page's own address is the one that they had chosen.
  if (hasPassed && isReload) showPresent();
  // A trip that has departed may still be under way, which the planner can tell.
  if (hasPassed && chosen !== null && isBuiltIn && route.ident === 'rplanner')
    route.params = { ...route.params, departure: chosen, leftAt: isReload ? 0 : Date.now() };

  sharedCoords = parsed.sharedCoords;
  parsedOverlay = isIdentOf(overlays, address.overlay) ? address.overlay : parsed.overlay;
  parsedProduct = parsed.product;
  if (sharedCoords && !parsed.hideStartupWeather) {
    // What most maps show is left out of their address; what this user likes to start with must not take its place.
    // So is the outdoor map, which this page itself remembers after a reload.
    const shownBefore: string | null = globalThis.history?.state?.overlay ?? null;
    parsedOverlay ??= isIdentOf(overlays, shownBefore) ? shownBefore : 'wind';
    parsedProduct ??= getDefaultProduct(parsedOverlay) ?? null;
  }
  hideStartupWeather = parsed.hideStartupWeather || Boolean(left?.screens.length);
  if (isBuiltIn) hideStartupWeather = true;
  // The address lacks the view until the first weather has come.
  if (left && (sharedCoords || left.screens.length)) sharedCoords = left.view;
  hasDestination = hideStartupWeather || route !== null || (sharedCoords !== null && !isReload);
  // Who lacks the plugin that a link means gets the gallery.
  if (route && !(isBuiltIn && isOld(route.ident)))
    keepPath(isBuiltIn ? route.ident : 'external-plugins', address.path);

  broadcast.once('dependenciesResolved', async () => {
    const hasGoneOn = noteScreens();
    const resolved = await route;
    // The account may take long to tell of plugins from outside.
    if (hasGoneOn()) return;
    if (resolved && !isOld(resolved.ident)) keepPath(resolved.ident, address.path);
    // From there the screen takes the focus, as from whatever else leads to it.
    if ((resolved || left?.screens.length) && document.activeElement === document.body)
      $('#tessera-map canvas')?.focus({ preventScroll: true });
    const isMissing =
      resolved && !isOld(resolved.ident) && !left?.screens.some(({ ident }) => ident === resolved.ident);
    const missing = isMissing ? [resolved] : [];
    if (left) void resume({ ...left, screens: [...left.screens, ...missing] });
    else if (resolved) broadcast.emit('rqstOpen', resolved.ident, resolved.params);
  });
  const { pickerCoords } = parsed;
  if (pickerCoords && sharedCoords) {
    broadcast.once('redrawFinished', () => {
      const picker = isMobileOrTablet ? 'picker-mobile' : 'picker';
      broadcast.emit('rqstOpen', picker, { ...pickerCoords, noEmit: true });
    });
  }
}
