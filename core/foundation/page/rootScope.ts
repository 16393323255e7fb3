/*
 * Gathers the constants that the rest of the app shares: facts of the build, flags of the device,
 * and the lists of level, overlay, product and POI idents. The lists are literal tuples, so one
 * list serves both for look-ups at run time and, through the types derived from it, for checks by
 * the compiler. Wider lists are joined from narrower ones. All of it is worked out once, on
 * import, so a list has to stand above whatever is built from it.
 */
import { supportedLanguages } from '../../../lang/supportedLanguages';
import { servers } from '../network/servers';
import { device, platform } from '../host/detectDevice';

/**
 * These declarations only inform the compiler. The build has to supply the values, or the first
 * read of one throws while the module loads.
 */
declare const __KOVRA_ASSETS__: string;
declare const __KOVRA_BUILD__: { revision: string; time: string };
declare const __KOVRA_VERSION__: string;

export { device, platform };

export const version = __KOVRA_VERSION__;
/**
 * Does not follow `device`: a desktop page also gives 'mobile' as its target in error reports and
 * device records.
 */
export const target = 'mobile';
/** The short source revision and the ISO time of this build. */
export const build = __KOVRA_BUILD__;

export const isMobile = device === 'mobile';
export const isTablet = device === 'tablet';
export const isDesktop = device === 'desktop';
/**
 * A tablet counts in this pair and in the next, so the two flags are not opposites.
 */
export const isMobileOrTablet = isMobile || isTablet;
export const isDesktopOrTablet = isDesktop || isTablet;
/**
 * Read once, so a window moved to another screen keeps its first answer. Where there is no
 * `devicePixelRatio`, as in a worker, the ratio counts as 1 and the flag is false.
 */
export const isRetina = (globalThis.devicePixelRatio ?? 1) > 1;

/** The weather-image server. */
export const server = servers.weatherImages;
/** The versioned assets folder, relative to the page. */
export const assets = __KOVRA_ASSETS__;
/**
 * The leading slash makes this start at the root of the site, whatever the path of the page,
 * unlike `assets` itself.
 */
export const pluginsLocation = `/${assets}/plugins`;
export const iconsDir = '/img/icons7';

export { supportedLanguages };

// prettier-ignore
export const levels = [
  'surface', '100m', '975h', '950h', '925h', '900h', '850h', '800h', '700h', '600h', '500h', '400h',
  '300h', '250h', '200h', '150h', '10h',
] as const;

/** Label, label of the height, height in metres, height in feet. */
export const levelsData: Readonly<
  Record<LevelIdent, readonly [label: string, heightLabel: string, heightM: number, heightFt: number]>
> = {
  '10h': ['10hPa', '30km FL980', 30000, 98000],
  '150h': ['150hPa', '13.5km FL450', 13500, 45000],
  '200h': ['200hPa', '11.7km FL390', 11700, 39000],
  '250h': ['250hPa', '10km FL340', 10000, 34000],
  '300h': ['300hPa', '9000m FL300', 9000, 30000],
  '400h': ['400hPa', '7000m FL240', 7000, 24000],
  '500h': ['500hPa', '5500m FL180', 5500, 18000],
  '600h': ['600hPa', '4200m FL140', 4200, 14000],
  '700h': ['700hPa', '3000m FL100', 3000, 10000],
  '800h': ['800hPa', '2000m 6400ft', 2000, 6400],
  '850h': ['850hPa', '1500m 5000ft', 1500, 5000],
  '900h': ['900hPa', '900m 3000ft', 900, 3000],
  '925h': ['925hPa', '750m 2500ft', 750, 2500],
  '950h': ['950hPa', '600m 2000ft', 600, 2000],
  '975h': ['975hPa', '300m 1000ft', 300, 1000],
  '100m': ['100m', '330ft', 100, 330],
  surface: ['', '', 0, 0],
};

// prettier-ignore
export const overlays = [
  'radar', 'satellite', 'wind', 'gust', 'gustAccu', 'turbulence', 'icing', 'rain', 'rainAccu', 'snowAccu',
  'snowcover', 'ptype', 'thunder', 'temp', 'dewpoint', 'rh', 'deg0', 'wetbulbtemp', 'solarpower',
  'uvindex', 'clouds', 'hclouds', 'mclouds', 'lclouds', 'fog', 'cloudtop', 'cbase', 'visibility', 'cape',
  'ccl', 'waves', 'swell1', 'swell2', 'swell3', 'wwaves', 'sst', 'currents', 'currentsTide', 'wavePower',
  'aqi', 'no2', 'pm2p5', 'aod550', 'gtco3', 'tcso2', 'go3', 'cosc', 'dustsm', 'pressure', 'efiTemp',
  'efiWind', 'efiRain', 'capAlerts', 'avalancheDanger', 'soilMoisture40', 'soilMoisture100',
  'moistureAnom40', 'moistureAnom100', 'drought40', 'drought100', 'fwi', 'dfm10h', 'dfm100h', 'dfm1000h',
  'heatmaps', 'topoMap', 'hurricanes', 'flightDangers',
] as const;

