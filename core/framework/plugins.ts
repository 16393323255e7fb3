/*
 * Pairs every plugin ident with a class and its options, and builds one instance from each pair
 * while the module loads. The fragments at the top hold options that several rows share; a row
 * spreads one in and then adds or replaces keys. The device flags are read once, in that same
 * pass, so a row's pane, place and looks stay as they were at loading. PluginTable checks the
 * rows, BuiltIn reads from them which class belongs to which ident, and the last step turns them
 * into `plugins`. The order of the rows carries over into that object, where code that walks
 * through it meets the plugins in the same order.
 */
import type { PluginIdent, PluginName } from '../foundation/events/pluginNames';
import { isDesktop, isMobile, isMobileOrTablet } from '../foundation/page/rootScope';
import { bottomControlsAttachPoint, BottomControlsPlugin } from './plugin-classes/BottomControlsPlugin';
import { ComponentPanePlugin } from './plugin-classes/ComponentPanePlugin';
import { ComponentPlugin } from './plugin-classes/ComponentPlugin';
import { Plugin, type Pane } from './plugin-classes/Plugin';
import * as prefetch from './pluginPrefetch';
import * as routes from './address/pluginRoutes';
import { PopupPlugin } from './plugin-classes/PopupPlugin';
import { StartupElementPlugin } from './plugin-classes/StartupElementPlugin';
import { TagPlugin } from './plugin-classes/TagPlugin';

/**
 * Gives a CSS selector for the element whose data-plugin attribute has this value:
 * attach('search') becomes [data-plugin="search"]. The value names a place in the page and need
 * not be an ident; 'above-rhbottom' and 'bottom-pane' have no row in the table. The name goes in
 * unescaped, so it must not contain a double quote.
 */
const attach = (name: string) => `[data-plugin="${name}"]`;

/**
 * Undefined on desktop, so that `??` can name another place there: `embedded` falls back to
 * 'above-rhbottom' and 'map-selector' to 'below-rhbottom'. The rows 'hurricanes' and 'upload' use
 * it without a fallback and so give no attach point of their own on desktop. An empty string in
 * place of undefined would get past `??` and switch those fallbacks off.
 */
const belowControls = isMobileOrTablet ? attach('bottom-below-controls-mobile') : undefined;
/**
 * For the two warning layers, 'cap-alerts' and 'avalanche-danger'. On other devices the key
 * singleclickPriority is still in their options, with the value undefined, so a check for the
 * value works there while a check with `in` would find the key.
 */
const lowClicksOnDesktop = isDesktop ? 'low' : undefined;
/**
 * For 'detail' and 'rplanner', which ask for high priority on desktop alone. The rows 'sounding'
 * and 'distance-desktop' write 'high' directly and so have it on every device; putting this
 * constant there would take the priority from them on phones and tablets.
 */
const highClicksOnDesktop = isDesktop ? 'high' : undefined;

/** The panel at the bottom with the details of one place. */
const bottomPane = {
  pane: 'bottom' as const,
  attachPoint: isMobileOrTablet ? undefined : attach('bottom-pane'),
  className: isMobileOrTablet ? 'plugin-mobile-bottom-red' : 'plugin-desktop-bottom',
  disableMobilePicker: true,
  keyboard: true,
};

/** A chart of the air above a place. */
const soundingPane = {
  pane: (isMobile ? 'bottom' : 'rhpane') as Pane,
  className: isMobile ? 'plugin-mobile-bottom-red' : 'plugin-rhpane top-border',
  disableMobilePicker: true,
};

/**
 * Shared by 'sun-moon' and 'wind-trajectories', which have the same pane, so that opening one
 * through the controller closes the other. On phones and tablets they sit below the controls with
 * the look of a small sheet; on desktop they go above 'rhbottom' with no class name from here. The
 * second row passes this very object rather than a copy, which does no harm as long as the options
 * are spread into a new object when the plugin is built.
 */
