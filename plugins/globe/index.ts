import {
  broadcast,
  errors,
  EventManager,
  getComingOverlay,
  type OverlayIdent,
  overlays,
  plugins,
  type PoiIdent,
  rootScope,
  store,
  trans,
} from '@kovraCore';
import type { GlobePoses } from './control/GlobeControlBridge';
import { GlobeMain } from './GlobeMain';

export { default as __css } from './page.css?inline';

function describeFailure(): string {
  const { t } = trans;
  const onAndroid = rootScope.platform === 'android' ? [t.GLOBE_FAILED_WEBVIEW] : [];
  const advice = [t.GLOBE_FAILED_HELP, ...onAndroid, t.GLOBE_FAILED_UPDATE].join(' ');
  return [t.GLOBE_FAILED, t.GLOBE_FAILED_CAUSE, advice].join('\n\n');
}

const events = new EventManager();
let poisOfFlatMap: PoiIdent | undefined;
/** The layer that made way for the globe, unless the user has chosen another one since. */
let overlayOfFlatMap: OverlayIdent | undefined;

/** There while the globe is open. */
export let globeMain: GlobeMain | undefined;

/** Warnings show only where they were chosen on the globe itself. */
function leaveUnsupportedOverlay(isBack: boolean): void {
  const overlay = getComingOverlay();
  if (!overlays[overlay].globeNotSupported || (isBack && overlay === 'capAlerts')) return;
  overlayOfFlatMap = overlay;
  overlays.wind.onClick();
}

export const getReturnParams = () => ({ left: globeMain?.describePoses(), overlayOfFlatMap });

export function onopen(params?: { left?: GlobePoses; overlayOfFlatMap?: OverlayIdent } | null): void {
  if (globeMain) return;
  overlayOfFlatMap = params?.overlayOfFlatMap;
  globeMain = new GlobeMain();
  try {
    globeMain.open(plugins.globe.node!, params?.left);
  } catch (error) {
    errors.logError('globeMain', 'WebGl failed', error);
    broadcast.emit('globeFailed');
    alert(describeFailure());
    broadcast.emit('globeClose');
    return;
  }
  // Of all points of interest the globe has only these.
  if (store.get('pois') !== 'empty') {
    poisOfFlatMap = store.get('pois');
    // Not the user's choice: it must not outlast an app that ends on the globe.
    store.set('pois', 'favs', { doNotStore: true });
  }
  const isBack = params?.left !== undefined;
  leaveUnsupportedOverlay(isBack);
  // One that is on its way may be refused.
  const [opened, overlay] = [globeMain, store.get('overlay')];
  void store.whenSettled('overlay').then(() => {
    if (globeMain === opened && store.get('overlay') === overlay) leaveUnsupportedOverlay(isBack);
  });
  events.addStoreListener('overlay', (ident) => {
    if (ident !== 'wind') overlayOfFlatMap = undefined;
  });
}

export function ondestroy(): void {
  events.removeListeners();
  globeMain?.close();
  globeMain = undefined;
  // One that the user has chosen may still be on its way.
  if (overlayOfFlatMap && getComingOverlay() === 'wind') overlays[overlayOfFlatMap].onClick();
  overlayOfFlatMap = undefined;
  if (poisOfFlatMap && store.get('pois') === 'favs') store.set('pois', poisOfFlatMap, { doNotStore: true });
  poisOfFlatMap = undefined;
}