// prettier-ignore
export const globalProducts = [
  'gfs', 'ecmwf', 'ecmwfAnalysis', 'radar', 'ecmwfWaves', 'gfsWaves', 'icon', 'capAlerts',
  'avalancheDanger', 'cams', 'efi', 'satellite', 'cmems', 'drought', 'fireDanger', 'activeFires',
  'topoMap',
] as const;

// prettier-ignore
export const localProducts = [
  'nems', 'iconEu', 'iconD2', 'arome', 'aromeAntilles', 'aromeFrance', 'aromeReunion', 'canHrdps',
  'canRdwpsWaves', 'camsEu', 'czeAladin', 'iconEuWaves', 'rrfs-ak', 'rrfs-conus', 'rrfs-hi', 'rrfs-pr',
  'hrrrAlaska', 'hrrrConus', 'bomAccess', 'bomAccessAd', 'bomAccessBn', 'bomAccessDn', 'bomAccessNq',
  'bomAccessPh', 'bomAccessSy', 'bomAccessVt', 'ukv', 'jmaMsm', 'jmaCwmWaves',
] as const;

/**
 * The five `waveProducts` and 'cmems', which is in none of the point product lists. The two lists
 * are written out separately, and nothing keeps them in step.
 */
export const seaProducts = [
  'ecmwfWaves',
  'gfsWaves',
  'iconEuWaves',
  'canRdwpsWaves',
  'cmems',
  'jmaCwmWaves',
] as const;

export const waveProducts = [
  'ecmwfWaves',
  'gfsWaves',
  'iconEuWaves',
  'jmaCwmWaves',
  'canRdwpsWaves',
] as const;

/**
 * Stands in neither `globalProducts` nor `localProducts`, so the joined lists and types below have
 * to name this list as well.
 */
export const pointForecastOnlyGlobalProducts = ['mblue'] as const;
export const DEFAULT_POINT_PRODUCT = 'mblue';
/**
 * 'cams' is in `globalProducts` too and 'camsEu' in `localProducts`, which is one reason why
 * joined lists hold idents twice.
 */
export const airQualityProducts = ['cams', 'camsEu'] as const;

/**
 * Indexing a tuple with `number` gives the union of its members. A new entry in a list thus widens
 * its type, and a record keyed by that type, such as `levelsData`, stops compiling until it has
 * the entry too.
 */
export type LanguageCode = (typeof supportedLanguages)[number];
export type LevelIdent = (typeof levels)[number];
export type OverlayIdent = (typeof overlays)[number];
export type ProductIdent =
  | (typeof pointForecastOnlyGlobalProducts | typeof globalProducts | typeof localProducts)[number]
  | (typeof airQualityProducts | typeof waveProducts)[number];

// prettier-ignore
export const localPointProducts = [
  'iconD2', 'iconEu', 'iconEuWaves', 'arome', 'aromeAntilles', 'aromeFrance', 'aromeReunion', 'canHrdps',
  'canRdwpsWaves', 'camsEu', 'czeAladin', 'rrfs-ak', 'rrfs-conus', 'rrfs-hi', 'rrfs-pr', 'hrrrAlaska',
  'hrrrConus', 'bomAccess', 'bomAccessAd', 'bomAccessBn', 'bomAccessDn', 'bomAccessNq', 'bomAccessPh',
  'bomAccessSy', 'bomAccessVt', 'ukv', 'jmaMsm', 'jmaCwmWaves',
] as const;
export const globalPointProducts = [...pointForecastOnlyGlobalProducts, 'gfs', 'ecmwf', 'icon'] as const;
/**
 * All five are also in `airPointProducts`.
 */
export const fallbackAirProducts = ['gfs', 'ecmwf', 'jmaMsm', 'canHrdps', 'iconEu'] as const;

/** For membership tests: some idents stand in it twice. */
export const products: readonly ProductIdent[] = [
  ...pointForecastOnlyGlobalProducts,
  ...globalProducts,
  ...localProducts,
  ...airQualityProducts,
  ...waveProducts,
];