const embedded = {
  pane: 'embedded' as const,
  attachPoint: belowControls ?? attach('above-rhbottom'),
  className: isMobileOrTablet ? 'plugin-mobile-bottom-small dark-content' : undefined,
  closesOnEscape: true,
};

/**
 * The look of a dark sheet that slides up on phones. `guidePane` takes both keys, while
 * 'multimodel' borrows the class name alone and sets its own slider, so a key added here reaches
 * the guides but not that comparison.
 */
const darkSheet = { className: 'plugin-mobile-bottom-slide top-border dark-content', addMobileSlider: true };
/**
 * For 'watch-faces', 'widgets' and the two Garmin guides. The class name has to come after the
 * spread, or the sheet's would win on every device. It asks for isMobile, not isMobileOrTablet, so
 * a tablet gets the side pane's look as a desktop does. The slider option comes from `darkSheet`
 * and stays true on all devices, since nothing here replaces it.
 */
const guidePane = {
  ...darkSheet,
  pane: 'rhpane' as const,
  className: isMobile ? darkSheet.className : 'plugin-rhpane top-border dark-content',
  keyboard: true,
};
/**
 * Puts 'search' and 'search-my-location' into the same element. Both rows also name the pane
 * 'top', and so the controller closes one when the other opens, which keeps them from lying on
 * each other. The pane is written in the rows because there the table's type keeps 'top' as a
 * literal; in this constant it would widen to string and no longer fit Pane unless marked `as
 * const`, as the other fragments do.
 */
const searchResults = { attachPoint: attach('search'), className: 'bg-gray-dark dark-content' };

/**
 * Every screen of the app. The order counts: the first route that fits the page's address wins, and of several
 * plugins in a pane the first one is closed.
 */
