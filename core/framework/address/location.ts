import { hasMoreProducts } from '../../catalogue/models';
import { overlays } from '../../catalogue/overlays';
import { broadcast } from '../../foundation/events/broadcast';
import type { RenderParams } from '../../foundation/events/busEvents';
import { servers } from '../../foundation/network/servers';
import type { LevelIdent } from '../../foundation/page/rootScope';
import { store } from '../../foundation/settings/store';
import { t } from '../../foundation/texts/trans';
import { debounce, getPathFromTs, latLon2str, normalizeLatLon, tsHour } from '../../foundation/utils';
import { getChosenTime, getLinkedTime } from '../../render/control/fitting';
import type { OpenParams } from '../pluginModules';

interface RoutedPlugin {
  ident: string;
  isOpen?: boolean;
  getPluginUrl?: (params?: OpenParams) => string;
}

interface Screen {
  /** None for a title that was set while no plugin had an address. */
  ident?: string;
  path: string;
  suffix: string;
  title?: string;
}

/** What a user has chosen for the map. */
interface MapChoice {
  level?: LevelIdent;
  /** Null for the present. */
  time?: number | null;
}

const hashDelayMs = 200;
const mapStateDelayMs = 50;

let plugins: Readonly<Record<string, RoutedPlugin | undefined>> = {};
let search = '';
/** The plugins with an address; the page has that of the last one, which lies over the others. */
let screens: Screen[] = [];
let lastParams: RenderParams | undefined;
let lastWritten = '';
/** The page's fragment as it was opened or written last. */
let ownHash = '';
let hearWriting = (_former: string) => {};
let pageDescription = '';
let ownChoice: MapChoice = {};

const getMetaDescription = () => document.querySelector<HTMLMetaElement>('meta[name="description"]');

const noScreen: Screen = { path: '', suffix: '' };
const getTopScreen = () => screens.at(-1) ?? noScreen;
/** Those beside a plugin's own. */
const getOpenScreens = (ident?: string) =>
  screens.filter((screen) => screen.ident !== ident && plugins[screen.ident ?? '']?.isOpen);

const writeUrlHash = debounce(() => {
  const { path, suffix } = getTopScreen();
  const overlay = lastParams?.overlay;
  const state = [path, search, suffix, overlay].join('\n');
  if (state === lastWritten) return;
  lastWritten = state;
  const former = location.hash;
  // Every move of the map as a step back in the browser's history would bury the page before.
  // An overlay that no address names outlasts a reload beside it.
  history.replaceState(overlay ? { overlay } : history.state, '', `#${path}${search && `?${search}`}`);
  ownHash = location.hash;
  hearWriting(former);
}, hashDelayMs);

/** Whether the page still has its own address: a link may be about to start the app anew. */
export const isAddressOwn = (): boolean => location.hash === ownHash;

/** The screen that the address names, maybe only in a moment. */
export const getAddressedScreen = (): string | undefined => getTopScreen().ident;

/** To the nearest hour, which has the same step of the forecast; false for the present. */
function describeTime(): string | false {
  const { time = getLinkedTime() } = ownChoice;
  return time !== null && getPathFromTs(time + tsHour / 2, '$1-$2-$3-$4');
}

function describeMapState({ overlay, level: shownLevel, product }: RenderParams): string[] {
  const { level = shownLevel } = ownChoice;
  const { hideFromURL, usesLevelsRange } = overlays[overlay];
  const coords = store.get('mapCoords');
  const picker = store.get('pickerLocation');
  // The globe has points of its own, which are not the user's choice.
  const poi = store.get('mapLibrary') === 'globe' ? 'empty' : store.get('pois');
  const tokens = [
    !product.startsWith('ecmwf') && hasMoreProducts(overlay) && product,
    // Within a band of levels it is not the user's choice, which other overlays would keep.
    level !== 'surface' && !usesLevelsRange && level,
    !hideFromURL && overlay,
    describeTime(),
    coords && [normalizeLatLon(coords.lat), normalizeLatLon(coords.lon), coords.zoom].join(),
    store.get('isolinesOn') && `i:${store.get('isolinesType')}`,
    poi !== 'empty' && `p:${poi}`,
    picker && `m:${latLon2str(picker)}`,
  ];
  return tokens.filter((token) => typeof token === 'string');
}

