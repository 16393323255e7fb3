export const version = '51.4.4';

const role = (variable: string, fallback: string) => (process.env[variable] ?? fallback).replace(/\/+$/, '');

/**
 * Addresses of the server roles. Each is an environment variable at build time, relative or absolute;
 * by default every role is the sample back end that is served beside the page.
 */
export const serverSettings = {
  dataNode: role('KOVRA_DATA_NODE', '/sandbox/data-node'),
  account: role('KOVRA_ACCOUNT', '/sandbox/account'),
  weatherImages: role('KOVRA_WEATHER_IMAGES', '/sandbox/weather-images'),
  tiles: role('KOVRA_TILES', '/sandbox/tiles'),
  staticMaps: role('KOVRA_STATIC_MAPS', '/sandbox/static-maps'),
  radar: role('KOVRA_RADAR', '/sandbox/radar'),
  satellite: role('KOVRA_SATELLITE', '/sandbox/satellite'),
  webcams: role('KOVRA_WEBCAMS', '/sandbox/webcams'),
  gallery: role('KOVRA_GALLERY', '/sandbox/gallery'),
  media: role('KOVRA_MEDIA', '/sandbox/media'),
  webSite: role('KOVRA_WEB_SITE', '/sandbox/web-site'),
};

export type ServerRole = keyof typeof serverSettings;

/** The app's own pages in the stores of the two phone systems. */
export const storePages = {
  ios: role('KOVRA_IOS_STORE_PAGE', `${serverSettings.webSite}/app/ios`),
  android: role('KOVRA_ANDROID_STORE_PAGE', `${serverSettings.webSite}/app/android`),
};

/** What the phone apps around the page are known by. */
export const hostSettings = {
  /** The platform's name follows it. */
  appIdPrefix: process.env.KOVRA_APP_ID_PREFIX ?? 'app.kovra.',
  /** The storage that the app shares with its widgets. */
  appGroup: process.env.KOVRA_APP_GROUP ?? 'group.app.kovra',
  /** Links on this host lead into the app from outside. */
  goLinkHost: process.env.KOVRA_GO_LINK_HOST ?? 'go.kovra.example',
};

const optional = (variable: string) => process.env[variable] ?? '';

/** The app's registrations with the providers of other ways to sign in. Without its own, a way is disabled. */
export const signInSettings = {
  appleServiceId: optional('KOVRA_APPLE_SERVICE_ID'),
  googleClientIds: {
    android: optional('KOVRA_GOOGLE_ANDROID_CLIENT_ID'),
    ios: optional('KOVRA_GOOGLE_IOS_CLIENT_ID'),
  },
  facebook: {
    appId: optional('KOVRA_FACEBOOK_APP_ID'),
    clientToken: optional('KOVRA_FACEBOOK_CLIENT_TOKEN'),
  },
  /** Guards the registration outside the phone build. */
  botCheck: {
    script: optional('KOVRA_BOT_CHECK_SCRIPT'),
    globalName: optional('KOVRA_BOT_CHECK_GLOBAL'),
    siteKey: optional('KOVRA_BOT_CHECK_SITE_KEY'),
  },
};

const hasSampleTiles = !process.env.KOVRA_TILES;

/** Who made the base map's data, and the page that tells it in full: it goes with the tile server. */
export const mapCredit = {
  text:
    process.env.KOVRA_MAP_CREDIT ??
    (hasSampleTiles ? 'GSHHG, Natural Earth, GeoNames' : 'OpenStreetMap contributors'),
  page: role(
    'KOVRA_ATTRIBUTION_PAGE',
    hasSampleTiles ? `${serverSettings.tiles}/credits` : 'https://www.openstreetmap.org/copyright',
  ),
};

/** The partner's page that the menu's entry "City heatmaps" opens. */
export const cityClimatePage = role(
  'KOVRA_CITY_CLIMATE_PAGE',
  'https://www.meteoblue.com/products/cityclimate',
);

/** What the storm tracker links to: the scale of its categories, and the terms of its experimental model. */
export const stormPages = {
  scale: role('KOVRA_STORM_SCALE_PAGE', 'https://www.nhc.noaa.gov/aboutsshws.php'),
  modelTerms: role('KOVRA_STORM_MODEL_TERMS_PAGE', `${serverSettings.webSite}/terms/weather-next`),
};

/** The networks whose videos and posts articles may embed, and the hosts whose pictures come in any width. */
export const articleSettings = {
  videoFrames: role('KOVRA_VIDEO_FRAMES', `${serverSettings.media}/video-network/embed`),
  videoStills: role('KOVRA_VIDEO_STILLS', `${serverSettings.media}/video-network`),
  postScript: role('KOVRA_POST_SCRIPT', `${serverSettings.media}/post-network/widgets.js`),
  pictureHosts: role('KOVRA_PICTURE_HOSTS', serverSettings.media).split(','),
};

