import { layers } from '../../catalogue/layers';
import { overlays } from '../../catalogue/overlays';
import { products } from '../../catalogue/products';
import { broadcast } from '../../foundation/events/broadcast';
import type { ParamsTrigger, RenderParams } from '../../foundation/events/busEvents';
import type { OverlayIdent } from '../../foundation/page/rootScope';
import { store } from '../../foundation/settings/store';
import { debounce, getPathFromTs } from '../../foundation/utils';
import { getComingOverlay, getComingProduct } from './choice';
import { checkLevel } from './fitting';
import { loadPicture } from './pictureAhead';
import { draw } from './renderCtrl';

const announceDelayMs = 100;
/** Time that has not moved for so long rests. */
const restMs = 150;
const watchedKeys = [
  'acRange',
  'levelsRange',
  'level',
  'isolinesType',
  'isolinesOn',
  'overlay',
  'product',
] as const;

/** Another `step` of the forecast within an hour is drawn, but is no news for the bus. */
type Change = ParamsTrigger | 'step';

/** The choices of the start are announced together. */
let hasStarted = false;
/** The change of a burst that will be announced, while it waits for the others. */
let pending: { change: Change; timer: ReturnType<typeof setTimeout> } | undefined;
let lastHour = '';
let lastStep: string | undefined;

const readParams = (overlay: OverlayIdent): RenderParams => ({
  acRange: Math.trunc(store.get('acRange')),
  levelsRange: store.get('levelsRange'),
  isolinesType: store.get('isolinesType'),
  isolinesOn: store.get('isolinesOn'),
  level: store.get('level'),
  overlay,
  product: store.get('product'),
});

const drawNow = () => void draw(readParams(store.get('overlay')));

function announceNow(trigger: ParamsTrigger): void {
  const overlay = store.get('overlay');
  checkLevel(overlay);
  broadcast.emit('paramsChanged', readParams(overlay), trigger);
}

/** Fetches what a single tap asks for while its announcement still waits for the end of a burst. */
function loadAhead(): void {
  // An overlay on its way may still wait for its product, and never come.
  const isProductThere = getComingProduct() === store.get('product');
  const params = readParams(isProductThere ? getComingOverlay() : store.get('overlay'));
  if (!products[params.product].overlays.includes(params.overlay)) return;
  void loadPicture(params, store.get('timestamp'));
}

const loadAheadAtRest = debounce(loadAhead, restMs);

/** The player's pictures can't be fetched ahead: nothing happens until it has heard of the choice. */
const isShownByPlayer = () =>
  overlays[store.get('overlay')].layers?.some((ident) => layers[ident].renderer === 'radarPlus');

/** One broadcast for a burst of changes, such as those of one tap. */
function announce(change: Change): void {
  if (!hasStarted) return;
  const isTime = change === 'path' || change === 'step';
  // The data of steps that a finger passes by would crowd out those of the picture that is loading.
  if (isTime && store.get('tileLayerLoaderPresent')) loadAheadAtRest();
  else if (!pending || change === 'overlay') loadAhead();
  // Time that moves all the while, under a finger or played, must not put its own announcement off.
  if (isTime && pending) {
    if (pending.change === 'step') pending.change = change;
    return;
  }
  clearTimeout(pending?.timer);
  const burst = {
    change,
    timer: setTimeout(
      () => {
        pending = undefined;
        if (burst.change === 'step') drawNow();
        else announceNow(burst.change);
      },
      change === 'overlay' && isShownByPlayer() ? 0 : announceDelayMs,
    ),
  };
  pending = burst;
}

/** Announces what the start has chosen, and all that follows. */
export function start(): void {
  hasStarted = true;
  loadAhead();
  announceNow('overlay');
}

/** Tells the bus what is to be drawn. */
export function init(): void {
  for (const key of watchedKeys) store.on(key, () => announce(key));
  store.on('timestamp', (timestamp) => {
    const hour = getPathFromTs(timestamp);
    // The forecast's nearest step changes half-way between two of them.
    const step = store.get('calendar')?.ts2path(timestamp);
    if (hour !== lastHour) announce('path');
    else if (step !== lastStep) announce('step');
    lastHour = hour;
    lastStep = step;
  });
  store.on('mapLibrary', () => {
    if (hasStarted) drawNow();
  });
}
