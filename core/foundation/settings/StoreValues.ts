import type { TextKey } from '../../../lang/textKeys';
import type {
  IsolinesType,
  LanguageCode,
  LevelIdent,
  OverlayIdent,
  PoiIdent,
  PointProductIdent,
  ProductIdent,
} from '../page/rootScope';

export interface LatLon {
  lat: number;
  lon: number;
}

export interface MapPosition extends LatLon {
  /** Zoom of the map facade, a whole number. */
  zoom: number;
  source: 'maps' | 'globe';
}

export interface LocationRecord extends LatLon {
  source: 'api' | 'gps' | 'fallback' | 'last';
  /** When it was found, in ms. */
  ts: number;
  name: string;
}

/** Place of the point forecast; its screen adds what it needs. */
export interface DetailLocation extends LatLon {
  [field: string]: unknown;
}

/** What the core reads of the current product's forecast calendar. */
export interface StoredCalendar {
  productIdent: string;
  calendarHours: number;
  midnight: Date;
  /** Instants in ms. */
  start: number;
  endOfCal: number;
  end: number;
  timestamps: number[];
  paths: string[];
  refTimeTs: number;
  days: {
    display: TextKey;
    displayShort: TextKey;
    displayLong: TextKey;
    day: number;
    middayTs: number;
    start: number;
    end: number;
    hasForecast: boolean;
  }[];
  boundTs: (ts: number) => number;
  getStep: (ts: number) => number;
  ts2path: (ts: number) => string;
}

/** Brightness temperatures in kelvin at the pixel values 0 and 255 of the satellite images shown. */
export interface SatelliteTemperatures {
  tMax?: number;
  tMin?: number;
}

/** Factors from 0 to 2. */
export interface ParticleLook {
  multiplier: number;
  velocity: number;
  width: number;
  blending: number;
  opacity: number;
}

export interface StoredPlaceName extends LatLon {
  name: string;
  lang: string;
  [field: string]: unknown;
}

export interface UserInfoRecord {
  id: number;
  username: string;
  email: string;
  /** The address that the user confirmed; verified while it equals `email`. */
  verifiedEmail?: string;
  avatar?: string;
  joindate?: unknown;
  logindate?: unknown;
  requiresCookieConsent?: boolean;
  [field: string]: unknown;
}

export interface StoredOrganization {
  id: string;
  name: string;
  logoUrl?: string | null;
}

export interface HoursOfDay {
  from: number;
  to: number;
}

export interface NotificationPreferencesRecord {
  sendToMobile?: boolean;
  sendToEmail?: boolean;
  preferredNotificationTime?: HoursOfDay[];
  /** At most one notification in this many days. */
  frequencyDays?: number;
  usedTimezoneName?: string;
  [field: string]: unknown;
}

export interface ConsentRecord {
  version: string;
  timestamp: number;
  analytics: boolean;
  /** False while the user has not answered the question. */
  explicit: boolean;
}

/** A problem of the device that the user can mend in the system settings. */
export interface ShowableError {
  errorId: string;
  category: string;
}

/** What to do once the user has signed in. */
export interface LoginAndFinishAction {
  updated: number;
  action: string;
  params?: unknown;
  /** What waited already as this was asked for. */
  former?: LoginAndFinishAction | null;
}

export interface PluginsDev {
  url: string;
  /** The developer terms were accepted. */
  consent: boolean;
}

export interface TiledPoiLayer {
  ident: PoiIdent;
  /** Yields the point of interest under a place of the map container; true when it is the one found before. */
  emulateOnMouseOver: (x: number, y: number, position: LatLon) => unknown;
}

export interface PromoControls {
  globeRotationSpeed: number;
  showLabels: boolean;
  showCityLabels: boolean;
  showCapitalCityLabels: boolean;
  showBigCityLabels: boolean;
  showTownLabels: boolean;
  showVillageLabels: boolean;
  showCountryLabels: boolean;
  showGeographyLabels: boolean;
  showMarkers: boolean;
  showHtLabels: boolean;
  showStars: boolean;
  hideGui: boolean;
}

