/*
 * Gives families of forecast products their common options, so that a single product states only
 * what differs. Each constructor merges plain objects and hands the result to Product, and the
 * order of the spreads decides who wins: values after the options are fixed, values before them
 * are defaults. Two classes also replace the loading of the minifest, one to use a request that
 * the page has already started, the other to make a record without any request.
 */
import * as http from '../foundation/network/http';
import { levels, type LevelIdent, type OverlayIdent } from '../foundation/page/rootScope';
import type { Minifest } from './Calendar';
import { minifestShape, Product, type ProductOptions } from './Product';

/**
 * Takes 950h up to, but without, 10h, and so relies on the order of the shared list. Both names
 * must be in it: indexOf would give -1 for a missing one, which slice counts from the end.
 */
const upperLevels = levels.slice(levels.indexOf('950h'), levels.indexOf('10h'));

export const standardLevels: readonly LevelIdent[] = ['surface', ...upperLevels];
/**
 * 975h has to be added by hand, because the slice starts at 950h.
 */
export const levelsWith975h: readonly LevelIdent[] = ['surface', '975h', ...upperLevels];
export const levelsWith100m: readonly LevelIdent[] = ['surface', '100m', ...upperLevels];

// prettier-ignore
const hrrrOverlays: readonly OverlayIdent[] = [
  'wind', 'temp', 'wetbulbtemp', 'clouds', 'rh', 'cape', 'gust', 'pressure', 'dewpoint', 'rain', 'lclouds',
  'hclouds', 'mclouds', 'snowAccu', 'rainAccu', 'ptype', 'gustAccu', 'ccl', 'turbulence', 'icing',
];

// prettier-ignore
const accessOverlays: readonly OverlayIdent[] = [
  'wind', 'temp', 'wetbulbtemp', 'pressure', 'clouds', 'lclouds', 'mclouds', 'hclouds', 'rh', 'gust',
  'dewpoint', 'rain', 'snowAccu', 'rainAccu', 'ptype', 'gustAccu', 'ccl', 'turbulence', 'icing', 'visibility',
];

// prettier-ignore
const aromeOverlays: readonly OverlayIdent[] = [
  'wind', 'temp', 'wetbulbtemp', 'clouds', 'lclouds', 'mclouds', 'hclouds', 'rh', 'gust', 'cape', 'dewpoint',
  'rain', 'snowAccu', 'rainAccu', 'ptype', 'pressure', 'gustAccu', 'turbulence', 'icing',
];

/** What all ICON models have; each adds its own to them. */
// prettier-ignore
export const iconOverlays: readonly OverlayIdent[] = [
  'snowcover', 'wind', 'temp', 'wetbulbtemp', 'solarpower', 'pressure', 'clouds', 'lclouds', 'mclouds',
  'hclouds', 'rh', 'gust', 'cape', 'dewpoint', 'rain', 'deg0', 'snowAccu', 'rainAccu', 'ptype', 'gustAccu',
  'fog', 'ccl', 'turbulence',
];

/** The family's values hold for each of its products, whatever the options say. */
export class EcmwfProduct extends Product {
  /**
   * The options come first, so a product that passes another interval or maxTileZoom still gets
   * 360 and 4.
   */
  constructor(options: ProductOptions) {
    super({
      ...options,
      modelName: 'ECMWF',
      modelResolution: 9,
      provider: 'ECMWF',
      providerLogoIdent: 'ecmwf',
      interval: 360,
      maxTileZoom: 4,
      dataQuality: 'normal',
    });
  }
}

/** The default model. The page asks for its first metadata before the core has loaded. */
export class EcmwfHresProduct extends EcmwfProduct {
  /** Does not keep the record: the HTTP client remembers it for long enough. */
  override async loadMinifest(): Promise<Minifest> {
    const prepared = globalThis.K?.preparedFetchRequests;
    const ongoingFetchRequest = prepared?.minifest;
    // An answer is good for one use: with the entry removed, a later call sends a request of its
    // own instead of getting the old answer again.
    if (ongoingFetchRequest) delete prepared.minifest;
    const path = '/metadata/v1.0/forecast/ecmwf-hres/minifest.json';
    const { data } = await http.get(path, { ongoingFetchRequest, shape: minifestShape });
    return data;
  }
}

/**
 * Shared by HRRR and RRFS, so a change here reaches both unless the class or the product sets the
 * same key.
 */