const table = {
  'gl-particles': [Plugin, {}],
  isolines: [Plugin, {}],
  accumulations: [BottomControlsPlugin, { langFiles: ['accumulations'], logUsage: false }],
  'levels-range': [BottomControlsPlugin, { logUsage: false }],
  'fire-danger': [BottomControlsPlugin, { logUsage: false }],
  'day-switcher': [BottomControlsPlugin, { logUsage: false }],
  'cap-alerts': [BottomControlsPlugin, { logUsage: false, singleclickPriority: lowClicksOnDesktop }],
  'avalanche-danger': [BottomControlsPlugin, { logUsage: false, singleclickPriority: lowClicksOnDesktop }],
  'radar-plus': [
    ComponentPlugin,
    {
      langFiles: ['radsat'],
      attachPoint: bottomControlsAttachPoint,
      neverClose: true,
      // Deliberately empty: a call to it changes neither the address nor the title. This row has
      // no router, path or title that could be shown, and it sits among the bottom controls beside
      // whatever screen the address belongs to.
      displayURLAndTitle() {},
      beforeLoad: prefetch.prefetchRadar,
    },
  ],
  detail: [
    ComponentPlugin,
    {
      ...bottomPane,
      langFiles: ['detail'],
      router: routes.detailRoute,
      path: '/:lat/:lon/:model?/:display?',
      onRouteMatch: routes.readDetailRoute,
      title: 'WFORECAST',
      beforeLoad: prefetch.preloadForecast,
      singleclickPriority: highClicksOnDesktop,
    },
  ],
  station: [
    ComponentPlugin,
    {
      ...bottomPane,
      langFiles: ['station'],
      router: routes.stationRoute,
      path: '/station/:id/:view?',
      title: 'STATION_TYPE_WEATHER',
      hasSubjects: true,
      addMobileSlider: isMobileOrTablet,
      closeOnSwipeDown: true,
    },
  ],
  'nearest-stations': [
    ComponentPlugin,
    {
      pane: 'nearest',
      attachPoint: attach('nearest-stations'),
      className: 'drop-down-window left boxshadow dark-content',
      keyboard: true,
      isPopup: true,
    },
  ],
  'nearest-webcams': [
    ComponentPlugin,
    {
      pane: 'nearest',
      langFiles: ['webcams'],
      attachPoint: attach('nearest-webcams'),
      className: 'boxshadow dark-content',
      keyboard: true,
      isPopup: true,
    },
  ],
  'nearest-webcams-mobile': [
    ComponentPlugin,
    {
      pane: 'nearest',
      langFiles: ['webcams'],
      className: 'plugin-mobile-bottom-slide top-border auto-height dark-content',
      noHeader: true,
      keyboard: true,
      isPopup: true,
      addMobileSlider: true,
      closeOnSwipeDown: true,
    },
  ],
  'rhpane-top': [ComponentPlugin, { attachPoint: attach('rhpane-top'), neverClose: true, logUsage: false }],
  rhbottom: [
    ComponentPlugin,
    { langFiles: ['menu'], attachPoint: attach('rhbottom'), neverClose: true, logUsage: false },
  ],
  'poi-libs': [TagPlugin, {}],
  sounding: [
    ComponentPanePlugin,
    {
      ...soundingPane,
      langFiles: ['sounding'],
      router: '/sounding/:lat/:lon',
      title: 'SOUNDING',
      addMobileSlider: false,
      singleclickPriority: 'high',
    },
  ],
  radiosonde: [
    ComponentPanePlugin,
    { ...soundingPane, langFiles: ['sounding'], router: '/radiosonde/:id', title: 'RADIOSONDE' },
  ],
  articles: [
    ComponentPanePlugin,
    {
      langFiles: ['articles'],
      router: '/articles/:id?/:anchor?',
      hasSubjects: true,
      title: 'MENU_NEWS',
      noHeader: true,
      closeOnSwipeDown: false,
      disableMobilePicker: true,
      resizable: { min: 440, max: 1000, initialWidth: 500 },
    },
  ],
  settings: [
    ComponentPanePlugin,
    {
      langFiles: ['settings', 'notifications', 'detail'],
      router: '/settings',
      title: 'MENU_SETTINGS',
      useSEOurl: true,
    },
  ],
  favs: [
    ComponentPanePlugin,
    {
      langFiles: ['favs', 'notifications', 'dashboards'],
      router: '/favs',
      title: 'MY_FAVS',
      closeOnSwipeDown: false,
      useSEOurl: true,
    },
  ],
  dashboards: [
    ComponentPanePlugin,
    {
      langFiles: ['dashboards', 'favs', 'alerts', 'lib'],
      router: routes.dashboardsRoute,
      path: '/dashboard/:dashboardId',
      onRouteMatch: routes.readDashboardsRoute,
      getPluginUrl: routes.writeDashboardsUrl,
      title: 'DASHBOARDS',
      resizable: { min: 320, max: 1000, initialWidth: 400 },
      useSEOurl: true,
    },
  ],
  'alerts-edit': [
    ComponentPanePlugin,
    {
      langFiles: ['alerts', 'livealerts', 'notifications', 'onboarding', 'favs', 'dashboards'],
      router: '/alerts-edit/:action/:id?',
      title: 'EDIT_ALERT',
      closeOnSwipeDown: false,
      closesOnSwipeRight: false,
    },
  ],
  alerts: [
    ComponentPanePlugin,
    {
      langFiles: ['notifications', 'alerts', 'favs', 'livealerts'],
      router: /^\/alerts/,
      path: '/alerts',
      title: 'MY_ALERTS',
      closeOnSwipeDown: false,
      useSEOurl: true,
    },
  ],
  colors: [
    ComponentPanePlugin,
    { langFiles: ['colors'], router: '/colors', title: 'S_COLORS', closeOnSwipeDown: false },
  ],
  hurricanes: [
    ComponentPanePlugin,
    {
      pane: isMobileOrTablet ? 'small-bottom-bottom' : 'rhpane',
      langFiles: ['hurricanes'],
      router: '/hurricanes/:id?',
      title: 'HURR_TRACKER',
      attachPoint: belowControls,
      className: isMobileOrTablet ? 'plugin-mobile-bottom-small' : 'plugin-rhpane top-border',
      disableMobilePicker: true,
      useSEOurl: true,
    },
  ],
  debug: [
    ComponentPanePlugin,
    { router: '/debug/:tab?', resizable: { min: 300, max: 800, initialWidth: 400 } },
  ],
  info: [ComponentPanePlugin, { langFiles: ['info', 'products'], router: '/info', title: 'ABOUT_DATA' }],
  'cap-alerts-detail': [ComponentPanePlugin, { router: '/cap-alert/:lat/:lon', title: 'WX_WARNINGS' }],
  'avalanche-danger-detail': [
    ComponentPanePlugin,
    { router: '/avalanche-bulletin/:regionId', title: 'AVAL_BULLETIN' },
  ],
  menu: [
    ComponentPlugin,
    {
      pane: 'rhpane',
      langFiles: ['menu', 'menudesc', 'products'],
      router: /^\/(?:menu|overlays|tools|pois|live)$/,
      path: '/menu',
      title: 'MENU',
      className: 'plugin-rhpane dark-content top-border',
      keyboard: true,
      closesOnSwipeRight: true,
      useSEOurl: true,
      beforeLoad: prefetch.prefetchStormCount,
    },
  ],
  airport: [
    ComponentPanePlugin,
    {
      langFiles: ['webcams', 'airport'],
      router: routes.airportRoute,
      path: '/airport/:id',
      onRouteMatch: routes.readAirportRoute,
      hasSubjects: true,
      closeOnSwipeDown: false,
      closesOnSwipeRight: false,
    },
  ],
  share: [
    ComponentPlugin,
    {
      noHeader: true,
      keyboard: true,
      isPopup: true,
      className: isMobile ? 'plugin-mobile-bottom-slide top-border auto-height fg-gray' : 'plugin-popup',
    },
  ],
  'report-issue': [
    ComponentPanePlugin,
    { langFiles: ['reportissue'], router: '/report-issue', title: 'REPORT_ISSUE' },
  ],
  multimodel: [
    ComponentPlugin,
    {
      langFiles: ['detail'],
      router: '/multimodel/:lat/:lon',
      className: isMobile ? darkSheet.className : 'dark-content',
      addMobileSlider: true,
      keyboard: true,
      isPopup: true,
    },
  ],
  login: [
    PopupPlugin,
    { langFiles: ['register'], router: /^\/(?<reason>register|login)$/, path: '/:reason?' },
  ],
  rplanner: [
    ComponentPlugin,
    {
      ...bottomPane,
      langFiles: ['distance'],
      router: routes.routePlannerRoute,
      path: '/route-planner/:view?/:coords?/:id?',
      title: 'RPLANNER',
      className: `detail ${bottomPane.className}`,
      singleclickPriority: highClicksOnDesktop,
      holdsWork: true,
    },
  ],
  upload: [
    ComponentPlugin,
    {
      pane: isMobileOrTablet ? 'small-bottom-bottom' : undefined,
      router: routes.uploadRoute,
      path: '/upload/:id?',
      attachPoint: belowControls,
      className: isMobileOrTablet ? 'plugin-mobile-bottom-small' : 'top-border',
    },
  ],
  uploader: [ComponentPanePlugin, { router: '/uploader/:id?', title: 'Upload KML, GPX or geoJSON file' }],
  'delete-info': [ComponentPanePlugin, { langFiles: ['menu'], router: '/delete-info' }],
  webcams: [
    ComponentPanePlugin,
    { langFiles: ['webcams'], router: '/webcams', title: 'POI_CAMS', noHeader: true, useSEOurl: true },
  ],
  'webcams-detail': [
    ComponentPanePlugin,
    {
      langFiles: ['webcams'],
      router: /\/webcams\/(?<id>\d+)$/,
      path: '/webcams/:id',
      hasSubjects: true,
      noHeader: true,
      beforeLoad: prefetch.prefetchWebcam,
    },
  ],
  search: [
    ComponentPlugin,
    {
      ...searchResults,
      pane: 'top',
      langFiles: ['search', 'products'],
      keyboard: true,
      beforeLoad: prefetch.focusSearchBox,
    },
  ],
  'search-input': [ComponentPlugin, { attachPoint: attach('search-input'), neverClose: true }],
  'search-my-location': [
    ComponentPlugin,
    { ...searchResults, pane: 'top', langFiles: ['picker'], closeOnClick: 'outside' },
  ],
  consent: [
    PopupPlugin,
    {
      langFiles: ['consent'],
      className: isMobile ? 'plugin-mobile-bottom-red dark-content' : 'plugin-popup dark-content',
      disableMobilePicker: true,
    },
  ],
  'map-selector': [ComponentPlugin, { attachPoint: belowControls ?? attach('below-rhbottom') }],
  'perf-overlay': [ComponentPlugin, {}],
  'sun-moon': [ComponentPlugin, { ...embedded, langFiles: ['sunmoon'] }],
  'wind-trajectories': [ComponentPlugin, embedded],
  'external-plugins': [ComponentPanePlugin, { router: '/plugins', title: 'Install Kovra plugin' }],
  'progress-bar': [BottomControlsPlugin, { className: 'plugin-bottom dark-content', logUsage: false }],
  picker: [TagPlugin, { langFiles: ['picker'] }],
  'picker-mobile': [
    ComponentPlugin,
    { pane: 'top', langFiles: ['picker'], className: 'plugin-mobile-transparent-top' },
  ],
  'mobile-calendar': [BottomControlsPlugin, { logUsage: false }],
  'mobile-ui': [ComponentPlugin, { attachPoint: attach('mobile-ui'), neverClose: true, logUsage: false }],
  onboarding: [
    ComponentPlugin,
    {
      langFiles: ['onboarding'],
      className: isMobile
        ? 'plugin-mobile-bottom-slide auto-height dark-content'
        : 'plugin-popup dark-content',
      keyboard: true,
    },
  ],
  'location-permission': [
    ComponentPlugin,
    {
      pane: 'center',
      langFiles: ['onboarding'],
      className: 'plugin-popup plugin-popup--with-background dark-content',
      keyboard: true,
      beforeLoad: prefetch.refuseUnlessShown,
    },
  ],
  distance: [
    ComponentPlugin,
    {
      pane: 'top',
      langFiles: ['distance'],
      router: '/distance/:coords?',
      title: 'MENU_DISTANCE',
      className: 'plugin-mobile-transparent-top',
      disableMobilePicker: true,
      holdsWork: true,
    },
  ],
  'fav-layers': [
    ComponentPlugin,
    {
      langFiles: ['menu'],
      attachPoint: attach('fav-layers'),
      className: 'size-m window transparent-window rh-bottom-pin dark-content',
      closeOnClick: 'outside',
    },
  ],
  contextmenu: [
    ComponentPlugin,
    {
      attachPoint: attach('map-container'),
      className: 'drop-down-window dark-content',
      closeOnClick: true,
      keyboard: true,
    },
  ],
  'distance-desktop': [TagPlugin, { singleclickPriority: 'high' }],
  globe: [
    TagPlugin,
    { attachPoint: attach('map-container'), title: 'GLOBE', langFiles: ['lib'], neverClose: true },
  ],
  'startup-weather': [StartupElementPlugin, { attachPoint: attach('startup-weather') }],
  'startup-articles': [StartupElementPlugin, {}],
  'startup-promos': [StartupElementPlugin, { langFiles: ['startuppromos'] }],
  'startup-live-alerts': [StartupElementPlugin, {}],
  'startup-pin2hp': [StartupElementPlugin, { attachPoint: attach('startup-pin2hp'), logUsage: true }],
  'startup-debug': [
    StartupElementPlugin,
    { router: '/startup-debug/:id?', attachPoint: attach('startup-debug'), neverClose: true },
  ],
  'embed-ui': [ComponentPlugin, { attachPoint: attach('embed-ui'), neverClose: true }],
  'developer-mode': [
    ComponentPlugin,
    {
      router: /^\/(?:dev|developer-mode)(?:\/(?<url>.+))?$/,
      path: '/developer-mode',
      title: 'Developer mode',
      className: 'top-border dark-content',
      keyboard: true,
      isPopup: true,
    },
  ],
  'watch-faces': [ComponentPlugin, { ...guidePane, langFiles: ['watchface'] }],
  'app-review-dialog': [
    ComponentPlugin,
    { pane: 'center', langFiles: ['appreview', 'lib'], className: 'dark-content' },
  ],
  widgets: [ComponentPlugin, { ...guidePane, langFiles: ['widgetspromo'], router: '/widgets' }],
  garmin: [ComponentPlugin, { ...guidePane, langFiles: ['garmin'], router: '/garmin' }],
  'garmin-edge': [ComponentPlugin, { ...guidePane, langFiles: ['garmin'], router: '/garmin-edge' }],
} satisfies PluginTable;

