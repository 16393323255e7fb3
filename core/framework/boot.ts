/*
 * Starts the application's core by calling the init function of each module in one fixed order,
 * then announces `dependenciesResolved`. The order carries data as well as listeners: the router
 * reads the address first, and the map and the weather parameters take what it found. Modules that
 * need arguments are wrapped in arrow functions, so that these are looked up when their turn comes
 * and not when the list is built. No init is awaited, so a slow one holds up none of the others.
 */
import * as Color from '../catalogue/Color';
// Each metric declares the setting of its unit, which must be known before saved settings are read.
import '../catalogue/metrics';
import * as models from '../catalogue/models';
import { products } from '../catalogue/products';
import * as appServices from '../foundation/page/appServices';
import * as appsFlyer from '../foundation/host/appsFlyer';
import * as authParams from '../foundation/network/authParams';
import { broadcast } from '../foundation/events/broadcast';
import * as cloudSync from '../foundation/settings/cloudSync';
import * as connection from '../foundation/network/connection';
import * as detectDevice from '../foundation/host/detectDevice';
import * as device from '../foundation/host/device';
import * as errorLogger from '../foundation/reports/errorLogger';
import { logError } from '../foundation/network/errors';
import * as fetch from '../foundation/network/fetch';
import * as ga from '../foundation/reports/ga';
import * as geolocation from '../foundation/host/geolocation';
import * as http from '../foundation/network/http';
import * as log from '../foundation/reports/log';
import * as mobileUtils from '../foundation/host/mobileUtils';
import * as nativeStorage from '../foundation/host/nativeStorage';
import * as notifications from '../foundation/alerts/notifications';
import * as overlayMenu from '../foundation/settings/overlayMenu';
import * as sessionTracking from '../foundation/user/sessionTracking';
import * as showableErrorsService from '../foundation/reports/showableErrorsService';
import * as trans from '../foundation/texts/trans';
import * as user from '../foundation/user/user';
import * as userAlerts from '../foundation/alerts/userAlerts';
import * as userFavs from '../foundation/user/userFavs';
import { wait } from '../foundation/utils';
import * as map from '../render/map/map';
import * as params from '../render/control/params';
import * as renderCtrl from '../render/control/renderCtrl';
import * as tileInterpolator from '../render/data-tiles/tileInterpolator';
import * as pictureAhead from '../render/control/pictureAhead';
import * as tilesAhead from '../render/control/tilesAhead';
import * as mapUtils from '../render/map/mapUtils';
import { setPluginRegistry } from '../render/control/Renderer';
import * as compatibilityCheck from './start/compatibilityCheck';
import * as components from './components';
import { isMapCovered, needsMap, noteScreens } from './course';
import * as brokenPictures from './controllers/brokenPictures';
import * as composing from './controllers/composing';
import * as customColorsSync from './controllers/customColorsSync';
import * as externalPlugins from './external/externalPlugins';
import * as location from './address/location';
import * as mapGlobeCtrl from './controllers/mapGlobeCtrl';
import * as mapPopups from './controllers/mapPopups';
import * as picker from './controllers/picker';
import { plugins } from './plugins';
import { delayImports } from './pluginModules';
import * as pluginsCtrl from './pluginsCtrl';
import * as pois from './controllers/pois';
import * as router from './address/router';
import * as runRecord from './runRecord';
import * as strayFiles from './controllers/strayFiles';
import * as strayTaps from './controllers/strayTaps';
import { displayTopMessage } from './windows/topMessage';
import * as mobile from './controllers/mobile';
import * as signs from './start/signs';
import * as startup from './start/startup';
import * as timeAnimation from './controllers/timeAnimation';
import * as visibility from './controllers/visibility';
import { Window } from './windows/Window';

/** What the foundation asks of the framework above it. */
const services: Parameters<typeof appServices.init>[0] = {
  displayTopMessage,
  openWindow: (options) => new Window(options).open(),
  // Looked up at each call, since the context may not exist yet when the services are handed over.
  getGpuContext: () => mapUtils.utils.context,
  noteScreens,
};

/**
 * The core's modules in the order in which they start. The order counts: of the listeners to one event the last
 * subscribed runs first. So what `dependenciesResolved` and the first `redrawFinished` set off happens from the
 * end of this list to its start.
 */
