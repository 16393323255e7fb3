import * as models from '../../catalogue/models';
import type { OverlayIdent, ProductIdent } from '../../foundation/page/rootScope';
import { store } from '../../foundation/settings/store';
import { wait } from '../../foundation/utils';
import * as announcing from './announcing';
import * as choice from './choice';
import * as renewal from './renewal';
import { watchTrouble } from './watchTrouble';

export interface StartParams {
  /** What the page's address asks for. */
  parsedOverlay?: OverlayIdent | null;
  parsedProduct?: ProductIdent | null;
}

const firstPauseMs = 500;
const longestPauseMs = 30_000;

const ignore = () => undefined;

/** A product that can't be loaded leaves the choice to the overlay; what the user chooses meanwhile holds. */
async function chooseBoth(overlay: OverlayIdent, product: ProductIdent): Promise<void> {
  const shown = store.get('overlay');
  choice.begin(overlay, product);
  await store.set('product', product, { forceChange: true }).catch(ignore);
  await store.whenSettled('overlay', 'product');
  if (store.get('overlay') !== shown) return;
  await store.set('overlay', overlay, { forceChange: true }).catch(ignore);
}

/** Without a calendar there is neither time nor weather: asks until there is one. */
async function chooseFirst({ parsedOverlay, parsedProduct }: StartParams): Promise<void> {
  const overlay = parsedOverlay ?? store.get('startUpOverlay') ?? 'wind';
  const product =
    parsedProduct ?? store.get('startUpLastProduct') ?? models.getDefaultProduct(overlay) ?? 'ecmwf';
  const trouble = watchTrouble();
  await chooseBoth(overlay, product);
  announcing.start();

  const shown = store.get('overlay');
  for (let pauseMs = firstPauseMs; choice.lacksCalendar(); pauseMs = Math.min(2 * pauseMs, longestPauseMs)) {
    trouble.addFailure();
    await wait(pauseMs);
    if (store.getChange('product') || !choice.lacksCalendar()) continue;
    const hasMoved = store.get('overlay') !== shown;
    if (!hasMoved) await chooseBoth(overlay, product);
    // A product that stays away gives way to the default one.
    if (choice.lacksCalendar() && (hasMoved || product !== store.get('product'))) {
      await chooseBoth(store.get('overlay'), store.get('product'));
    }
  }
  trouble.end();
}

/** Keeps overlay, product, level and time consistent, and tells the bus what is to be drawn. */
export function init(start: StartParams = {}): void {
  store.defineProperty('timestamp', 'syncSet', (value: number | string) =>
    typeof value === 'string' ? parseInt(value) : value,
  );
  // Whoever shows the time may have to show it anew.
  store.on('calendar', () => {
    store.set('timestamp', store.get('timestamp'), { forceChange: true });
  });
  choice.init();
  announcing.init();
  renewal.init();
  void chooseFirst(start);
}
