/*
 * Declares what each setting starts with, which values count as valid for it and which flags tell
 * other modules where it belongs. The small predicates come first because the table refers to them
 * while the module is being evaluated. A candidate value arrives as `unknown` and the predicate
 * only answers yes or no, so a conversion made inside it never reaches the caller. The flags do
 * nothing by themselves: the settings sync, for instance, filters the table by `sync` to find its
 * keys. Defaults that depend on the clock or the device are worked out once, at load.
 */
import {
  DEFAULT_POINT_PRODUCT,
  isolinesType,
  levels,
  overlays,
  pointProducts,
  pois,
  products,
  supportedLanguages,
} from '../page/rootScope';
import { isOnEarth } from '../utils/positions';
import type { StoreKey, StoreValues } from './StoreValues';

/**
 * One entry of the table. `def` and the hooks are bound to the key's own type, but `allowed` gets
 * `unknown`, since it has to judge values of any shape. In the table below each key with `sync` or
 * `nativeSync` has `save` as well; keep that for new ones, because the account merge compares the
 * account's value with the one in `storage` under `settings_<key>`.
 */
export interface DataSpecification<Value = unknown> {
  /** Given while the key has no value; need not be valid itself. */
  def: Value;
  /** The valid values, or a test that is called on the key's own entry. */
  allowed: readonly unknown[] | ((this: DataSpecification<Value>, value: unknown) => boolean);
  /** Survives a restart. */
  save?: boolean;
  /** Belongs to the settings that travel with the account. */
  sync?: boolean;
  /** Mirrored to the host's storage. */
  nativeSync?: boolean;
  /** Handed to the watch by the host's storage. */
  watchSync?: boolean;
  /** Only the owning module writes it. */
  readOnly?: boolean;
  /** Whether a new value equals the current one, where identity is not enough. */
  compare?: (value: Value, current: Value) => boolean;
  /** Turns a value into the one to store. */
  syncSet?: (value: Value) => Value;
  /**
   * Does the work of a change, then yields the value to store. After each wait it asks `isLatest` and leaves
   * everything as it is when the user has meanwhile asked for something else.
   */
  asyncSet?: (value: Value, isLatest: () => boolean) => Promise<Value>;
  /** When a synchronised key was last changed in this run, in ms. */
  update?: number;
}

/**
 * Ties the table to `StoreKey`: a key without an entry, or a default of the wrong type, fails to
 * compile. Whether `allowed` fits the type is not checked that way, so the two have to be kept in
 * step by hand.
 */
export type DataSpecifications = { [Key in StoreKey]: DataSpecification<StoreValues[Key]> };

/**
 * Declares no `this`, so one such function can serve as `allowed` for many keys of different
 * types.
 */
type Test = (value: unknown) => boolean;

/**
 * Read once, so that the time defaults of the map, radar and satellite keys are the same moment
 * and stay there however long the run lasts. The time zone default comes from it too, in minutes
 * and with the sign of `getTimezoneOffset`: two hours ahead of UTC gives -120.
 */
const startedAt = Date.now();

/**
 * One array shared by all on/off keys, so changing it in place would change them all. It has no
 * null: `analyticsConsentRequired` starts with null but can't be set back to it as a valid value.
 */
const booleans = [true, false];
/**
 * Compares without conversion, so '1' does not match 1. The list is looked at on each call, not
 * copied: an entry added later to a shared list such as `overlays` counts at once, whereas lists
 * built in the table by spreading or by `Object.keys` stay as they were at load.
 */
const oneOf =
  (values: readonly unknown[]): Test =>
  (value) =>
    values.includes(value);
/**
 * One unknown item refuses the whole list: ['surface', 'ground'] fails although 'surface' is a
 * level. An empty list passes, and so do duplicates.
 */
const listOf =
  (values: readonly unknown[]): Test =>
  (value) =>
    Array.isArray(value) && value.every((item) => values.includes(item));