/**
 * Matches any class whose instances are plugins, whatever options it takes. Parameters are
 * compared in the opposite direction, so a constructor that wants particular options fits one that
 * takes `never`, while `object` or `unknown` here would rule such classes out. The price is that
 * nothing can be passed to a PluginClass without a cast, as is seen where the instances are built.
 */
type PluginClass = new (options: never) => Plugin;

/**
 * A class and the options for its constructor, less the ident, which the key of the row supplies.
 * Leaving it out of the type matters at run time, too: the options are spread after the ident, so
 * an ident among them would replace the key's and the instance would no longer agree with the name
 * under which it is found.
 */
type Row<Class extends PluginClass> = [Class, Omit<ConstructorParameters<Class>[0], 'ident'>];

/**
 * Requires a row for every PluginIdent and refuses keys that are not one, so a new ident and its
 * row have to be added together. The rows are a union of single pairs rather than one pair of
 * unions, which ties options to their own class: those of a PopupPlugin are not accepted beside
 * TagPlugin merely because some class knows them. A further class needs its own member here. The
 * table uses `satisfies` instead of an annotation, so that each row keeps its exact class for
 * BuiltIn.
 */
type PluginTable = Record<
  PluginIdent,
  | Row<typeof Plugin>
  | Row<typeof TagPlugin>
  | Row<typeof ComponentPlugin>
  | Row<typeof ComponentPanePlugin>
  | Row<typeof BottomControlsPlugin>
  | Row<typeof StartupElementPlugin>
  | Row<typeof PopupPlugin>
