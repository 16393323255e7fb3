import { products } from '../../catalogue/products';
import { onReturn } from '../../foundation/events/onReturn';
import { whenDue } from '../../foundation/events/whenDue';
import { store } from '../../foundation/settings/store';
import { debounce, tsMinute } from '../../foundation/utils';
import { getComingProduct, lacksCalendar } from './choice';
import { giveTimeBack, isPresentOver, renewTime } from './fitting';

const intervalMs = 30 * tsMinute;
/** Nobody waits for it, and the network may need time to wake up with the device. */
const patienceMs = tsMinute;

let lookedAt = Date.now();

const loadCalendar = () => products[getComingProduct()].getCalendar(patienceMs).catch(() => undefined);

/** Takes over a newer model run, or announces the same one again: whoever draws it asks for what it lacks. */
const renew = debounce(async () => {
  // The start asks for the first one itself.
  if (lacksCalendar()) return;
  lookedAt = Date.now();
  await loadCalendar();
  store.set('product', getComingProduct(), { forceChange: true }).catch(() => undefined);
}, 500);

/** Mostly there is no newer run yet, and to announce the same one again would stop what plays. */
async function lookForNewerRun(): Promise<void> {
  lookedAt = Date.now();
  const calendar = await loadCalendar();
  if (calendar && calendar !== store.get('calendar')) renew();
}

/** Whoever asks for a forecast may have learnt of it. */
const isNewerKnown = () => (products[store.get('product')].calendar ?? null) !== store.get('calendar');

/** Keeps the forecast on the map up to date while the app stays open, and its hour unless somebody has chosen that. */
export function init(): void {
  // What a slow server has kept back from the choice of a model may come a moment later.
  store.on('calendar', () => void lookForNewerRun());
  onReturn((cause, awayMs) => {
    if (cause === 'user') renewTime(awayMs);
    lookedAt = Date.now();
    renew();
  });
  whenDue(
    () => Date.now() - lookedAt > intervalMs || isNewerKnown(),
    () => void lookForNewerRun(),
  );
  whenDue(isPresentOver, () => giveTimeBack(null));
}