/**
 * Takes whatever `Number` can convert, not just numbers: '12' passes, and so do null and '', which
 * both become 0. Undefined and 'x' become NaN and are refused. Code that reads such a key may
 * therefore meet text or null.
 */
const isNumberLike: Test = (value) => !Number.isNaN(Number(value));
/**
 * Refuses null, although `userToken` and `authHash` have it as their default: a default need not
 * pass. The empty string does pass.
 */
const isText: Test = (value) => typeof value === 'string';
const isTextOrNull: Test = (value) => value === null || isText(value);
/**
 * Looks at no item, so whoever reads the list has to cope with what is in it.
 */
const isList: Test = (value) => Array.isArray(value);
/**
 * Checks the type of the items but not whether they are known. A favourite such as
 * 'layerOfNextYear' is thus kept rather than making the whole list invalid; use `listOf` where
 * unknown names must be refused.
 */
const isTextList: Test = (value) => Array.isArray(value) && value.every(isText);
/**
 * Covers null without naming it, because `typeof null` is 'object'. Arrays pass for the same
 * reason; undefined does not.
 */
const isObjectOrNull: Test = (value) => typeof value === 'object';

/**
 * The null test is needed as `typeof null` is 'object', and reading a field of null would throw.
 * Arrays pass, so a caller that can't use them must refuse them itself.
 */
const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

/**
 * `isRecord` goes first so that `isOnEarth` is handed nothing but objects. The result type lets
 * callers read further fields, as `isMapPosition` does.
 */
const isPosition = (value: unknown): value is Record<string, unknown> => isRecord(value) && isOnEarth(value);

/**
 * The loose comparison is meant: it lets undefined through along with null.
 */
const isPositionOrNothing: Test = (value) => value == null || isPosition(value);

/**
 * `Number.isInteger` converts nothing, so a zoom of 4.5 and one of '4' are both refused. Null is
 * refused as well, unlike for the other position keys.
 */
const isMapPosition: Test = (value) =>
  isPosition(value) && Number.isInteger(value.zoom) && (value.source === 'maps' || value.source === 'globe');

/**
 * Numbers are not taken for text: { id: 1, name: 'a' } fails, { id: '1', name: 'a' } passes.
 * `logoUrl` may be absent or null, but if there it must be text. Further fields don't matter.
 */
const isOrganizationOrNull: Test = (value) =>
  value === null ||
  (isRecord(value) &&
    !Array.isArray(value) &&
    isText(value.id) &&
    isText(value.name) &&
    (value.logoUrl == null || isText(value.logoUrl)));

/**
 * All five factors have to be there, so a partial look is refused rather than filled up from the
 * default; additional fields are ignored.
 */
const isParticleLook: Test = (value) =>
  isRecord(value) &&
  ['multiplier', 'velocity', 'width', 'blending', 'opacity'].every((field) => {
    const factor = value[field];
    // The type test must stay: null and '1' would both pass the comparisons by conversion. NaN is
    // a number by type but fails `>= 0`. Both ends count, so 0 and 2 pass and 2.5 does not.
    return typeof factor === 'number' && factor >= 0 && factor <= 2;
  });

/** The order of a list of choices is no change. */
const isSameSet = (value: readonly unknown[], current: readonly unknown[]): boolean =>
  [...value].map(String).sort().join() === [...current].map(String).sort().join();

/**
 * Undefined where the host has no `matchMedia`, which leaves the particles on. Read once at load,
 * so a later change of the system's preference has no effect in this run; and as it feeds only a
 * default, a value the user has set wins.
 */
const prefersStillness = globalThis.matchMedia?.('(prefers-reduced-motion: reduce)').matches;

/**
 * Every key of the settings store: its default, which values it takes and where it is kept. One shared table:
 * modules add keys and hooks to it through the store.
 */