/** A route of the planner, or a path of the measuring tool. */
interface OwnRoute {
  /** Tells it from others in both tools and in all tabs. */
  key: string;
  /** With four decimals. */
  coords: string;
  from: 'drawn' | 'favourite' | 'link' | 'search' | 'file';
  /** The user has moved its points since it came from there. */
  isChanged?: boolean;
  /** In which the planner has it. A path that was only measured has none. */
  view?: string;
  /** The measuring tool has it, too. */
  isMeasured?: boolean;
  /** The user has closed the tool that showed it. */
  isPutAway?: boolean;
  /** Of the text of the file that it came from, by which that file is known. */
  fileLength?: number;
  /** The user's favourite that it is. */
  favouriteId?: string;
  userId?: number;
}

/** The type of every settings key's value, in the order of `dataSpecifications`. */
export interface StoreValues {
  isolinesOn: boolean;
  animation: boolean;
  camsPreviews: boolean;
  graticule: boolean;
  latlon: boolean;
  showPickerElevation: boolean;
  pickerDragging: boolean;
  englishLabels: boolean;
  numDirection: boolean;
  marketingConsent: boolean;
  showWeather: boolean;
  stormSettingsLightning: boolean;
  startUpLastOverlay: boolean;
  metarsRAW: boolean;
  seenRadarInfo: boolean;
  liveAlertsWarningDismissed: boolean;
  detailDefault1h: boolean;
  detailDefaultExtended: boolean;
  detailDefaultEnabled: boolean;
  detailRememberLast: boolean;
  detailSyncTimeWithMap2: boolean;
  detailDebugMode: boolean;
  webcamsDaylight: boolean;
  blitzOn: boolean;
  blitzSoundOn: boolean;
  showThickBorders: boolean;
  radSatFlowOn: boolean;
  radarRenderPType: boolean;
  archiveOn: boolean;
  visibility: boolean;
  displayLocation: boolean;
  vibrate: boolean;
  zuluMode: boolean;
  showDailyNotifications: boolean;
  appReviewDialogLeaveForLater: boolean;
  skipAppReviewNecessaryConditions: boolean;
  connection: boolean;
  changeDetailOnMapDrag: boolean;
  displayHeliports: boolean;
  displayAirspaces: boolean;
  displayAdStations: boolean;
  displayWMOStations: boolean;
  displayMadisPWStations: boolean;
  displayShipStations: boolean;
  analyticsConsentRequired: boolean | null;
  consentStep1Rejected: boolean;
  soundingIsSkewTlogP: boolean;
  rhMenuArrangeMode: boolean;
  onboardingFinished: boolean;
  locationPermissionsGranted: boolean;
  doNotShowLocationPermissionsPopup: boolean;
  pTypeMultiSampled: boolean;
  pushNotificationsReady: boolean;
  suspendSoundAndHaptic: boolean;
  advancedDebugConsole: boolean;
  satelliteRadarEnabled: boolean;
  perfOverlayEnabled: boolean;
  airportDebugMode: boolean;
  showMyPosition: boolean;
  searchInputLoading: boolean;
  tileLayerLoaderPresent: boolean;

  preferredProduct: 'mblue' | 'ecmwf' | 'gfs' | 'icon' | 'iconEu';
  animationSpeed: 'normal' | 'fast' | 'very-fast';
  particlesAnim: 'on' | 'off' | 'intensive';
  hourFormat: '12h' | '24h';
  defaultUnits: 'unset' | 'imperial' | 'metric';
  map: 'vavudi' | 'sat' | 'winter';
  mapLibrary: 'tessera' | 'globe';
  startUp: 'ip' | 'gps' | 'location' | 'last';
  detailDefaultDisplay: 'table' | 'meteogram' | 'airgram' | 'waves' | 'wind' | 'airq';
  capDisplay: 'all' | 'today' | 'tomm' | 'later';
  blitzRenderMode: 'normal' | 'satellite';
  stationsSort: 'profi' | 'distance';
  mobileMenuFilter:
    'all' | 'wind' | 'rain' | 'sea' | 'airQ' | 'drought' | 'temp' | 'warnings' | 'clouds' | 'search';
  pickerMobileTimeout: '3' | '6' | '9' | '12' | 'always';
  rplannerDir: 'horizontal' | 'vertical' | 'north';
  pinMenuActiveTab: 'models' | 'layers';
  radarPlusSegmentRange: 'short' | 'medium' | 'long';
  radarPlusAnimationRange: 'short' | 'medium' | 'long' | null;
  satelliteMode: 'BLUE' | 'VISIR' | 'IRBT';