const modules = {
  userFavs: userFavs.init,
  errorLogger: errorLogger.init,
  // `boot` calls each entry without arguments, so an init that needs some gets them in a wrapper
  // like this one.
  appServices: () => appServices.init(services),
  detectDevice: detectDevice.init,
  composing: composing.init,
  strayFiles: strayFiles.init,
  strayTaps: strayTaps.init,
  brokenPictures: brokenPictures.init,
  device: device.init,
  sessionTracking: sessionTracking.init,
  authParams: authParams.init,
  http: http.init,
  connection: connection.init,
  Color: Color.init,
  trans: trans.init,
  fetch: () => fetch.init(products),
  geolocation: geolocation.init,

  ga: ga.init,
  log: log.init,
  cloudSync: cloudSync.init,
  userAlerts: userAlerts.init,
  notifications: notifications.init,
  overlayMenu: overlayMenu.init,
  user: user.init,

  // Stands before `router`, whose init already hands the path of the address to this module.
  // `noteAddress` is passed as a plain function, although `runRecord` itself starts only two
  // entries later.
  location: () => location.init(plugins, runRecord.noteAddress),
  externalPlugins: externalPlugins.init,
  runRecord: runRecord.init,
  // Its listener to `dependenciesResolved` is subscribed before that of `components`. By the rule
  // above it therefore runs after it, and the basic interface is asked for before the screen that
  // the address names.
  router: () => router.init({ plugins, loadExternalPlugins: externalPlugins.loadExternalPlugins }),

  // `router.sharedCoords` is null until `router.init` has assigned it, so this entry must come
  // after `router` and must stay a function. Written as a plain value in the list, it would be
  // read too early and the map would never learn of a shared position. If the router fails before
  // that assignment, the map starts with null.
  map: () => map.init({ sharedCoords: router.sharedCoords, isNeeded: needsMap, isCovered: isMapCovered }),
  tileInterpolator: tileInterpolator.init,
  // Passes a getter, so that the map is looked up on use and not fixed at this moment.
  models: () => models.init(() => map.map),
  Renderer: () => setPluginRegistry(plugins),
  renderCtrl: renderCtrl.init,
  pictureAhead: pictureAhead.init,
  tilesAhead: tilesAhead.init,
  // Gets the whole namespace of the router, whose exports are live: it sees the overlay and
  // product that `router.init` has parsed. Moved in front of `router`, it would find their initial
  // nulls.
  params: () => params.init(router),

  pois: pois.init,
  pluginsCtrl: pluginsCtrl.init,
  picker: picker.init,
  components: components.init,
  signs: signs.init,
  startup: startup.init,
  timeAnimation: timeAnimation.init,
  visibility: visibility.init,
  mapGlobeCtrl: mapGlobeCtrl.init,
  mapPopups: mapPopups.init,
  customColorsSync: customColorsSync.init,
  compatibilityCheck: compatibilityCheck.init,

  mobileUtils: mobileUtils.init,
  nativeStorage: nativeStorage.init,
  appsFlyer: appsFlyer.init,
  showableErrorsService: showableErrorsService.init,
  mobile: mobile.init,
};

/** Starts the core. A module that fails is reported and stops no other one. */
export function boot(): void {
  // Takes the name first and the error later, so the same reporter serves a rejected promise and a
  // thrown error.
  const report = (name: string) => (error: unknown) => logError('boot', `Failed to start ${name}`, error);
  // `Object.entries` keeps the order in which the names were written, which is what makes the list
  // above a sequence.
  for (const [name, init] of Object.entries(modules)) {
    try {
      // The `catch` here is for an init that rejects later, the block below for one that throws at
      // once. Both are needed, because a synchronous throw happens before there is a promise.
      Promise.resolve(init()).catch(report(name));
    } catch (error) {
      report(name)(error);
    }
  }
  // The weather is asked for in the same task.
  delayImports(wait(0));
  // Must come after the loop: modules such as `router` and `components` subscribe in their init
  // and would miss an earlier event. It says that every init has been called, not that the
  // asynchronous ones have finished.
  broadcast.emit('dependenciesResolved');
}
