import * as models from '../../catalogue/models';
import { createPauses } from '../../foundation/network/createPauses';
import type { OverlayIdent, ProductIdent } from '../../foundation/page/rootScope';
import { store } from '../../foundation/settings/store';
import * as announcing from './announcing';
import * as choice from './choice';
import { noteMove } from './fitting';
import * as renewal from './renewal';
import { watchTrouble } from './watchTrouble';

export interface StartParams {
  /** What the page's address asks for. */
  parsedOverlay?: OverlayIdent | null;
  parsedProduct?: ProductIdent | null;
}

type Wish = Pick<choice.Choice, 'overlay' | 'product'>;

const ignore = () => undefined;

/**
 * A product that can't be loaded leaves the choice to the overlay. Yields the start's own choice: if it is not the
 * latest one, the user has chosen something else meanwhile, which holds.
 */
async function chooseBoth({ overlay, product }: Wish): Promise<choice.Choice> {
  const first = choice.begin(overlay, product);
  await store.set('product', product, { forceChange: true }).catch(ignore);
  await store.whenSettled('overlay', 'product');
  if (choice.getLatest() !== first) return first;
  const change = store.set('overlay', overlay, { forceChange: true });
  const last = choice.getLatest()!;
  await change.catch(ignore);
  return last;
}

/** The map's own way to what the start could not have at once: it shows that it loads, or says that it can't. */
function askForRest({ overlay, product }: Wish): void {
  const isOther = overlay !== store.get('overlay');
  void (isOther ? store.set('overlay', overlay) : store.set('product', product)).catch(ignore);
}

/** Without a calendar there is neither time nor weather: asks until there is one. */
async function chooseFirst({ parsedOverlay, parsedProduct }: StartParams): Promise<void> {
  const overlay = parsedOverlay ?? store.get('startUpOverlay') ?? 'wind';
  const product =
    parsedProduct ?? store.get('startUpLastProduct') ?? models.getDefaultProduct(overlay) ?? 'ecmwf';
  const trouble = watchTrouble();
  let wish: Wish = { overlay, product };
  let own = await chooseBoth(wish);
  announcing.start();

  const pause = createPauses();
  while (choice.lacksCalendar()) {
    trouble.addFailure();
    await pause();
    if (store.getChange('product') || !choice.lacksCalendar()) continue;
    if (choice.getLatest() !== own) wish = choice.getLatest()!;
    own = await chooseBoth(wish);
    // A product that stays away gives way to the default one.
    if (choice.lacksCalendar() && choice.getLatest() === own && wish.product !== store.get('product')) {
      own = await chooseBoth({ overlay: store.get('overlay'), product: store.get('product') });
      if (!choice.lacksCalendar() && choice.getLatest() === own) askForRest(wish);
    }
  }
  trouble.end();
}

/** Keeps overlay, product, level and time consistent, and tells the bus what is to be drawn. */
export function init(start: StartParams = {}): void {
  store.defineProperty('timestamp', 'syncSet', (value: number | string) => {
    const timestamp = typeof value === 'string' ? parseInt(value) : value;
    noteMove(timestamp);
    return timestamp;
  });
  // Whoever shows the time may have to show it anew.
  store.on('calendar', () => {
    store.set('timestamp', store.get('timestamp'), { forceChange: true });
  });
  choice.init();
  announcing.init();
  renewal.init();
  void chooseFirst(start);
}