function updateUrlMapState(): void {
  if (!lastParams) return;
  search = describeMapState(lastParams).join();
  writeUrlHash();
}

/**
 * While a screen shows another level or hour for as long as it is open, a link and a reload must lead to the user's own.
 * Undefined: the map shows that itself.
 */
export function keepChoice(choice: MapChoice): void {
  ownChoice = { ...ownChoice, ...choice };
  updateUrlMapState();
}

/** The hour that the user has chosen for forecasts, also while a screen shows another; null for the present. */
export const getOwnChosenTime = (): number | null => {
  const { time = getChosenTime() } = ownChoice;
  return time;
};

/** The screen that the page's address names still has to load: a reload, or a shared link, must lead to it too. */
export function keepPath(ident: string, path: string): void {
  screens = [{ ident, path, suffix: '' }, ...getOpenScreens(ident)];
}

/** Writes the open plugin's path into the page's address. */
export function setUrl(ident: string, params?: OpenParams, titleSuffix?: string): void {
  const plugin = plugins[ident];
  if (!plugin) return;
  const path = plugin.getPluginUrl?.(params) ?? '';
  const suffix = titleSuffix ? `-${titleSuffix}` : '';
  const former = screens.find((screen) => screen.ident === ident);
  screens = [...screens.filter((screen) => screen !== former), { ...former, ident, path, suffix }];
  writeUrlHash();
}

export function setTitle(text: string): void {
  if (!screens.length) screens = [{ ...noScreen }];
  getTopScreen().title = text;
  resetTitle();
}

export function setSearch(text: string): void {
  if (!text) return;
  search = text;
  writeUrlHash();
}

/** Says what the map shows, unless a plugin has the title. */
export function resetTitle(): void {
  const overlay = store.get('overlay');
  const title = screens.findLast((screen) => screen.title)?.title;
  document.title = `Kovra: ${title ?? (overlay === 'wind' ? t.TITLE : overlays[overlay].getName())}`;
}

export function description(text: string): void {
  const element = getMetaDescription();
  if (element) element.content = text;
}

/** Gives path and title back to the screen beneath, or to the map; without an ident, those that the page has. */
export function reset(ident = getTopScreen().ident): void {
  if (ident && !screens.some((screen) => screen.ident === ident)) return;
  screens = getOpenScreens(ident);
  description(pageDescription);
  resetTitle();
  updateUrlMapState();
  writeUrlHash();
}

/** The address under which others see the same view on the web site. */
export function getURL(): string {
  const { path } = getTopScreen();
  const start = path.startsWith('/') ? path : `/${path}`;
  return `${servers.webSite}${start}${search && `?${search}`}`;
}

/** Keeps the page's address and title in step with the map. `onWrite` comes after each change of the address, with the former one. */
export function init(
  registry: Readonly<Record<string, RoutedPlugin | undefined>>,
  onWrite: (former: string) => void = () => {},
): void {
  plugins = registry;
  hearWriting = onWrite;
  ownHash = location.hash;
  pageDescription = getMetaDescription()?.content ?? '';
  const updateSoon = debounce(updateUrlMapState, mapStateDelayMs);
  broadcast.on('paramsChanged', (params) => {
    lastParams = params;
    updateSoon();
  });
  for (const key of ['mapCoords', 'pickerLocation', 'pois'] as const) store.on(key, updateSoon);
  let time = describeTime();
  store.on('timestamp', () => {
    const former = time;
    time = describeTime();
    // While a film plays, the map's time changes all the while.
    if (time !== former) updateSoon();
  });
  store.on('overlay', resetTitle);
  store.on('usedLang', resetTitle);
}