export const dataSpecifications: DataSpecifications = {
  isolinesOn: { def: false, allowed: booleans, save: true },
  animation: { def: false, allowed: booleans },
  camsPreviews: { def: true, allowed: booleans, save: true },
  graticule: { def: false, allowed: booleans, save: true },
  latlon: { def: false, allowed: booleans, save: true },
  showPickerElevation: { def: false, allowed: booleans, save: true },
  pickerDragging: { def: false, allowed: booleans },
  englishLabels: { def: false, allowed: booleans, save: true, sync: true },
  numDirection: { def: false, allowed: booleans, save: true, sync: true },
  marketingConsent: { def: false, allowed: booleans, save: true, sync: true },
  showWeather: { def: true, allowed: booleans, save: true },
  stormSettingsLightning: { def: true, allowed: booleans, save: true },
  startUpLastOverlay: { def: false, allowed: booleans, save: true, nativeSync: true },
  metarsRAW: { def: false, allowed: booleans, save: true, sync: true },
  seenRadarInfo: { def: false, allowed: booleans, save: true },
  liveAlertsWarningDismissed: { def: false, allowed: booleans, save: true },
  detailDefault1h: { def: false, allowed: booleans, save: true, sync: true },
  detailDefaultExtended: { def: false, allowed: booleans, save: true, sync: true },
  detailDefaultEnabled: { def: false, allowed: booleans, save: true, sync: true },
  detailRememberLast: { def: false, allowed: booleans, save: true, sync: true },
  detailSyncTimeWithMap2: { def: true, allowed: booleans, save: true, sync: true },
  detailDebugMode: { def: false, allowed: booleans, save: true },
  webcamsDaylight: { def: false, allowed: booleans },
  blitzOn: { def: true, allowed: booleans, save: true },
  blitzSoundOn: { def: true, allowed: booleans, save: true },
  showThickBorders: { def: false, allowed: booleans },
  radSatFlowOn: { def: true, allowed: booleans, save: true },
  radarRenderPType: { def: true, allowed: booleans, save: true },
  archiveOn: { def: false, allowed: booleans },
  visibility: { def: true, allowed: booleans },
  displayLocation: { def: true, allowed: booleans, save: true },
  vibrate: { def: true, allowed: booleans, save: true },
  zuluMode: { def: false, allowed: booleans, save: true },
  showDailyNotifications: { def: false, allowed: booleans, save: true, nativeSync: true },
  appReviewDialogLeaveForLater: { def: false, allowed: booleans, save: true },
  skipAppReviewNecessaryConditions: { def: false, allowed: booleans, save: true },
  connection: { def: true, allowed: booleans },
  changeDetailOnMapDrag: { def: false, allowed: booleans, save: true },
  displayHeliports: { def: false, allowed: booleans, save: true },
  displayAirspaces: { def: true, allowed: booleans, save: true },
  displayAdStations: { def: true, allowed: booleans, save: true },
  displayWMOStations: { def: true, allowed: booleans, save: true },
  displayMadisPWStations: { def: true, allowed: booleans, save: true },
  displayShipStations: { def: true, allowed: booleans, save: true },
  analyticsConsentRequired: { def: null, allowed: booleans, save: true },
  consentStep1Rejected: { def: false, allowed: booleans, save: true },
  soundingIsSkewTlogP: { def: false, allowed: booleans, save: true },
  rhMenuArrangeMode: { def: false, allowed: booleans },
  onboardingFinished: { def: false, allowed: booleans, save: true, sync: true },
  locationPermissionsGranted: { def: false, allowed: booleans, save: true },
  doNotShowLocationPermissionsPopup: { def: false, allowed: booleans, save: true },
  pTypeMultiSampled: { def: false, allowed: booleans },
  pushNotificationsReady: { def: false, allowed: booleans },
  suspendSoundAndHaptic: { def: false, allowed: booleans },
  advancedDebugConsole: { def: false, allowed: booleans, save: true },
  satelliteRadarEnabled: { def: false, allowed: booleans, save: true },
  perfOverlayEnabled: { def: false, allowed: booleans, save: true },
  airportDebugMode: { def: false, allowed: booleans, save: true },
  showMyPosition: { def: false, allowed: booleans },
  searchInputLoading: { def: false, allowed: booleans },
  tileLayerLoaderPresent: { def: false, allowed: booleans },

  preferredProduct: { def: 'mblue', allowed: ['mblue', 'ecmwf', 'gfs', 'icon', 'iconEu'], readOnly: true },
  animationSpeed: { def: 'normal', allowed: ['normal', 'fast', 'very-fast'], save: true },
  particlesAnim: { def: prefersStillness ? 'off' : 'on', allowed: ['on', 'off', 'intensive'], save: true },
  hourFormat: { def: '24h', allowed: ['12h', '24h'], save: true, sync: true, nativeSync: true },
  defaultUnits: { def: 'unset', allowed: ['unset', 'imperial', 'metric'], save: true },
  map: { def: 'vavudi', allowed: ['vavudi', 'sat', 'winter'] },
  mapLibrary: { def: 'tessera', allowed: ['tessera', 'globe'] },
  startUp: { def: 'gps', allowed: ['ip', 'gps', 'location', 'last'], save: true, nativeSync: true },
  detailDefaultDisplay: {
    def: 'table',
    allowed: ['table', 'meteogram', 'airgram', 'waves', 'wind', 'airq'],
    save: true,
    sync: true,
  },
  capDisplay: { def: 'all', allowed: ['all', 'today', 'tomm', 'later'] },
  blitzRenderMode: { def: 'normal', allowed: ['normal', 'satellite'] },
  stationsSort: { def: 'profi', allowed: ['profi', 'distance'], save: true },
  mobileMenuFilter: {
    def: 'all',
    allowed: ['all', 'wind', 'rain', 'sea', 'airQ', 'drought', 'temp', 'warnings', 'clouds', 'search'],
  },
  pickerMobileTimeout: { def: '6', allowed: ['3', '6', '9', '12', 'always'], save: true, sync: true },
  rplannerDir: { def: 'north', allowed: ['horizontal', 'vertical', 'north'], save: true },
  pinMenuActiveTab: { def: 'layers', allowed: ['models', 'layers'], save: true },
  radarPlusSegmentRange: { def: 'short', allowed: ['short', 'medium', 'long'] },
  radarPlusAnimationRange: { def: null, allowed: ['short', 'medium', 'long', null] },
  satelliteMode: { def: 'BLUE', allowed: ['BLUE', 'VISIR', 'IRBT'], save: true },

  overlay: { def: 'wind', allowed: oneOf(overlays) },
  level: { def: 'surface', allowed: oneOf(levels) },
  acRange: { def: 12, allowed: isNumberLike },
  levelsRange: { def: '850h-300h', allowed: isText },
  timestamp: { def: startedAt, allowed: isNumberLike },
  isolinesType: { def: 'pressure', allowed: oneOf(isolinesType), save: true },
  startUpLastProduct: { def: null, allowed: oneOf([...products, null]), save: true, nativeSync: true },
  product: { def: 'ecmwf', allowed: oneOf(products) },
  availProducts: { def: ['ecmwf'], allowed: isTextList, readOnly: true, compare: isSameSet },
  visibleProducts: { def: ['ecmwf'], allowed: isTextList, compare: isSameSet },
  calendar: { def: null, allowed: isObjectOrNull, readOnly: true },
  availLevels: { def: [...levels], allowed: listOf(levels), readOnly: true },
  lang: { def: 'auto', allowed: oneOf(['auto', ...supportedLanguages]), save: true, sync: true },
  country: { def: 'xx', allowed: (value) => /[a-z][a-z0-9]/.test(String(value)), save: true },
  usedLang: { def: 'en', allowed: oneOf(supportedLanguages), save: true, sync: true },
  lastTimezoneOffset: {
    def: new Date(startedAt).getTimezoneOffset(),
    allowed: isNumberLike,
    save: true,
    sync: true,
  },
  particles: {
    def: { multiplier: 1, velocity: 1, width: 1, blending: 1, opacity: 1 },
    allowed: isParticleLook,
    save: true,
  },
  startUpLastPosition: {
    def: { lat: 50, lon: 14, zoom: 4, source: 'maps' },
    allowed: isMapPosition,
    save: true,
    nativeSync: true,
  },
  homeLocation: { def: null, allowed: isPositionOrNothing, save: true, sync: true, nativeSync: true },
  startUpOverlay: { def: 'wind', allowed: oneOf(overlays), save: true, nativeSync: true },
  startUpZoom: {
    def: null,
    // Null needs its own test, since `Number(null)` is 0 and would fall below 3. Fractions and
    // numeric text within the range pass; undefined becomes NaN and fails both comparisons.
    allowed: (value) => value === null || (Number(value) >= 3 && Number(value) <= 11),
    save: true,
    nativeSync: true,
  },
  ipLocation: { def: null, allowed: isPositionOrNothing, save: true, nativeSync: true },
  gpsLocation: { def: null, allowed: isPositionOrNothing, save: true, nativeSync: true },
  startupReverseName: { def: null, allowed: isObjectOrNull, save: true },
  email: {
    def: '',
    // The text test keeps out ['a@b'], which `String` would turn into a matching 'a@b'. The
    // pattern only asks for an @ between two non-blank characters, so it is no proof of a valid
    // address. The default '' fails it.
    allowed: (value) => isText(value) && /\S@\S/.test(String(value)),
    save: true,
    sync: true,
  },
  unverifiedEmailBannerDismissedTs: { def: null, allowed: isNumberLike, save: true },
  sessionCounter: { def: 0, allowed: isNumberLike, save: true },
  firstUserSession: { def: 0, allowed: isNumberLike, save: true },
  detailLocation: { def: null, allowed: isPositionOrNothing },
  detailDefaultProduct: { def: null, allowed: oneOf([...pointProducts, null]), save: true, sync: true },
  radarTimestamp: { def: startedAt, allowed: isNumberLike },
  radarCalendar: { def: null, allowed: isObjectOrNull },
  satelliteTimestamp: { def: startedAt, allowed: isNumberLike },
  satelliteCalendar: { def: null, allowed: isObjectOrNull },
  satelliteLastOutageMessageTs: { def: null, allowed: isNumberLike, save: true },
  radsatTimestamp: { def: startedAt, allowed: isNumberLike },
  lastRenderedTimestamp: { def: null, allowed: isNumberLike },
  archiveTimestamp: { def: 0, allowed: isNumberLike, save: true },
  archiveRange: { def: 24, allowed: isNumberLike, save: true },
  pois: { def: 'favs', allowed: oneOf(Object.keys(pois)), save: true },
  subPois: { def: {}, allowed: isObjectOrNull, save: true },
  poisTemporary: { def: 'empty', allowed: oneOf(Object.keys(pois)) },
  favPois: {
    def: ['cams', 'cities', 'wind', 'temp', 'metars', 'empty'],
    allowed: isTextList,
    save: true,
    sync: true,
  },
  donations: { def: [], allowed: isTextList, save: true, sync: true, compare: isSameSet },
  stationCompareModel: { def: 'noModel', allowed: isText, save: true },
  notifications: { def: null, allowed: isObjectOrNull, save: true, sync: true },
  badgeNumber: { def: 0, allowed: isNumberLike, save: true },
  lastOpenedDashboardId: { def: null, allowed: isTextOrNull, save: true, sync: true },
  lastActiveOrganization: { def: null, allowed: isOrganizationOrNull, save: true, sync: true },
  user: { def: null, allowed: isObjectOrNull, save: true, nativeSync: true },
  userToken: { def: null, allowed: isText, save: true, nativeSync: true },
  authHash: { def: null, allowed: isText, save: true, nativeSync: true, watchSync: true },
  lastPoiLocation: { def: null, allowed: isPositionOrNothing },
  pickerLocation: { def: null, allowed: isPositionOrNothing },
  mapCoords: { def: null, allowed: isPositionOrNothing },
  unresolvedErrors: { def: [], allowed: isList },
  closedErrors: { def: [], allowed: isTextList, save: true, nativeSync: true },
  appReviewPluginShown: { def: null, allowed: isNumberLike, save: true, nativeSync: true },
  systemAppReviewDialogShown: { def: null, allowed: isNumberLike, save: true, nativeSync: true },
  appReviewLastVersion: { def: null, allowed: isTextOrNull, save: true, nativeSync: true },
  favOverlaysMobile: { def: [], allowed: isTextList, save: true, sync: true },
  favOverlaysDesktop: { def: [], allowed: isTextList, save: true, sync: true },
  favPoisMobile: { def: [], allowed: isTextList, save: true, sync: true },
  stationCompareHiddenProducts: { def: [], allowed: isTextList, save: true, sync: true },
  consent: { def: null, allowed: isObjectOrNull, save: true, sync: true },
  youtubeConsent: { def: null, allowed: isObjectOrNull, save: true, sync: true },
  twitterConsent: { def: null, allowed: isObjectOrNull, save: true, sync: true },
  appLocalStorageCounter: { def: 0, allowed: isNumberLike, save: true },
  userInterests: { def: [], allowed: isTextList, save: true, sync: true },
  locationPermissionsPopupShown: { def: null, allowed: isNumberLike, save: true },
  loginAndFinishAction: { def: null, allowed: isObjectOrNull, save: true },
  favsFilter: { def: [], allowed: isTextList, save: true },
  rplannerMotionSpeed: {
    def: { elevation: 0, car: 22.2222, boat: 6.17333, vfr: 56.5889, ifr: 144.044, airgram: 22.2222 },
    allowed: isObjectOrNull,
    save: true,
  },
  rplannerSpeedEnabled: { def: false, allowed: booleans, save: true },
  ownRoutes: { def: [], allowed: isList, save: true },
  drawnRoute: { def: null, allowed: isObjectOrNull, save: true },
  openedFile: { def: null, allowed: isObjectOrNull, save: true },
  rplannerIFRLevel: { def: 8534, allowed: isNumberLike, save: true },
  rplannerVFRLevel: { def: 1981, allowed: isNumberLike, save: true },
  pluginsDev: { def: null, allowed: isObjectOrNull, save: true },
  tiledPoiLayer: { def: null, allowed: isObjectOrNull },
  searchInputValue: { def: '', allowed: isText },
  soundingProduct: { def: DEFAULT_POINT_PRODUCT, allowed: oneOf(products), save: true },
  multimodelPinnedModels: { def: [], allowed: listOf(pointProducts), save: true, sync: true },
  multimodelBlockedModels: { def: [], allowed: listOf(pointProducts), save: true, sync: true },
  windTrajectoriesLevels: {
    def: ['surface', '975h', '950h', '900h', '850h'],
    allowed: listOf(levels),
    save: true,
  },
  windTrajectoriesDuration: {
    def: 6,
    // Zero is excluded and 24 included. Null converts to 0 and is refused, while '6' passes and
    // remains text.
    allowed: (value) => Number(value) > 0 && Number(value) <= 24,
    save: true,
  },
  promoControls: {
    def: {
      globeRotationSpeed: 0,
      showLabels: true,
      showCityLabels: true,
      showCapitalCityLabels: true,
      showBigCityLabels: true,
      showTownLabels: true,
      showVillageLabels: true,
      showCountryLabels: true,
      showGeographyLabels: true,
      showMarkers: true,
      showHtLabels: true,
      showStars: true,
      hideGui: false,
    },
    allowed: isObjectOrNull,
  },
};