const hrrrDefaults: Partial<ProductOptions> = {
  provider: 'NCEP',
  providerLogoIdent: 'noaa',
  modelName: 'HRRR',
  dataQuality: 'extreme',
  category: 'forecast',
  maxTileZoom: 6,
  betterDataQuality: ['rain', 'clouds', 'lclouds', 'hclouds', 'mclouds'],
  interval: 720,
  JPGtransparency: true,
  forecastSize: 72,
  levels: levelsWith975h,
  overlays: hrrrOverlays,
  hasAccumulations: true,
  isolines: ['pressure', 'temp', 'gh'],
};

export class HrrrProduct extends Product {
  constructor(options: ProductOptions) {
    // A key that is present but undefined in the options still replaces the default; leave it out
    // to keep the default.
    super({ ...hrrrDefaults, ...options });
  }
}

/** The successor of HRRR with the same data. */
export class RrfsProduct extends Product {
  constructor(options: ProductOptions) {
    // Three layers, the last one winning: forecastSize is 72 in the shared defaults, 84 for this
    // family, and whatever a product passes beyond that.
    super({ ...hrrrDefaults, modelName: 'RRFS', interval: 60, forecastSize: 84, ...options });
  }
}

/**
 * Sets neither modelName nor overlays: each product brings its own, the latter usually built on
 * iconOverlays.
 */
export class IconProduct extends Product {
  constructor(options: ProductOptions) {
    super({
      provider: 'DWD',
      providerLogoIdent: 'dwd',
      interval: 360,
      category: 'forecast',
      preferredProduct: 'icon',
      betterDataQuality: ['rain', 'clouds', 'lclouds', 'mclouds', 'hclouds'],
      levels: standardLevels,
      hasAccumulations: true,
      isolines: ['pressure', 'gh', 'temp', 'deg0'],
      ...options,
    });
  }
}

/** Their calendars come with their images. */
export class RadSatProduct extends Product {
  constructor(options: ProductOptions) {
    // Set after the options, so no product of this family can turn the minifest on.
    super({ ...options, hasMinifest: false });
  }
}

/** Data without model runs: they hold now. */
export class StaticProduct extends Product {
  constructor(options: ProductOptions) {
    // Both values are fixed: levels passed in the options are dropped.
    super({ ...options, levels: ['surface'], labelsTemp: false });
  }

  /**
   * Sends no request. Reference and update time are the moment of the call, so each call gives a
   * newer record, and keeping it is left to this method since the inherited loading is replaced.
   */
  override async loadMinifest(): Promise<Minifest> {
    const now = new Date().toISOString();
    const minifest: Minifest = { ref: now, dst: [[1, 0, 1]], update: now, v: '1.0', info: 'fakeMinifest' };
    this.keepMinifest(minifest);
    return minifest;
  }
}

export class AccessProduct extends Product {
  constructor(options: ProductOptions) {
    super({
      provider: 'BOM',
      providerLogoIdent: 'bom',
      interval: 360,
      modelName: 'ACCESS',
      JPGtransparency: true,
      category: 'forecast',
      levels: standardLevels,
      overlays: accessOverlays,
      hasAccumulations: true,
      isolines: ['pressure', 'gh', 'temp'],
      ...options,
    });
  }
}

/**
 * The options pass through two sets of defaults: these override those of AccessProduct, and the
 * product's own override both. The empty modelName therefore replaces "ACCESS", as a spread copies
 * empty strings too.
 */
export class AccessCityProduct extends AccessProduct {
  constructor(options: ProductOptions) {
    super({
      modelName: '',
      modelResolution: 1.5,
      dataQuality: 'extreme',
      maxTileZoom: 6,
      forecastSize: 36,
      ...options,
    });
  }
}

/**
 * All of these are defaults, so a product can override any of them, even the provider.
 */
export class AromeProduct extends Product {
  constructor(options: ProductOptions) {
    super({
      provider: 'MF',
      providerLogoIdent: 'fr',
      interval: 360,
      modelName: 'AROME',
      modelResolution: 2.5,
      JPGtransparency: true,
      dataQuality: 'extreme',
      maxTileZoom: 6,
      category: 'forecast',
      forecastSize: 42,
      levels: levelsWith100m,
      overlays: aromeOverlays,
      hasAccumulations: true,
      isolines: ['pressure', 'gh', 'temp'],
      ...options,
    });
  }
}
