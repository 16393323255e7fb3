import { dataSpecifications, type PromoControls, store } from '@kovraCore';

/** What a developer may set on the page's global scope, in the console. */
interface DeveloperSwitches {
  forceUseGlobeZoomRenderer?: boolean;
  /** Keeps the tiles of the present view while the globe moves on. */
  fixMVP?: boolean;
  /** These two lay the weather's data over the screen: that of the whole globe, or that of the zoomed view. */
  displayColorMapTexture?: number;
  displayCompositeTexture?: boolean;
  /** These two print the tiles of the next view, once. */
  logDarkMapTreeStructureGeneration?: boolean;
  logColorMapTreeStructureGeneration?: boolean;
}

export const developerSwitches = globalThis as DeveloperSwitches;

/** What is shown, and whether the globe turns by itself. */
export const getPromoControls = (): PromoControls => ({
  ...(dataSpecifications.promoControls.def as PromoControls),
  ...store.get('promoControls'),
});

export const prefersStillness = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;