  overlay: OverlayIdent;
  level: LevelIdent;
  acRange: number;
  levelsRange: string;
  timestamp: number;
  isolinesType: IsolinesType;
  startUpLastProduct: ProductIdent | null;
  product: ProductIdent;
  availProducts: ProductIdent[];
  visibleProducts: ProductIdent[];
  calendar: StoredCalendar | null;
  availLevels: LevelIdent[];
  lang: 'auto' | LanguageCode;
  country: string;
  usedLang: LanguageCode;
  lastTimezoneOffset: number;
  particles: ParticleLook;
  startUpLastPosition: MapPosition;
  /** With the id and title of the favourite that it was taken from. */
  homeLocation: (LatLon & { id?: string; title?: string }) | null;
  startUpOverlay: OverlayIdent;
  startUpZoom: number | null;
  ipLocation: LocationRecord | null;
  gpsLocation: LocationRecord | null;
  startupReverseName: StoredPlaceName | null;
  email: string;
  unverifiedEmailBannerDismissedTs: number | null;
  sessionCounter: number;
  firstUserSession: number;
  detailLocation: DetailLocation | null;
  detailDefaultProduct: PointProductIdent | null;
  radarTimestamp: number;
  radarCalendar: object | null;
  satelliteTimestamp: number;
  satelliteCalendar: SatelliteTemperatures | null;
  satelliteLastOutageMessageTs: number | null;
  radsatTimestamp: number;
  lastRenderedTimestamp: number | null;
  archiveTimestamp: number;
  archiveRange: number;
  pois: PoiIdent;
  subPois: Record<string, PoiIdent>;
  poisTemporary: PoiIdent;
  favPois: string[];
  donations: string[];
  stationCompareModel: string;
  notifications: NotificationPreferencesRecord | null;
  badgeNumber: number;
  lastOpenedDashboardId: string | null;
  lastActiveOrganization: StoredOrganization | null;
  user: UserInfoRecord | null;
  userToken: string | null;
  authHash: string | null;
  lastPoiLocation: LatLon | null;
  pickerLocation: LatLon | null;
  mapCoords: MapPosition | null;
  unresolvedErrors: ShowableError[];
  closedErrors: string[];
  appReviewPluginShown: number | null;
  systemAppReviewDialogShown: number | null;
  appReviewLastVersion: string | null;
  favOverlaysMobile: string[];
  favOverlaysDesktop: string[];
  favPoisMobile: string[];
  stationCompareHiddenProducts: string[];
  consent: ConsentRecord | null;
  youtubeConsent: object | null;
  twitterConsent: object | null;
  appLocalStorageCounter: number;
  userInterests: string[];
  locationPermissionsPopupShown: number | null;
  loginAndFinishAction: LoginAndFinishAction | null;
  favsFilter: string[];
  rplannerMotionSpeed: Record<string, number>;
  /** Whether the time that a trip takes counts. */
  rplannerSpeedEnabled: boolean;
  /** What the user has drawn or opened and not removed, in the planner or the measuring tool; the latest first. */
  ownRoutes: OwnRoute[];
  /** The only one that a former build kept. */
  drawnRoute: {
    coords: string;
    view?: string;
    isFound?: boolean;
    isPutAway?: boolean;
    userId?: number;
  } | null;
  /** The device's own file that the user has opened and not removed, and what they have told of it. */
  openedFile: {
    showSpeed: boolean;
    description: string;
    makePrivate: boolean;
    /** Where the user has saved it. */
    uploadId?: string;
    userId?: number;
    /** Tells it from what another page of the app has opened. */
    openedAt?: number;
  } | null;
  rplannerIFRLevel: number;
  rplannerVFRLevel: number;
  pluginsDev: PluginsDev | null;
  tiledPoiLayer: TiledPoiLayer | null;
  searchInputValue: string;
  soundingProduct: ProductIdent;
  multimodelPinnedModels: PointProductIdent[];
  multimodelBlockedModels: PointProductIdent[];
  windTrajectoriesLevels: LevelIdent[];
  windTrajectoriesDuration: number;
  promoControls: PromoControls;

  /** The chosen unit of each quantity; the catalogue declares the keys. */
  [metric: `metric_${string}`]: string;
}

export type StoreKey = keyof StoreValues;

/** Keys whose change takes time: setting them yields a promise. */
export type AsyncStoreKey = 'overlay' | 'product';
