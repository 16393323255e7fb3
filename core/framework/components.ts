import { broadcast } from '../foundation/events/broadcast';
import { insist } from '../foundation/network/insist';
import { offerNewStart } from '../foundation/page/offerNewStart';
import { isDesktop } from '../foundation/page/rootScope';
import { startAnew } from '../foundation/page/startAnew';
import { store } from '../foundation/settings/store';
import { t } from '../foundation/texts/trans';
import { debounce, wait } from '../foundation/utils';
import { waitForFirstWeather, weatherHeadStartMs } from '../render/map/firstWeather';
import { map } from '../render/map/mapInstance';
import { openUnasked } from './openUnasked';
import { plugins, type PluginIdent } from './plugins';
import { showBusyLine } from './windows/showBusyLine';
import { displayTopMessage } from './windows/topMessage';

/** From here on the detailed base map is of use, and the choice between its kinds. */
const mapSelectorZoom = 11.5;
const reconnectedPauseMs = 500;

const baseUi: readonly PluginIdent[] = isDesktop
  ? ['rhpane-top', 'rhbottom', 'search-input']
  : ['mobile-ui', 'search-input'];

async function openBaseUi(): Promise<void> {
  await Promise.all(baseUi.map((ident) => openUnasked(ident)));
  // The server has the code of a newer build only, and nobody has begun anything in this one.
  if (!baseUi.every((ident) => plugins[ident].isLoaded)) void startAnew();
}

/** What the user has opened from a file is on the map again after a new start. */
async function showOpenedFile(): Promise<void> {
  if (!store.get('openedFile')) return;
  await waitForFirstWeather(weatherHeadStartMs);
  if ((await insist(() => plugins.uploader.load())) === 'gone') void offerNewStart();
}

function checkMapSelector(): void {
  const { isOpen } = plugins['map-selector'];
  if (map.getZoom() > mapSelectorZoom) {
    if (!isOpen && store.get('mapLibrary') !== 'globe') broadcast.emit('rqstOpen', 'map-selector');
  } else if (isOpen && store.get('overlay') !== 'topoMap') {
    broadcast.emit('rqstClose', 'map-selector');
  }
}

let wentOffline = false;

async function showConnection(isOnline: boolean): Promise<void> {
  if (!isOnline) {
    wentOffline = true;
    await displayTopMessage({ html: t.MSG_OFFLINE, type: 'error' });
    return;
  }
  if (!wentOffline) return;
  wentOffline = false;
  await wait(reconnectedPauseMs);
  if (!store.get('connection')) return;
  await displayTopMessage({
    html: t.MSG_ONLINE_APP,
    type: 'success',
    timeout: 10_000,
    onclick: () => location.reload(),
  });
}

/** Opens what is always on the screen, and offers base maps and news of the connection when they matter. */
export function init(): void {
  broadcast.once('dependenciesResolved', () => void openBaseUi());
  void showOpenedFile();
  // The time control, in which the map's own sign stands, comes with the first weather.
  void showBusyLine(waitForFirstWeather());
  const checkSoon = debounce(checkMapSelector, 200);
  checkSoon();
  map.on('zoomend', checkSoon);
  // The overlay `topoMap` opens and closes the selector too, whatever the zoom.
  broadcast.on('redrawFinished', checkSoon);
  store.on('connection', showConnection);
}
