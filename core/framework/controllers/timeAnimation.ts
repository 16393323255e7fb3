/*
 * Moves the setting `timestamp` on through the forecast while `animation` is on. `play` sets up
 * listeners and a chain of timeouts, in which each `tick` reads the time from the store, asks for
 * the weather of the steps to come and moves on, or waits if the next step is not ready. A play
 * ends by switching the setting off, which runs `endPlay` to undo the setup.
 */
import { products } from '../../catalogue/products';
import { broadcast } from '../../foundation/events/broadcast';
import * as log from '../../foundation/reports/log';
import { store } from '../../foundation/settings/store';
import { findNearestIndex, tsHour } from '../../foundation/utils';
import * as tilesAhead from '../../render/control/tilesAhead';
import { setTileLayerLoader } from '../../render/map/map';

const loaderKey = 'timeAnimation';
const tickMs = 50;
/** How long before a step is due its weather is asked for. */
const lookAheadMs = 3000;
const speedFactors = { normal: 2, fast: 8, 'very-fast': 16 };

/** Ends the running play; null while none runs. */
let endPlay: (() => void) | null = null;

const stop = () => void store.set('animation', false);

function play(): void {
  const calendar = store.get('calendar');
  const product = products[store.get('product')];
  if (!product.animation || !calendar) {
    stop();
    return;
  }
  const { end, refTimeTs, timestamps } = calendar;
  // Steps 1 h apart count as hourly, 3 h ones do not; nor does a lone step, where the difference
  // is NaN.
  const isHourly = timestamps[1]! - timestamps[0]! < 2 * tsHour;
  const speed = isHourly ? product.animationSpeed1h : product.animationSpeed;
  // Read anew at every tick: the user may change the speed and move the time meanwhile. Before the run nothing moves.
  const getMomentIn = (ms: number) =>
    Math.max(store.get('timestamp'), refTimeTs) + ms * speed * speedFactors[store.get('animationSpeed')];
  const getNext = () => getMomentIn(tickMs);
  const getStepIndex = (moment: number) => findNearestIndex(timestamps, moment, true) ?? 0;
  let lastStepIndex = -1;
  const loadAhead = () => {
    const index = getStepIndex(store.get('timestamp'));
    if (index === lastStepIndex) return;
    lastStepIndex = index;
    // Reaches at least the next step, however slow the play; beyond the last one the slice just
    // comes out shorter.
    const lastIndex = Math.max(index + 1, getStepIndex(getMomentIn(lookAheadMs)));
    tilesAhead.loadSteps(timestamps.slice(index + 1, lastIndex + 1));
  };

  // If the present is past the end too, the first tick stops the play at once.
  if (getNext() >= end) store.set('timestamp', Date.now());

  let timer: ReturnType<typeof setTimeout> | undefined;
  const listeners = [
    store.on('visibility', (isVisible) => {
      if (!isVisible) stop();
    }),
    store.on('product', stop),
    store.on('overlay', (overlay) => {
      if (overlay.endsWith('Accu')) stop();
    }),
  ];
  const pluginListener = broadcast.on('pluginOpened', (ident) => {
    if (ident !== 'picker-mobile') stop();
  });
  endPlay = () => {
    endPlay = null;
    tilesAhead.loadSteps([]);
    setTileLayerLoader(loaderKey, false);
    clearTimeout(timer);
    for (const listener of listeners) store.off(listener);
    broadcast.off(pluginListener);
  };

  const tick = () => {
    const next = getNext();
    if (next >= end) {
      stop();
      return;
    }
    loadAhead();
    const stepIndex = getStepIndex(next);
    // The clock does not run away from the map.
    const isWaiting = stepIndex !== lastStepIndex && !tilesAhead.isStepReady(timestamps[stepIndex]!);
    setTileLayerLoader(loaderKey, isWaiting);
    if (!isWaiting) store.set('timestamp', next);
    // Setting the time may have made a listener end the play; a timer set after that would outlive
    // it, since `endPlay` has done its clearing already.
    if (endPlay) timer = setTimeout(tick, tickMs);
  };
  // Must come after `endPlay` is set, for this first tick can already stop.
  tick();
  log.logEvent('animation-started');
}

/** Plays the forecast while the setting `animation` is on. */
export function init(): void {
  store.on('animation', (isOn) => {
    if (isOn && !endPlay) play();
    else if (!isOn) endPlay?.();
  });
}