/**
 * Names the same four lists as `pointProducts`; a list added to one has to be added to the other.
 */
export type PointProductIdent =
  | (typeof waveProducts | typeof globalPointProducts)[number]
  | (typeof localPointProducts | typeof airQualityProducts)[number];

/** Some idents stand in it twice. */
export const pointProducts: readonly PointProductIdent[] = [
  ...waveProducts,
  ...globalPointProducts,
  ...localPointProducts,
  ...airQualityProducts,
];

/**
 * The wide element type lets `includes` take any product ident; with the narrower type of the two
 * lists the compiler would refuse the call below.
 */
const notForAir: readonly ProductIdent[] = [...waveProducts, ...airQualityProducts];
/**
 * The filter also removes the idents that `pointProducts` holds twice, such as 'iconEuWaves' and
 * 'camsEu', so here each ident stands once, with 'mblue' first.
 */
export const airPointProducts = pointProducts.filter((ident) => !notForAir.includes(ident));

export const forecastDaysLength = 7;
export const extendedForecastDaysLength = 15;
export const maxFavPoisDesktop = 7;

export interface PoiLayer {
  /** Key of the translated title. */
  title: string;
  /**
   * Given for 'wind', 'temp' and 'precip', the same three that `poiGroups` puts under 'stations'.
   */
  titleShort?: string;
  /** Character of the icon font. */
  icon: string;
}

/**
 * `satisfies` checks each entry but keeps the exact keys, from which `PoiIdent` is made; an
 * annotation as a record would turn that type into plain `string`. An entry's type has
 * `titleShort` only where it is written, so code that takes any entry should treat it as a
 * `PoiLayer`.
 */
export const pois = {
  favs: { title: 'POI_FAVS', icon: 'k' },
  cities: { title: 'POI_FCST', icon: '&' },
  stations: { title: 'POI_STATIONS', icon: '\ue008' },
  wind: { title: 'POI_WIND', titleShort: 'POI_WIND_SHORT', icon: '|' },
  temp: { title: 'POI_TEMP', titleShort: 'POI_TEMP_SHORT', icon: '\ue005' },
  precip: { title: 'POI_PRECIP', titleShort: 'POI_PRECIP_SHORT', icon: 'H' },
  metars: { title: 'POI_AD', icon: 'Q' },
  cams: { title: 'POI_CAMS', icon: 'l' },
  pgspots: { title: 'POI_PG', icon: '\ue009' },
  kitespots: { title: 'POI_KITE', icon: '\ue002' },
  surfspots: { title: 'POI_SURF', icon: '{' },
  tide: { title: 'POI_TIDE', icon: 'q' },
  firespots: { title: 'ACTIVE_FIRES', icon: '\ue033' },
  airq: { title: 'POI_AIRQ', icon: '\ue02b' },
  radiosonde: { title: 'POI_RADIOSONDE', icon: '\ue907' },
  empty: { title: 'POI_EMPTY', icon: 't' },
} satisfies Record<string, PoiLayer>;

export type PoiIdent = keyof typeof pois;

/**
 * 'stations' is a group here and also a layer of its own in `pois`.
 */
export const poiGroups = { stations: ['wind', 'temp', 'precip'] } as const;

/**
 * 'gh' is not an overlay ident, so an `IsolinesType` can't be passed where an `OverlayIdent` is
 * wanted.
 */
export const isolinesType = ['pressure', 'gh', 'temp', 'deg0'] as const;
export type IsolinesType = (typeof isolinesType)[number];

/**
 * These keys are not in `products` and do not belong to `ProductIdent`.
 */
export const pollenProducts = {
  pollenAlder: { title: 'POLLEN_ALDER', titleShort: 'POLLEN_ALDER_SHORT' },
  pollenBirch: { title: 'POLLEN_BIRCH', titleShort: 'POLLEN_BIRCH_SHORT' },
  pollenGrass: { title: 'POLLEN_GRASS', titleShort: 'POLLEN_GRASS_SHORT' },
  pollenMugwort: { title: 'POLLEN_MUGWORT', titleShort: 'POLLEN_MUGWORT_SHORT' },
  pollenOlive: { title: 'POLLEN_OLIVE', titleShort: 'POLLEN_OLIVE_SHORT' },
  pollenRagweed: { title: 'POLLEN_RAGWEED', titleShort: 'POLLEN_RAGWEED_SHORT' },
} as const;

export const autoOpenArticleImportance = 'whatsNew';
export const detailDefaults = { pointFcstDisplay: 'table' } as const;
