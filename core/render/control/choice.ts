import type { Calendar } from '../../catalogue/Calendar';
import * as models from '../../catalogue/models';
import { products } from '../../catalogue/products';
import { broadcast } from '../../foundation/events/broadcast';
import { askPatiently } from '../../foundation/network/askPatiently';
import { createPauses } from '../../foundation/network/createPauses';
import { appServices } from '../../foundation/page/appServices';
import { replaceClass } from '../../foundation/page/css';
import type { OverlayIdent, ProductIdent } from '../../foundation/page/rootScope';
import { store } from '../../foundation/settings/store';
import type { StoreValues } from '../../foundation/settings/StoreValues';
import * as trans from '../../foundation/texts/trans';
import { tsMinute } from '../../foundation/utils';
import { setTileLayerLoader } from '../map/map';
import { fitLevel, takeCalendar } from './fitting';
import { watchTrouble } from './watchTrouble';

const loaderKey = 'calendar';
/** The map stays as it is for so long while a busy server keeps back what was chosen. */
const patienceMs = tsMinute;
/** Somebody is waiting. */
const longestPauseMs = 4000;

/** What was asked for last and is neither shown nor called off. */
let underWay: Choice | undefined;
/** What was asked for last, whatever became of it. */
let latest: Choice | undefined;
/** The product that the overlay which the store is being asked for is to take; without it, the overlay chooses. */
let productForOverlay: ProductIdent | undefined;

/** Then the map shows no weather yet. */
export const lacksCalendar = (): boolean =>
  !store.get('calendar') && products[store.get('product')].hasMinifest;

/**
 * An overlay with the product that it takes, or another product for the overlay on the map: from "asked" until it is
 * "shown" or "called off". Whatever the servers do,
 *
 * - it is shown as soon as the times of its product are there, and until then the map stays as it is;
 * - a newer choice overtakes it, whichever answer comes first;
 * - a refusal leaves overlay, product, level and time as they were;
 * - a renewal of the forecast joins it, and moves no time that the new forecast still has.
 */
export class Choice {
  state: 'asked' | 'shown' | 'called off' = 'asked';
  private readonly patience = new AbortController();
  private hearCallOff!: () => void;
  private readonly callOffHeard = new Promise<void>((resolve) => (this.hearCallOff = resolve));
  private productTaken: Promise<void> | undefined;

  constructor(
    readonly overlay: OverlayIdent,
    readonly product: ProductIdent,
  ) {}

  callOff(): void {
    this.end('called off');
    this.patience.abort();
    this.hearCallOff();
  }

  /** Whoever follows a choice that is called off hears so at once, not when a slow server answers. */
  takeProduct(): Promise<void> {
    return (this.productTaken ??= Promise.race([this.loadProduct(), this.callOffHeard]));
  }

  /** The product is there. */
  takeOverlay(): void {
    takeCalendar(store.get('calendar'), this.product, this.overlay);
    replaceClass(/^overlay-\S+$/, `overlay-${this.overlay}`);
    store.set('availProducts', models.overlay2product[this.overlay]);
    fitLevel(this.overlay, this.product);
    this.end('shown');
  }

  private end(state: 'shown' | 'called off'): void {
    this.state = state;
    if (underWay === this) underWay = undefined;
  }

  private async loadProduct(): Promise<void> {
    const product = products[this.product];
    let calendar: Calendar | undefined;
    try {
      // The start asks for the first one itself, and may end with another product.
      calendar = await (lacksCalendar() ? product.getCalendar() : this.askForCalendar());
    } catch (error) {
      if (this.state === 'asked') {
        this.end('called off');
        hideLoader();
      }
      throw error;
    }
    if (this.state !== 'asked') return;
    const former = store.get('product');
    if (former !== this.product) products[former].close();
    takeCalendar(calendar ?? null, this.product, this.overlay);
    store.set('preferredProduct', product.preferredProduct as StoreValues['preferredProduct']);
    product.open();
    fitLevel(this.overlay, this.product);
    if (this.overlay === store.get('overlay')) this.end('shown');
  }