>;

/**
 * Lets a module that works with `plugins` take these names from the same place. Being a type
 * export, it adds nothing at run time.
 */
export type { PluginIdent, PluginName };

/**
 * Looks up the class at position 0 of each row and takes its instance type, so plugins.login is a
 * PopupPlugin and plugins['poi-libs'] a TagPlugin without a cast. Changing the class in a row
 * changes this type with it, and callers that use members which the new class lacks stop
 * compiling.
 */
type BuiltIn = { -readonly [Ident in PluginIdent]: InstanceType<(typeof table)[Ident][0]> };

/** Every plugin by its ident; those that users install join it under their own names. */
export type Plugins = BuiltIn & { [external: `kovra-plugin-${string}`]: ComponentPlugin };

/**
 * Runs each constructor in the order of the rows: the row `isolines: [Plugin, {}]` becomes new
 * Plugin({ ident: 'isolines' }). Object.entries keeps the written order because no ident looks
 * like a whole number; such a key would move to the front. The casts are needed since the loop
 * sees only a union of classes and a union of options; their match has been checked at the table.
 * One constructor that throws stops the whole module from loading. Installed plugins are not in
 * the object at this point, although the type admits their names, so look them up as possibly
 * undefined.
 */
export const plugins = Object.fromEntries(
  Object.entries(table).map(([ident, [PluginOfKind, options]]) => [
    ident,
    new (PluginOfKind as PluginClass)({ ident, ...options } as never),
  ]),
) as Plugins;
