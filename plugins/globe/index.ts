import {
  broadcast,
  errors,
  EventManager,
  overlays,
  plugins,
  type PoiIdent,
  rootScope,
  store,
} from '@kovraCore';
import { GlobeMain } from './GlobeMain';

export { default as __css } from './page.css?inline';

const failureMessage = [
  '\nThe 3D view could not start.\n\nThe 3D view needs GPU support, which can fail on some devices.\n\nWhat can you do? ',
  rootScope.platform === 'android'
    ? ' Update your Android System WebView component to the latest version.'
    : '',
  ' Update your browser or Kovra application to the latest version. And try again please',
].join('');

const events = new EventManager();
let poisOfFlatMap: PoiIdent | undefined;

/** There while the globe is open. */
export let globeMain: GlobeMain | undefined;

const close = () => plugins.globe.close({ disableClosingAnimation: true });

export function onopen(): void {
  if (globeMain) return;
  globeMain = new GlobeMain();
  events.addBroadcastListener('globeClose', close);
  try {
    globeMain.open(plugins.globe.node!);
  } catch (error) {
    errors.logError('globeMain', 'WebGl failed', error);
    broadcast.emit('globeFailed');
    alert(failureMessage);
    broadcast.emit('globeClose');
    return;
  }
  // Of all points of interest the globe has only these.
  if (store.get('pois') !== 'empty') {
    poisOfFlatMap = store.get('pois');
    store.set('pois', 'favs');
  }
  if (overlays[store.get('overlay')].globeNotSupported) overlays.wind.onClick();
  // The menus offer none of them meanwhile; a link or a dashboard that asks for one gets the flat map.
  events.addStoreListener('overlay', (ident) => {
    if (overlays[ident].globeNotSupported && ident !== 'capAlerts') broadcast.emit('globeClose');
  });
}

export function ondestroy(): void {
  events.removeListeners();
  globeMain?.close();
  globeMain = undefined;
  if (poisOfFlatMap && store.get('pois') === 'favs') store.set('pois', poisOfFlatMap);
  poisOfFlatMap = undefined;
}