  /** Outlasts a moment in which the server is busy. */
  private async askForCalendar(): Promise<Calendar | undefined> {
    const { signal } = this.patience;
    const timer = setTimeout(() => this.patience.abort(), patienceMs);
    // While the app is offline, its own banner says so.
    const isMissed = () => this.state === 'asked' && store.get('connection');
    const trouble = watchTrouble(isMissed);
    const ask = () =>
      products[this.product].getCalendar().catch((error: unknown) => {
        trouble.addFailure();
        throw error;
      });
    try {
      return await askPatiently(ask, signal, createPauses(signal, longestPauseMs));
    } catch (error) {
      if (isMissed()) {
        appServices.displayTopMessage({ type: 'error', html: trans.t.LOAD_FAILED, timeout: 5000 });
      }
      throw error;
    } finally {
      clearTimeout(timer);
      trouble.end();
    }
  }
}

/** Makes way for a newer choice. The map shows from now on that it loads: pictures can't before their times are known. */
export function begin(overlay: OverlayIdent, product: ProductIdent): Choice {
  const former = underWay;
  former?.callOff();
  latest = underWay = new Choice(overlay, product);
  if (lacksCalendar() || product !== store.get('product')) setTileLayerLoader(loaderKey, true);
  else if (former) hideLoader();
  return underWay;
}

function hideLoader(): void {
  if (!lacksCalendar()) setTileLayerLoader(loaderKey, false);
}

export const getLatest = (): Choice | undefined => latest;

/** What the map shows, or is about to show. */
export const getComingOverlay = (): OverlayIdent => underWay?.overlay ?? store.get('overlay');
export const getComingProduct = (): ProductIdent => underWay?.product ?? store.get('product');

/** The store's way to another overlay. Yields what is shown in the end. */
async function chooseOverlay(overlay: OverlayIdent): Promise<OverlayIdent> {
  const shown = store.get('product');
  const choice = begin(overlay, productForOverlay ?? models.getProduct(overlay, shown) ?? shown);
  await store.set('product', choice.product);
  if (choice.state === 'called off') return store.get('overlay');
  choice.takeOverlay();
  return overlay;
}

/** The store's way to another product, also to that of an overlay on its way. Yields what is shown in the end. */
async function chooseProduct(product: ProductIdent): Promise<ProductIdent> {
  const choice = underWay?.product === product ? underWay : begin(store.get('overlay'), product);
  await choice.takeProduct();
  return choice.state === 'called off' ? store.get('product') : product;
}

/** The product that was asked for, where it has the overlay. */
function fitProduct(overlay: OverlayIdent, asked?: ProductIdent): ProductIdent {
  if (asked && models.overlay2product[overlay].includes(asked)) return asked;
  const product = asked ?? store.get('product');
  return models.getProduct(overlay, product) ?? product;
}

/**
 * Shows an overlay and a product as one choice, or another product for whatever overlay is on its way. Where the product
 * lacks the overlay, the one nearest to it takes its place. Yields whether that is what the map shows in the end:
 * anybody's newer choice overtakes both. Rejects if the product can't be had.
 */
export async function chooseWeather({
  overlay = getComingOverlay(),
  product,
}: Partial<Pick<Choice, 'overlay' | 'product'>>): Promise<boolean> {
  const fitting = fitProduct(overlay, product);
  if (overlay === store.get('overlay') && !store.getChange('overlay')) {
    await store.set('product', fitting);
  } else {
    productForOverlay = fitting;
    const change = store.set('overlay', overlay);
    productForOverlay = undefined;
    await change;
  }
  return overlay === store.get('overlay') && fitting === store.get('product');
}

export function init(): void {
  store.defineProperty('product', 'asyncSet', chooseProduct);
  store.defineProperty('overlay', 'asyncSet', chooseOverlay);
  // The drawing of what was chosen may have had to load in its turn.
  broadcast.on('redrawFinished', () => {
    if (!underWay) hideLoader();
  });
}