/** Where owners register their weather stations. */
export const stationNetworkPage = role('KOVRA_STATION_NETWORK_PAGE', `${serverSettings.webSite}/stations`);

/** Where the share sheet's rows lead, and what the app is known by there. */
export const shareSettings = {
  facebook: role('KOVRA_FACEBOOK', 'https://www.facebook.com'),
  facebookAppId: signInSettings.facebook.appId,
  x: role('KOVRA_X', 'https://x.com'),
  xAccount: process.env.KOVRA_X_ACCOUNT ?? 'kovra',
  reddit: role('KOVRA_REDDIT', '//www.reddit.com'),
  embedService: role('KOVRA_EMBED_SERVICE', `${serverSettings.webSite}/embed`),
};

const outdoorMapsPage = role('KOVRA_OUTDOOR_MAPS_PAGE', mapCredit.page);

/** Who makes the outdoor and winter maps, with the pages of their own app. */
export const outdoorMaps = {
  name: process.env.KOVRA_OUTDOOR_MAPS_NAME ?? 'Sample Maps',
  page: outdoorMapsPage,
  ios: role('KOVRA_OUTDOOR_MAPS_IOS_PAGE', outdoorMapsPage),
  android: role('KOVRA_OUTDOOR_MAPS_ANDROID_PAGE', outdoorMapsPage),
};

/** The sites for developers who use the webcams, and for their owners. */
export const webcamSites = {
  developers: role('KOVRA_DEVELOPERS_SITE', `${serverSettings.media}/outside-page/developers`),
  administration: role('KOVRA_WEBCAM_ADMIN_SITE', `${serverSettings.media}/outside-page/owners`),
};

const forum = role('KOVRA_FORUM', `${serverSettings.webSite}/community`);
const standIn = (title: string) => `${serverSettings.media}/outside-page/${title}`;

/** Pages outside the app that the guides, the rating, the gallery and the developers' tools lead to. */
export const outsidePages = {
  forum,
  watchForum: role('KOVRA_WATCH_FORUM_PAGE', `${forum}/category/watches`),
  pluginForum: role('KOVRA_PLUGIN_FORUM_PAGE', `${forum}/category/plugins`),
  deepLinkTestPage: role('KOVRA_DEEP_LINK_TEST_PAGE', `${forum}/topic/links-into-the-app`),
  pluginDocumentation: role('KOVRA_PLUGIN_DOCUMENTATION_PAGE', standIn('plugin-documentation')),
  pluginRepository: role('KOVRA_PLUGIN_REPOSITORY_PAGE', standIn('plugin-repository')),
  deviceStore: role('KOVRA_DEVICE_STORE', standIn('watch-store')),
  iosReview: role('KOVRA_IOS_REVIEW_PAGE', `${storePages.ios}?action=write-review`),
  androidReview: role('KOVRA_ANDROID_REVIEW_PAGE', storePages.android),
};

/** What the apps for watches and bike computers are known by in `deviceStore`. */
export const deviceStoreIds = {
  widget: process.env.KOVRA_STORE_ID_WIDGET ?? 'weather-widget',
  liteWidget: process.env.KOVRA_STORE_ID_LITE_WIDGET ?? 'weather-widget-lite',
  watchFace: process.env.KOVRA_STORE_ID_WATCH_FACE ?? 'watch-face',
  dataField: process.env.KOVRA_STORE_ID_DATA_FIELD ?? 'data-field',
  metar: process.env.KOVRA_STORE_ID_METAR ?? 'metar-widget',
};

/** Who gets the hidden tabs of the debug console, and how. */
export const consoleSettings = {
  staffEmailDomain: process.env.KOVRA_STAFF_EMAIL_DOMAIN ?? 'kovra.example',
  mediaEmailDomains: (process.env.KOVRA_MEDIA_EMAIL_DOMAINS ?? 'news.example').toLowerCase().split(/[\s,]+/),
  consoleUnlockTapCount: Number(process.env.KOVRA_CONSOLE_UNLOCK_TAPS ?? 7),
  nativeToolsTapThreshold: Number(process.env.KOVRA_NATIVE_TOOLS_TAPS ?? 5),
  /** Whom testers ask when a notification does not arrive. */
  notificationContact: process.env.KOVRA_NOTIFICATION_CONTACT ?? 'the back-end team',
};

/** Public key (SPKI, base 64) of whoever may patch the app at its start; without one no patch is asked for. */
export const patchKey = process.env.KOVRA_PATCH_KEY ?? '';

/** So many taps on the picture of the live alerts reveal their section for testers. */
export const liveAlertsTestTaps = Number(process.env.KOVRA_LIVE_ALERTS_TEST_TAPS ?? 10);
